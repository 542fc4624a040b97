import type { MenuSpec } from '@/app/common/menu'
import { ExtensionList } from '@/app/common/extensionList'
import type { ComponentName } from '@/app/registry'
import type { View } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    projectViewModes: ExtensionList<ViewModeDescriptor[]>
  }
}

/** One way to show a board: as a kanban, a table, a calendar. An absent flag means no. */
export interface ViewModeDescriptor {
  /** What the `mode` of a saved view holds. */
  name: string
  title: string
  description?: string
  icon?: string
  color?: string
  /** Registered name of the component that shows the board. It finds the board in `boardContext`. */
  directive?: ComponentName
  /** Registered name of the mode's part of the board bar. */
  navComponent?: ComponentName
  /** Modes of one category can be switched among. */
  category?: string
  /** Left out of the creator of views and of the switch on phones. */
  hidden?: boolean
  showInTemplateLibrary?: boolean
  /** The filter of the board applies. */
  filterable?: boolean
  groupable?: boolean
  /** Offers swimlanes. */
  groupableTwice?: boolean
  mobileReadOnly?: boolean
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
