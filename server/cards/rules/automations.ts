import dayjs from 'dayjs'
import type { Attribute, CardActionType, CardGroupAction } from '../../../src/services/records.ts'
import { db, type StoredCard, type StoredGroup } from '../../db.ts'
import { demandAddress, sendEmail } from '../../integrations/sendEmail.ts'
import { badRequest, Refusal } from '../../refusal.ts'
import { may } from '../../rights.ts'
import { toMoment } from '../../vql/values.ts'
import { announceChange } from '../changed.ts'
import { assignable } from './assignable.ts'
import { addValue, isListType, readValue, type Writing } from './fieldValues.ts'
import { fieldsOf, keepValue, keptValue } from './fields.ts'
import { addComment, type Author, commentRef, recordMention } from './journal.ts'
import { enter, isInReach } from './membership.ts'
import { mentionedIn } from './mentions.ts'
import { projectOf, sourceOf } from './tree.ts'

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
    options: [{ name: 'message', title: 'Text', widget: 'textarea', widget_options: {}, required: true }],
  },
  {
    id: 'send_email',
    name: 'send_email',
    title: 'Send an email',
    formatted_title: 'Send “{{template.name}}” to {{recipient}}',
    options: [
      { name: 'template', title: 'Template', widget: 'email_template', widget_options: {}, required: true },
      { name: 'recipient', title: 'Recipient', required: true },
    ],
  },
]

export interface ActionOptions {
  attr?: { name: string; type: string; value: unknown }
  group?: { id: number }
  message?: string
  template?: { id: number }
  recipient?: string
}

/** Where a card has one group of a type, joining `target` takes it out of `group`. */
const displaces = (target: StoredGroup, group: StoredGroup): boolean =>
  target.type_id === group.type_id && db.groupTypes.need(group.type_id).one_group_per_card

/** Refuses an automation that could never do anything. */
export function demandWorkable(group: StoredGroup, action: string, options: ActionOptions): void {
  if (!actionTypes.some(({ name }) => name === action)) throw badRequest('There is no such automation')
  if (action === 'set_attribute' && !options.attr?.name) throw badRequest('Say which field shall be set')
  if (action === 'post_comment' && !options.message) throw badRequest('A comment needs a text')
  if (action === 'send_email' && !(options.template && options.recipient))
    throw badRequest('An e-mail needs a template and a recipient')
  if (action === 'send_email') demandAddress(options.recipient!)
  if (action === 'append_to_group' && displaces(db.groups.need(options.group?.id), group))
    throw badRequest(`A card cannot be in “${group.title}” and in another group of its context`)
}

/** The groups whose automations are under way, each set off by the one before. */
const running: StoredGroup[] = []

/** What the group's automations do with a card that has just come in. */
export function runAutomations(card: StoredCard, group: StoredGroup, author: Author): void {
  running.push(group)
  try {
    for (const automation of db.groupActions.where(({ group_id }) => group_id === group.id))
      run(automation, card, author)
  } finally {
    running.pop()
  }
}

function run({ action, options }: CardGroupAction, card: StoredCard, author: Author): void {
  const { attr, group, message } = options as ActionOptions
  if (action === 'set_attribute' && attr) {
    const source = sourceOf(card)
    const field = fieldsOf(source).find(({ name, type }) => name === attr.name && type === attr.type)
    if (!field || (source !== card && !may(author.user, projectOf(source), 'attribute', 'EDIT', field.id)))
      return
    setField(source, field, attr.value, author)
    if (source !== card) announceChange({ user: author.user }, source, 'attributes', field.id)
  } else if (action === 'append_to_group') {
    const target = db.groups.get(group?.id)
    if (!target || target.is_archived || !isInReach(target, db.cards.need(card.parent_id))) return
    // The card stays in the groups that sent it on, and a member is no newcomer: so circles come to an end.
    if (!running.some((sender) => displaces(target, sender))) enter(card, target, { author })
  } else if (action === 'post_comment' && message) {
    const comment = addComment(author, card, message)
    recordMention(author, card, commentRef(comment), mentionedIn(message, projectOf(card)))
  } else if (action === 'send_email') {
    mail(card, options)
  }
}

/** An e-mail that cannot be sent must not keep cards from moving. */
function mail(card: StoredCard, { template, recipient = '' }: ActionOptions): void {
  const stored = db.emailTemplates.get(template?.id)
  try {
    if (stored?.project_id === card.project_id) sendEmail(stored, recipient, card)
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
  }
}

/** A value that the field no longer takes is left out: it must not keep cards from moving. */
function setField(card: StoredCard, field: Attribute, sent: unknown, { user }: Author): void {
  const writing = { card, field, user, held: keptValue(card, field) }
  const value = field.type === 'members' ? peopleMeant(sent, writing) : resolved(field, sent)
  try {
    keepValue(card, field, isListType(field.type) ? addValue(value, writing) : readValue(value, writing))
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
  }
}

/** Whoever sets the automation off, and of the people that it names those who are still there. */
function peopleMeant(sent: unknown, { card, user }: Writing): unknown[] {
  const present = assignable(projectOf(card)).map(({ id }) => id)
  const ids = [sent].flat().map((id) => (id === '@me' ? user.id : id))
  return ids.filter((id) => id === user.id || present.includes(id as number))
}

const resolved = ({ type }: Attribute, sent: unknown): unknown =>
  type === 'date' && typeof sent === 'string' ? dateFrom(sent) : sent

/** "+2w" is the day two weeks from now, "+1d -> +3d" a range; other texts stay as they are. */
function dateFrom(text: string): unknown {
  const days = text.split(' -> ').map((interval) => {
    const [, amount, unit] = /^([+-]?\d+)([dwmy])$/.exec(interval) ?? []
    if (!amount) return interval
    const date = dayjs().add(Number(amount), unit === 'm' ? 'month' : (unit as 'd' | 'w' | 'y'))
    return toMoment(date.toDate()).day
  })
  return { start: days.length > 1 ? days[0] : null, end: days.at(-1) }
}
