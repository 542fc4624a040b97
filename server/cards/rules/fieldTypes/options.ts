import type { OptionSpec } from '../../../../src/services/records.ts'

export const flag = (name: string, title: string, description?: string): OptionSpec => ({
  name,
  title,
  description,
  widget: 'bool',
  widget_options: {},
})

/** Which cards can be chosen. Not for the formula editor: it takes only what gives a value. */
export const search = (title: string, required = false): OptionSpec => ({
  name: 'search',
  title,
  widget_options: {},
  required,
})

export const address: OptionSpec = {
  name: 'url',
  title: 'URL',
  widget_options: { placeholder: 'https://' },
  required: true,
}
