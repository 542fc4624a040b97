import type { Attribute } from '@/services/records'
import type { FieldPlace } from './fieldComponents'

/** A value that can be picked. Only the first part is sent. */
export type Choice = [value: unknown, label: string, color?: string | null, icon?: string | null]

/** How a value appears in its widget. */
export interface ShownValue {
  label?: string
  loading?: boolean
  error?: string
}

/** Settings of the widgets that several types share. */
export interface WidgetOptions {
  // The text field
  inputType?: 'text' | 'number' | 'email' | 'tel'
  inputPlaceholder?: string
  /** Answers what a typed text is stored as; nothing for one that cannot be read. */
  readText?: (text: string) => string | undefined
  /** The reverse: the text that stands for a stored value. */
  writeText?: (value: string | number) => string
  /** A text may end in its colour: "Urgent [#ff0000]". */
  color?: boolean
  clearable?: boolean
  allowEmpty?: boolean
  /** The option of the field that is edited in place of the object's value. */
  valueIsOption?: string
  /** Editing opens the type's own editor in a drop. */
  editorOpener?: boolean
  /** Asked again whenever the field or the value changes. */
  formatValue?: (value: unknown, field: Attribute) => ShownValue
  /** The label of the button that stands for an empty value. */
  editBtn?: string

  // A link beside the value
  action?: (value: unknown) => unknown
  actionIcon?: string
  actionTooltip?: string
  actionDisabled?: (field: Attribute) => boolean

  // The list of choices
  /** Fixed choices. A text is its own label. */
  items?: readonly (Choice | string)[]
  /** The choices are the field's own option `items`. */
  useOptions?: boolean
  /** Shown are the choices that match the value, not the value itself. */
  useItemsAsValue?: boolean
  /** Also a single value is held as a list. */
  valueIsAlwayArray?: boolean
  multi?: boolean
  /** Replaces what a pick writes. */
  onSelect?: (place: FieldPlace, choice: Choice, done: () => void) => void
}
