/*
 * Describes the mode for a project's files. Both components are imported inside functions handed
 * to lazy, so this module does not load them when it is itself imported.
 */
import { lazy } from '@/app/common/lazy'
import { _ } from '@/app/common/translation'
import type { ViewModeDescriptor } from '../projectViewModes'

const BoardFilesView = lazy(() => import('../files/BoardFilesView.vue'))
const BoardNavViewFiles = lazy(() => import('../files/BoardNavViewFiles.vue'))

export const filesViewMode = (): ViewModeDescriptor => ({
  name: 'files',
  component: BoardFilesView,
  navComponent: BoardNavViewFiles,
  title: _('Files'),
  icon: 'bi-folder',
  color: '#0ec0de',
  mobileReadOnly: true,
})
