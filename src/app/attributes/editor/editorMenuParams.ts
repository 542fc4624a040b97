import type { FieldPlace } from '../fieldComponents'

/** The `params` of the menu item "attribute-editor-menu-component". */
export interface EditorMenuParams {
  /** Asked once, when the panel shows. */
  data: () => FieldPlace & { isTemplate?: boolean }
}
