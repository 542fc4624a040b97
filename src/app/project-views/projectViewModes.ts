import type { MenuSpec } from '@/app/common/menu'
import { ExtensionList } from '@/app/common/extensionList'
import type { ViewMode } from '@/app/view-modes/viewMode'
import type { Project, View } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    projectViewModes: ExtensionList<ViewModeDescriptor[]>
  }
}

/**
 * One way to show a board: as a kanban, a table, a calendar. Its components find the board in `boardContext`. Modes of
 * one category can be switched among.
 */
export interface ViewModeDescriptor extends ViewMode {
  description?: string
  /** Left out of the creator of views and of the switch on phones. */
  hidden?: boolean
  /** Whether the user may add views of this mode, where not everybody may. */
  mayAdd?: (project: Project) => boolean
  showInTemplateLibrary?: boolean
  /** False: views in this mode cannot be shared by link. */
  shareable?: boolean
  /** Whether an unsaved view holds something that the user should not lose by a switch to another mode. */
  confirmViewReset?: (view: View) => unknown
  /** The menu of the mode's options. */
  menu?: () => MenuSpec
  /** Options that hold unless the view has its own. */
  options?: { name: string; defaultValue?: unknown }[]
}

/** The first one is what a view shows that names no mode. */
export const projectViewModes = new ExtensionList<ViewModeDescriptor[]>(() => [])
