/*
 * Describes the journal mode, named "activities" in its descriptor. Its two components are
 * imported inside functions handed to lazy, and the navigation part is also exported by itself.
 */
import { lazy } from '@/app/common/lazy'
import { _ } from '@/app/common/translation'
import type { ViewModeDescriptor } from '../projectViewModes'

const BoardActivitiesView = lazy(() => import('../journal/BoardActivitiesView.vue'))
export const BoardNavViewActivities = lazy(() => import('../journal/BoardNavViewActivities.vue'))

export const journalViewMode = (): ViewModeDescriptor => ({
  name: 'activities',
  component: BoardActivitiesView,
  navComponent: BoardNavViewActivities,
  title: _('Journal'),
  icon: 'mvfi-journal',
  color: '#0ec0de',
})
