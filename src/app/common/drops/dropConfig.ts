import type { Component } from 'vue'
import { screenSize } from '../browser/screenSize'
import type { Drop } from './drop'
import type { AttachOptions } from './placement'

export interface DropConfig {
  /** Shown in the drop. When the component sends `close`, the drop closes. */
  content?: Component
  contentProps?: object
  /** Classes of the drop, by which it is styled: "drop-theme-arrow", "drop-theme-menu". */
  classes?: string
  /** The side of the target and the alignment there, where `attachOptions` name no points: "bottom left". */
  position?: string
  /** What opens the drop: clicks on the target, the mouse over it, "always" at once; null: only the caller. */
  openOn?: 'click' | 'hover' | 'always' | null
  hoverOpenDelay?: number
  hoverCloseDelay?: number
  /** Count where the two above are not given. */
  openDelay?: number
  closeDelay?: number
  /** Asked before every close; false refuses it. Replaces the rule that keeps a drop while text is selected. */
  beforeClose?: (event?: Event) => unknown
  attachOptions?: AttachOptions
  /** A drop that is kept can open again with its content as it was. */
  _destroyOnClose?: boolean
  _autoOpen?: boolean
  _closeOnResize?: boolean
  /** On a phone, the page behind the drop is dimmed. */
  _withBackground?: boolean
  /** Stays at its target, and under the rule of the mouse, in a narrow window too. */
  neverSheet?: boolean
  _closeOnBackgroundClick?: boolean
  _closeOtherDrops?: boolean
  /** Opening it closes only the drops of the same family. */
  family?: string
  /** The drop keeps its side once its place has settled, whatever its content does. */
  _fixDropAfterMenuInit?: boolean
  _preUpdate?: (drop: Drop) => void
  _postUpdate?: (drop: Drop) => void
}

/** In a narrow window a drop is a sheet at the bottom, which taps open and close. */
export const isSheet = ({ neverSheet }: DropConfig): boolean => screenSize.isXS() && !neverSheet

/** For a menu with more entries than a phone's usual sheet would show. */
export const tallMenu: DropConfig = { classes: 'drop-theme-menu drop-theme-arrow mod-tall' }
