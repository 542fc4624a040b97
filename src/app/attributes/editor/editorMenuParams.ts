import type { FieldPlace } from '../fieldComponents'

/** The `params` of a menu item that shows an `AttributeEditorMenuComponent`. */
export interface EditorMenuParams {
  /** Asked once, when the panel shows. */
  data: () => FieldPlace & { isTemplate?: boolean }
}
