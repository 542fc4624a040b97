import type { OptionSpec } from '@/services/records'
import { _ } from '../translation'
import type { OptionsContext, WidgetSettings } from './widget'

export type OptionValues = Record<string, unknown>

export interface FormattedSpec extends OptionSpec {
  widget: string
  widget_options: WidgetSettings
}

/** The names of the options whose values decide what this one offers. */
export function sourcesOf({ name, widget_options }: OptionSpec): string[] {
  const { group_type_from, group_by_from }: WidgetSettings = widget_options ?? {}
  return [group_type_from, group_by_from, name === 'viz' && 'group_by'].filter(
    (source) => !!source,
  ) as string[]
}

function kindOf({ name, widget }: OptionSpec): string {
  if (name === 'viz') return 'viz'
  // The server says "text" for long texts and nothing for short ones.
  return widget === 'text' ? 'textarea' : widget || 'text'
}

/** A spec as its row shows it, in this place and beside these values. */
export function formatSpec(spec: OptionSpec, context: OptionsContext, values: OptionValues): FormattedSpec {
  const { name, widget } = spec
  const settings: WidgetSettings = { ...spec.widget_options }
  // Servers write them in English.
  const [title, description] = [spec.title, spec.description].map((text) => text && _(text))
  const formatted = { ...spec, title, description, widget: kindOf(spec), widget_options: settings }
  if (widget === 'bool') {
    Object.assign(settings, { name, title })
    formatted.title = undefined
  }
  if (name === 'viz') formatted.default = values.group_by ? 'table' : undefined
  for (const [key, record] of Object.entries(context)) if (record) settings[key] = record
  for (const source of [settings.group_type_from, settings.group_by_from]) {
    if (source) settings[source] = values[source]
  }
  return formatted
}
