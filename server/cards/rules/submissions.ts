import type { IncomingHttpHeaders } from 'node:http'
import type { Attribute, RequestForm, RequestFormField } from '../../../src/services/records.ts'
import { db, type StoredCard, type StoredGroup, type StoredProject } from '../../db.ts'
import { storeFile } from '../../files/files.ts'
import { badRequest } from '../../refusal.ts'
import { rename } from './changes.ts'
import { keepValue, keptValue, projectFields } from './fields.ts'
import { assignable } from './assignable.ts'
import { readValue, type Writing } from './fieldValues.ts'
import type { Author } from './journal.ts'
import { enter, isInReach, leaveWhere } from './membership.ts'
import { projectOf, topCardOf } from './tree.ts'

type Answers = Record<string, unknown>

const isBlank = (value: unknown): boolean =>
  value == null || (typeof value === 'string' && !value.trim()) || (Array.isArray(value) && !value.length)

const idOf = (entry: number | { id: number }) => (typeof entry === 'number' ? entry : entry.id)

/** The card field behind a field of a form, as it is defined now. */
export const targetOf = ({ attribute }: RequestFormField, project: StoredProject): Attribute | undefined =>
  projectFields(project).find(({ id }) => id === attribute?.id)

export const groupsFor = ({ group_type_id }: Attribute, project: StoredProject): StoredGroup[] =>
  db.groups
    .where((group) => group.type_id === group_type_id && !group.is_archived)
    .filter((group) => isInReach(group, topCardOf(project)))
    .sort((a, b) => a.position - b.position)

export function demandRequired({ fields }: RequestForm, answers: Answers): void {
  const missing = fields.find(
    ({ id, required, attribute }) => required && attribute?.type !== 'bool' && isBlank(answers[id!]),
  )
  if (missing) throw badRequest(`Missing required field: ${missing.label}`)
}

export function titleIn({ fields }: RequestForm, answers: Answers): string | undefined {
  const title = answers[fields.find(({ type }) => type === 'title')?.id ?? '']
  return (typeof title === 'string' && title.trim()) || undefined
}

/**
 * New files come as their name and a data URL. An id can only keep a file that the field holds already. Nothing is
 * stored before the answered function is called.
 */
function readFiles(sent: unknown, writing: Writing): () => unknown[] {
  const held = (writing.held ?? []) as (number | { id: number })[]
  const files = [sent].flat().map((item, index): (() => unknown) => {
    if (Array.isArray(item)) {
      const [, type, content] = /^data:([\w.+/-]*)[^,]*;base64,(.*)$/.exec(String(item[1])) ?? []
      if (content === undefined) throw badRequest('This file cannot be read')
      const file = { name: String(item[0]), mimetype: type || null, data: Buffer.from(content, 'base64') }
      return () => storeFile(file, projectOf(writing.card)).id
    }
    if (typeof item === 'object' && item !== null && 'url' in item) {
      const [link] = readValue(item, writing) as { id: number }[]
      const lowest = Math.min(0, ...held.map(idOf))
      return () => ({ ...link, id: lowest - 1 - index })
    }
    const file = held.find((entry) => idOf(entry) === item)
    if (!file) throw badRequest('This file does not exist')
    return () => file
  })
  return () => files.map((keep) => keep())
}

/** The answer tells their names, so a sender may name only the people that the field offers or holds. */
function demandOffered(ids: number[], { card, held }: Writing): void {
  const offered = [...assignable(projectOf(card)).map(idOf), ...((held ?? []) as number[])]
  if (!ids.every((id) => offered.includes(id))) throw badRequest('This person does not exist')
}

/** The question for the sender's address, on forms that have one. */
export const addressFieldOf = ({ fields, anonymous_email_field_idx }: RequestForm) =>
  fields[anonymous_email_field_idx ?? -1]

/** Checks one answer. What it answers puts it on the card. */
function prepare(
  card: StoredCard,
  field: Attribute,
  { sent, label }: { sent: unknown; label?: string },
  author: Author,
): () => void {
  if (field.type === 'group_type') {
    const ids = isBlank(sent) ? [] : [sent].flat()
    const groups = groupsFor(field, projectOf(card)).filter(({ id }) => ids.includes(id))
    if (groups.length < ids.length) throw badRequest(`This is not among the choices: ${label}`)
    return () => {
      leaveWhere(card, ({ id, type_id }) => type_id === field.group_type_id && !ids.includes(id))
      for (const group of groups) enter(card, group, { author })
    }
  }
  const writing = { card, field, user: author.user, held: keptValue(card, field) }
  if (isBlank(sent)) return () => keepValue(card, field, null)
  if (field.type === 'files') {
    const store = readFiles(sent, writing)
    return () => keepValue(card, field, store())
  }
  const value = readValue(sent, writing)
  if (field.type === 'members') demandOffered(value as number[], writing)
  return () => keepValue(card, field, value)
}

/** Puts all answers on the card, or none. With `clearing`, a field without an answer loses its value. */
export function keepAnswers(
  card: StoredCard,
  { form, answers, clearing }: { form: RequestForm; answers: Answers; clearing: boolean },
  author: Author,
): void {
  const writes = form.fields.flatMap((field) => {
    const target = field.type === 'attribute' && targetOf(field, projectOf(card))
    const sent = answers[field.id!]
    return target && (clearing || !isBlank(sent))
      ? prepare(card, target, { sent, label: field.label }, author)
      : []
  })
  for (const write of writes) write()
  const title = titleIn(form, answers)
  if (title) rename(card, title)
}

type Facts = Record<string, string | null | undefined>

/** What the headers tell of the sender. A loopback address is in no country. */
function factsIn({ 'user-agent': agent = '' }: IncomingHttpHeaders): Facts {
  const [, browser, browser_version] = /(Firefox|Chrome|Safari)\/([\d.]+)/.exec(agent) ?? []
  const [, os, os_version] =
    /(Android|iPhone OS|Windows NT|Mac OS X) ([\d._]+)/.exec(agent) ?? /(Linux)/.exec(agent) ?? []
  return { user_agent: agent, browser, browser_version, os, os_version }
}

/** Fills the card fields that a form's dynamic fields name. A choice takes the group of that title, if there is one. */
export function keepCaptured(
  card: StoredCard,
  { form, headers, told }: { form: RequestForm; headers: IncomingHttpHeaders; told: Facts },
  author: Author,
): void {
  const facts = new Map(Object.entries({ ...factsIn(headers), ...told }))
  for (const field of form.fields) {
    const [fact, target] = [facts.get(field.type), targetOf(field, projectOf(card))]
    if (!fact || !target) continue
    if (target.type === 'group_type') {
      const group = groupsFor(target, projectOf(card)).find(({ title }) => title === fact)
      if (group) enter(card, group, { author })
    } else keepValue(card, target, fact)
  }
}
