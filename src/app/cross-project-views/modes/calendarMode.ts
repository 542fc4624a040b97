/*
 * Builds the calendar mode for views across workspaces from the shared one; the properties after
 * the spread win over those of the same name.
 */
import { lazy } from '@/app/common/lazy'
import { calendar } from '@/app/view-modes/calendar/mode'
import { CardsViewNavCards } from '../nav/cardTools'
import type { CardsViewModeDescriptor } from './cardsViewModes'

const CardsViewCalendar = lazy(() => import('./CardsViewCalendar.vue'))

export const calendarMode = (): CardsViewModeDescriptor => ({
  ...calendar(),
  component: CardsViewCalendar,
  navComponent: CardsViewNavCards,
  project_category: 'plan',
})
