import type { Attribute, FieldValue } from '../../../src/services/records.ts'
import {
  db,
  type StoredCard,
  type StoredModel,
  type StoredOrg,
  type StoredProject,
  type StoredUser,
} from '../../db.ts'
import { ownedBy } from '../../ownedBy.ts'
import { Refusal } from '../../refusal.ts'
import { plainName } from '../../vql/subject.ts'
import { readValue } from './fieldValues.ts'
import { moveReminders } from './reminders.ts'
import { projectOf } from './tree.ts'

/** The card type and those that it extends, the most distant first. */
export function modelChain(model: StoredModel | undefined): StoredModel[] {
  const chain: StoredModel[] = []
  while (model && !chain.includes(model)) {
    chain.unshift(model)
    model = db.models.get(model.extends_id)
  }
  return chain
}

export const orgFields = ({ owner, use_org_attributes }: StoredProject): Attribute[] =>
  use_org_attributes && owner.type === 'org' ? (db.orgs.get(owner.id)?.attributes ?? []) : []

/** A workspace may have copies of the organisation's fields: both would stand on its cards. */
export function keepOwnFields(project: StoredProject): void {
  if (orgFields(project).some(({ name }) => project.attributes.some((own) => own.name === name)))
    project.use_org_attributes = false
}

export const projectsWithFieldsOf = (org: StoredOrg): StoredProject[] =>
  db.projects.where((project) => project.use_org_attributes && ownedBy(org)(project))

/** The fields that every card of the project has, whatever its type. */
export const baseFields = (project: StoredProject): Attribute[] => [
  ...orgFields(project),
  ...project.attributes,
]

/** The fields that a card can hold. */
export const fieldsOf = (card: StoredCard): Attribute[] => [
  ...baseFields(projectOf(card)),
  ...modelChain(db.models.get(card.model_id)).flatMap(({ attributes }) => attributes),
  ...(card.self_attributes ?? []),
]

/** Every field that cards of the project may hold, of all its card types. */
export const projectFields = (project: StoredProject): Attribute[] => [
  ...baseFields(project),
  ...db.models.where(({ used_by }) => used_by.includes(project.id)).flatMap(({ attributes }) => attributes),
]

export const findField = (fields: Attribute[], key: string): Attribute | undefined =>
  fields.find(({ id }) => String(id) === key) ?? fields.find(({ name }) => plainName(name) === plainName(key))

/** The card's field with that id or name, or an answer 404. */
export function needField(card: StoredCard, key: string): Attribute {
  const field = findField(fieldsOf(card), key)
  if (!field) throw new Refusal(404, 'Cards of this type have no such field')
  return field
}

export const keptValue = (card: StoredCard, field: Attribute): unknown =>
  card.attributes.find(({ id }) => id === field.id)?.value

/** Keeps a value on the card; an empty one clears the field. */
export function keepValue(card: StoredCard, { id, name, type }: Attribute, value: unknown): void {
  const empty =
    value === null || value === undefined || value === '' || (Array.isArray(value) && !value.length)
  const entry: FieldValue[] = empty ? [] : [{ id, name, type, value }]
  if (type === 'date') moveReminders(card, id, [card.attributes.find((held) => held.id === id)?.value, value])
  card.attributes = [...card.attributes.filter((held) => held.id !== id), ...entry]
}

/** Gives a field the value that was sent for it; refuses what the field cannot hold. */
export const setValue = (card: StoredCard, field: Attribute, sent: unknown, user: StoredUser): void =>
  keepValue(card, field, readValue(sent, { card, field, user, held: keptValue(card, field) }))
