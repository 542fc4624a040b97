export interface ColorPickerProps {
  color?: string | null
  /** The palette, when it is not the common one. */
  colors?: string[]
  /** Offers no colour as well. */
  allowEmpty?: boolean
  /** Offers translucent colours as well. */
  showAlpha?: boolean
  /** False: every change counts at once. */
  showButtons?: boolean
}
