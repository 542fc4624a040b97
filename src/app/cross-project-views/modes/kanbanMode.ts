/*
 * Builds the kanban mode for views across workspaces: the shared mode, with the component and bar
 * given here in place.
 */
import { lazy } from '@/app/common/lazy'
import { kanban } from '@/app/view-modes/kanban/mode'
import { CardsViewNavCards } from '../nav/cardTools'
import type { CardsViewModeDescriptor } from './cardsViewModes'

const CardsViewKanban = lazy(() => import('./CardsViewKanban.vue'))

export const kanbanMode = (): CardsViewModeDescriptor => ({
  ...kanban(),
  component: CardsViewKanban,
  navComponent: CardsViewNavCards,
})
