import type { OptionSpec } from '../../../../src/services/records.ts'

export const flag = (name: string, title: string, description?: string): OptionSpec => ({
  name,
  title,
  description,
  widget: 'bool',
  widget_options: {},
})

export const query = (name: string, title: string, more?: Partial<OptionSpec>): OptionSpec => ({
  name,
  title,
  widget: 'vql',
  widget_options: {},
  ...more,
})

export const address: OptionSpec = {
  name: 'url',
  title: 'URL',
  widget_options: { placeholder: 'https://' },
  required: true,
}
