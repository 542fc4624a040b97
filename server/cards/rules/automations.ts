import type { Attribute, CardActionType } from '../../../src/services/records.ts'
import { db, type StoredCard, type StoredGroup } from '../../db.ts'
import { Refusal } from '../../refusal.ts'
import { toMoment } from '../../vql/values.ts'
import { addValue, isListType, readValue } from './fieldTypes.ts'
import { fieldsOf, keepValue, keptValue } from './fields.ts'
import { addComment, type Author } from './journal.ts'
import { enter } from './membership.ts'

export const actionTypes: CardActionType[] = [
  {
    id: 'set_attribute',
    name: 'set_attribute',
    title: 'Set field',
    formatted_title: 'Set {{attr.name}}',
    options: [],
  },
  {
    id: 'append_to_group',
    name: 'append_to_group',
    title: 'Add to group',
    formatted_title: 'Add to {{group.group_type.name}}: {{group.name}}',
    options: [],
  },
  {
    id: 'post_comment',
    name: 'post_comment',
    title: 'Post a comment',
    formatted_title: 'Comment “{{message}}”',
    options: [{ name: 'message', title: 'Comment', widget: 'textarea', widget_options: {}, required: true }],
  },
]

interface ActionOptions {
  attr?: { name: string; type: string; value: unknown }
  group?: { id: number }
  message?: string
}

/** What the group's automations do with a card that has just come in. */
export function runAutomations(card: StoredCard, group: StoredGroup, author: Author): void {
  for (const { action, options } of db.groupActions.where(({ group_id }) => group_id === group.id)) {
    const { attr, group: other, message } = options as ActionOptions
    if (action === 'set_attribute' && attr) {
      const field = fieldsOf(card).find(({ name, type }) => name === attr.name && type === attr.type)
      if (field) setField(card, field, attr.value, author)
    } else if (action === 'append_to_group') {
      const target = db.groups.get(other?.id)
      // Groups that send cards to each other come to an end: a member is no newcomer.
      if (target && !target.is_archived) enter(card, target, { author })
    } else if (action === 'post_comment' && message) {
      addComment(author, card, message)
    }
  }
}

/** A value that the field no longer takes is left out: it must not keep cards from moving. */
function setField(card: StoredCard, field: Attribute, sent: unknown, { user }: Author): void {
  const writing = { card, field, user, held: keptValue(card, field) }
  const value = field.type === 'date' && typeof sent === 'string' ? dateFrom(sent) : sent
  try {
    keepValue(card, field, isListType(field.type) ? addValue(value, writing) : readValue(value, writing))
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
  }
}

/** "+2w" is the day two weeks from now, "+1d -> +3d" a range; other texts stay as they are. */
function dateFrom(text: string): unknown {
  const days = text.split(' -> ').map((interval) => {
    const [, sign, amount, unit] = /^([+-])(\d+)([dwmy])$/.exec(interval) ?? []
    if (!sign) return interval
    const count = Number(sign + amount)
    const date = new Date()
    if (unit === 'y') date.setFullYear(date.getFullYear() + count)
    else if (unit === 'm') date.setMonth(date.getMonth() + count)
    else date.setDate(date.getDate() + count * (unit === 'w' ? 7 : 1))
    return toMoment(date).day
  })
  return { start: days.length > 1 ? days[0] : null, end: days.at(-1) }
}
