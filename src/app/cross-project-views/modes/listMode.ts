/*
 * Builds the list mode for views across workspaces: the shared mode, shown by the checklist
 * component with the common bar.
 */
import { lazy } from '@/app/common/lazy'
import { list } from '@/app/view-modes/list/mode'
import { CardsViewNavCards } from '../nav/cardTools'
import type { CardsViewModeDescriptor } from './cardsViewModes'

const CardsViewChecklist = lazy(() => import('./CardsViewChecklist.vue'))

export const listMode = (): CardsViewModeDescriptor => ({
  ...list(),
  component: CardsViewChecklist,
  navComponent: CardsViewNavCards,
})
