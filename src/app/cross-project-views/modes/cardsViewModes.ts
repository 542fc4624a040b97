import { ExtensionList } from '@/app/common/extensionList'
import type { MenuSpec } from '@/app/common/menu'
import type { ViewMode } from '@/app/view-modes/viewMode'
import type { View } from '@/services/records'
import type { WrappedView } from '../host/WrappedView'

declare module '@/app/registry' {
  interface Services {
    cardsViewModes: ExtensionList<CardsViewModeDescriptor[]>
  }
}

export type ModeOptions = View['mode_options']

/**
 * One way to show the cards of several workspaces. Its component takes `CardsViewModeProps`, and its part of the bar
 * `CardsViewNavProps`.
 */
export interface CardsViewModeDescriptor extends ViewMode {
  project_category?: string
  /** The menu of the mode's options. */
  menu?: (view: WrappedView, onChange: (options: ModeOptions) => void) => MenuSpec
  getSettings?: () => object
}

export interface CardsViewModeProps<Wrapped = WrappedView> {
  view: Wrapped
  groupsEditable?: boolean
  cardsEditable?: boolean
  /** Takes all options of the view, as they are to be. */
  onChange?: (options: ModeOptions) => void
}

export const cardsViewModes = new ExtensionList<CardsViewModeDescriptor[]>(() => [])
