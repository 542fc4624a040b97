import { ExtensionList } from '@/app/common/extensionList'
import type { MenuSpec } from '@/app/common/menu'
import type { ComponentName } from '@/app/registry'
import type { View } from '@/services/records'
import type { WrappedView } from '../host/WrappedView'

declare module '@/app/registry' {
  interface Services {
    cardsViewModes: ExtensionList<CardsViewModeDescriptor[]>
  }
}

export type ModeOptions = View['mode_options']

/** One way to show the cards of several workspaces. An absent flag means no. */
export interface CardsViewModeDescriptor {
  /** What the `mode` of a view holds. */
  name: string
  title: string
  icon?: string
  color?: string
  /** Registered name of the component that draws the view. It takes `CardsViewModeProps`. */
  component?: ComponentName
  /** Registered name of the mode's part of the top bar. It takes `CardsViewNavProps`. */
  navComponent?: ComponentName
  groupable?: boolean
  /** Offers swimlanes. */
  groupableTwice?: boolean
  filterable?: boolean
  mobileReadOnly?: boolean
  category?: string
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
