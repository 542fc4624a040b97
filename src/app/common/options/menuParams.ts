import type { OptionSpec } from '@/services/records'
import type { OptionValues } from './formatSpec'
import type { OptionsContext } from './widget'

interface MenuParams extends OptionsContext {
  options: readonly OptionSpec[]
  values?: OptionValues | null
}

/** Of `OptionsFormMenu`. */
export interface OptionsFormMenuParams extends MenuParams {
  btnLabel?: string
  /** With a promise the form waits for it, and keeps what was typed if it is rejected. */
  onSubmit: (values: OptionValues) => unknown
}

/** Of `OptionsMenuComponent`, whose item hears new values in `onUpdate`. */
export interface OptionsMenuParams extends MenuParams {
  editable?: boolean
}
