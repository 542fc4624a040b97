import { blankCard } from '../../../src/services/blankRecords.ts'
import type { Attribute } from '../../../src/services/records.ts'
import { db, now, type StoredCard, type StoredGroup, type StoredProject, type StoredUser } from '../../db.ts'
import { badRequest } from '../../refusal.ts'
import { userRef } from '../../user/users.ts'
import { fieldsOf, findField, keptValue, setValue } from './fields.ts'
import type { Author } from './journal.ts'
import { enter } from './membership.ts'
import { projectOf, topCardOf } from './tree.ts'

type NewCard = Pick<StoredCard, 'project_id' | 'parent_id' | 'title'> & Partial<StoredCard>

/** Adds a card as it is, without the rules for cards that people create. */
export function insertCard(user: StoredUser | null, card: NewCard): StoredCard {
  return db.cards.insert({
    ...blankCard(),
    link_id: null,
    created_by: user && userRef(user),
    created_at: now(),
    updated_at: now(),
    ...card,
    ...db.cards.next(card.project_id),
  })
}

/** The card that is the project's main board. */
export function insertTopCard(user: StoredUser, project: StoredProject): StoredCard {
  const card = insertCard(user, {
    project_id: project.id,
    parent_id: null,
    title: project.title,
    board_created: true,
  })
  project.top_level_card_id = card.id
  return card
}

export interface CardWishes {
  title?: string
  groups?: StoredGroup[]
  model_id?: number | null
  /** Values by field id. */
  values?: Record<string, unknown>
  linkTo?: StoredCard
  linkHasOwnFields?: boolean
}

/** Creates a card as people do: at the end, with the defaults of its board and groups, followed by its creator. */
export function createCard(parent: StoredCard, wishes: CardWishes, author: Author): StoredCard {
  const { groups, linkTo } = wishes
  const title = (linkTo?.title ?? wishes.title ?? '').trim()
  if (!title) throw badRequest('A card needs a title')

  const card = insertCard(author.user, {
    project_id: parent.project_id,
    parent_id: parent.id,
    title,
    model_id: wishes.model_id ?? defaultModel(parent, groups ?? []),
  })
  if (linkTo) link(card, linkTo, wishes.linkHasOwnFields ?? false)
  try {
    fill(card, wishes, author)
  } catch (error) {
    // A value that was refused leaves no half-made card behind.
    db.cards.delete(card.id)
    throw error
  }
  db.cardSubscriptions.insert({ user_id: author.user.id, card_id: card.id, send_emails: true })
  return card
}

function fill(card: StoredCard, { groups = [], values = {} }: CardWishes, author: Author): void {
  const fields = fieldsOf(card)
  const write = (field: Attribute, value: unknown) => setValue(card, field, value, author.user)
  for (const field of fields)
    if (field.default_value && field.type !== 'group_type') write(field, field.default_value)
  for (const [key, value] of Object.entries(values)) {
    const field = findField(fields, key)
    if (field && value !== null && value !== '') write(field, value)
  }
  for (const group of groups) {
    const owner = fields.find(({ id, type }) => id === group.auto_assign_user && type === 'members')
    if (owner) write(owner, [...((keptValue(card, owner) ?? []) as number[]), author.user.id])
    enter(card, group, { author })
  }
}

/** The last group with a default decides, then the board, its card type and the project. */
function defaultModel(parent: StoredCard, groups: StoredGroup[]): number | null {
  const project = projectOf(parent)
  const wanted = [
    groups.findLast((group) => group.default_card_model_id)?.default_card_model_id,
    parent.default_child_card_model_id,
    db.models.get(parent.model_id)?.children_default_model_id,
    parent === topCardOf(project) ? project.default_child_card_model_id : null,
  ]
  const model = wanted
    .map((id) => db.models.get(id))
    .find((candidate) => candidate?.used_by.includes(project.id))
  return model?.id ?? null
}

/** Links end at a card of its own: the target of a link is never a link. */
function link(card: StoredCard, target: StoredCard, hasOwnFields: boolean): void {
  card.is_link = true
  card.link_id = target.is_link ? (target.link_id ?? target.id) : target.id
  card.link_has_own_attributes = hasOwnFields
}
