export type { OptionValues } from './formatSpec'
export type { OptionsFormMenuParams, OptionsMenuParams } from './menuParams'
export { useChoices } from './useChoices'
export type { OptionChoice, OptionsContext, OptionWidgetProps, RecordRef, WidgetSettings } from './widget'
