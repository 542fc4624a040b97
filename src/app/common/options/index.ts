import { lazy } from '../lazy'

export type { OptionValues } from './formatSpec'
export type { OptionsFormMenuParams, OptionsMenuParams } from './menuParams'
export { useChoices } from './useChoices'
export type { OptionChoice, OptionsContext, OptionWidgetProps, RecordRef, WidgetSettings } from './widget'

/** A form in a menu. Its item's `params` are `OptionsFormMenuParams`. */
export const OptionsFormMenu = lazy(() => import('./OptionsFormMenuComponent.vue'))
