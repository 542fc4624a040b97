/*
 * Builds the table mode for views across workspaces; what follows the spread, the category
 * included, wins over the shared mode.
 */
import { lazy } from '@/app/common/lazy'
import { table } from '@/app/view-modes/table/mode'
import { CardsViewNavCards } from '../nav/cardTools'
import type { CardsViewModeDescriptor } from './cardsViewModes'

const CardsViewTable = lazy(() => import('./CardsViewTable.vue'))

export const tableMode = (): CardsViewModeDescriptor => ({
  ...table(),
  component: CardsViewTable,
  navComponent: CardsViewNavCards,
  category: 'organize',
})
