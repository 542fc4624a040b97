import type { Component } from 'vue'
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
  /** Asked before every close; false refuses it. Replaces the rule that keeps a drop while text is selected. */
  beforeClose?: (event?: Event) => unknown
  attachOptions?: AttachOptions
  /** A drop that is kept can open again with its content as it was. */
  _destroyOnClose?: boolean
  _autoOpen?: boolean
  _closeOnResize?: boolean
  /** On a phone, the page behind the drop is dimmed. */
  _withBackground?: boolean
  _closeOnBackgroundClick?: boolean
  _closeOtherDrops?: boolean
  /** The drop keeps its side once its place has settled, whatever its content does. */
  _fixDropAfterMenuInit?: boolean
  _preUpdate?: (drop: Drop) => void
  _postUpdate?: (drop: Drop) => void
}
