import type { AttributeTypeSchema, OptionSpec } from '../../src/services/records.ts'
import { Refusal } from '../refusal.ts'
import { openRoute } from '../routes.ts'
import { builtinFields, functions } from '../vql/vocabulary.ts'

openRoute('vql_autocomplete.list_vql_special_card_attrs', 'GET', () => builtinFields)
openRoute('vql_autocomplete.list_vql_functions', 'GET', () => functions)

const flag = (name: string, title: string, description?: string): OptionSpec => ({
  name,
  title,
  description,
  widget: 'bool',
  widget_options: {},
})

const address: OptionSpec = {
  name: 'url',
  title: 'URL',
  widget_options: { placeholder: 'https://' },
  required: true,
}

/** What can be set on the fields of each type; types that are not here have no options. */
const options: Record<string, OptionSpec[]> = {
  date: [
    flag('time', 'Also ask for the time'),
    flag('notimezone', 'Same day everywhere', 'The date is not converted to the time zone of the reader.'),
  ],
  group_type: [
    flag('one_group_per_card', 'Only one choice per card'),
    flag('auto_random_color', 'Give new choices a random color'),
  ],
  choice: [
    {
      name: 'items',
      title: 'Choices',
      description: 'One per line',
      widget: 'array',
      widget_options: {},
      required: true,
    },
    flag('multi', 'Several choices are possible'),
  ],
  remote_choice: [address, flag('multi', 'Several choices are possible')],
  card: [{ name: 'search', title: 'Search query', widget: 'vql', widget_options: {}, required: true }],
  relationships: [{ name: 'search', title: 'Only cards matching', widget: 'vql', widget_options: {} }],
  location: [flag('hide_map', 'Hide the map')],
  formula: [{ name: 'query', title: 'Formula', widget: 'vql', widget_options: {}, required: true }],
  remote_value: [address],
  remote_action_btn: [
    address,
    { name: 'label', title: 'Label of the button' },
    flag('provide_value', 'Ask for a value'),
    { name: 'value_question', title: 'Question' },
  ],
  separator: [flag('invisible', 'Invisible')],
}

const plainTypes = [
  'text',
  'number',
  'time',
  'bool',
  'members',
  'files',
  'content',
  'email',
  'url',
  'phone',
  'size',
]
const moreTypes = [
  'skype_username',
  'encrypted_text',
  'indicators',
  'labels',
  'likes',
  'header',
  'statictext',
  'spacer',
]

const schemas: AttributeTypeSchema[] = [...Object.keys(options), ...plainTypes, ...moreTypes].map((id) => ({
  id,
  options: options[id] ?? [],
}))

openRoute('attr_types.list_attr_types', 'GET', () => schemas)
openRoute('attr_types.get_attr_type', 'GET', (call) => {
  const schema = schemas.find(({ id }) => id === call.text('name'))
  if (!schema) throw new Refusal(404, 'There is no such field type')
  return schema
})
