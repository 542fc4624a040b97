import type { FieldTypeName } from '../../../../src/services/records.ts'
import { remoteAnswer } from '../remote.ts'
import { choice, indicators, labels, remoteChoice, size } from './choices.ts'
import type { FieldType } from './fieldType.ts'
import { card, files, likes, members, relationships } from './links.ts'
import { address, flag } from './options.ts'
import { bool, date, number, text, time, url } from './plain.ts'

/** Fields have every type but those that only the client shows, and the name under which it asks for a `group_type`. */
type HeldType = Exclude<FieldTypeName, '__project__' | '__state__' | 'group_type_multiple_choice'>

/** All that the server knows of each type of fields. */
export const fieldTypes: Partial<Record<FieldTypeName, FieldType>> = {
  text,
  email: text,
  phone: text,
  skype_username: text,
  encrypted_text: text,
  content: text,
  location: { ...text, options: [flag('hide_map', 'Hide the map')] },
  url,
  number,
  time,
  bool,
  date,
  choice,
  remote_choice: remoteChoice,
  size,
  indicators,
  labels,
  card,
  relationships,
  members,
  files,
  likes,
  /** Its values are the groups that a card is in. */
  group_type: {
    options: [
      flag('one_group_per_card', 'Only one choice per card'),
      flag('auto_random_color', 'Give new choices a random color'),
    ],
    groupable: true,
  },
  formula: {
    options: [{ name: 'query', title: 'Formula', widget: 'vql', widget_options: {}, required: true }],
  },
  remote_value: { options: [address] },
  remote_action_btn: {
    options: [
      address,
      { name: 'label', title: 'Label of the button' },
      flag('provide_value', 'Ask for a value'),
      { name: 'value_question', title: 'Question' },
    ],
    read: (_sent, { field }) => remoteAnswer(field),
  },
  separator: { decorative: true, options: [flag('invisible', 'Invisible')] },
  header: { decorative: true },
  statictext: { decorative: true },
  spacer: { decorative: true },
} satisfies Record<HeldType, FieldType>
