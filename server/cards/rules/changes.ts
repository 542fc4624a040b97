import type { CardGroupMembership } from '../../../src/services/records.ts'
import { db, now, type StoredCard } from '../../db.ts'
import { deleteWith } from '../../deleteWith.ts'
import { badRequest } from '../../refusal.ts'
import { recount } from './counters.ts'
import { bringContexts, groupOn, ownGroups, typeIn } from './counterparts.ts'
import { fieldsOf } from './fields.ts'
import { type Author, groupRef } from './journal.ts'
import { awayFrom, endStays, enter, isInReach, join, leaveWhere, openStays } from './membership.ts'
import { closeGap, placeInGroup } from './order.ts'
import { setState } from './states.ts'
import { ancestorsOf, descendantsOf, isLive, projectOf, sourceOf, topCardOf } from './tree.ts'

/** The links that show the card, wherever they stand. */
export const linksTo = (card: StoredCard): StoredCard[] =>
  db.cards.where(({ link_id }) => link_id === card.id)

/** Ends every write: links take over what they show, and the counters are right again. */
export function settle(...cards: StoredCard[]): void {
  const sources = new Map(cards.map(sourceOf).map((card) => [card.id, card]))
  for (const card of [...cards, ...sources.values()]) card.updated_at = now()
  for (const link of db.cards.all()) {
    const source = link.is_link && sources.get(Number(link.link_id))
    if (!source) continue
    link.title = source.title
    if (!link.link_has_own_attributes) setState(link, source.state)
  }
  recount()
}

export function rename(card: StoredCard, title: string): void {
  if (!title.trim()) throw badRequest('A card needs a title')
  card.title = title.trim()
  const project = projectOf(card)
  if (card === topCardOf(project)) project.title = card.title
}

/** A state is a built-in one, or a group that stands for one: then the card joins that group. */
export function changeState(card: StoredCard, state: string | number, author: Author): void {
  const group = db.groups.get(state)
  if (!group?.card_state) return setState(card, state as StoredCard['state'])
  enter(card, group, { alone: true, author })
  setState(card, group.card_state)
  card.state_alias_id = group.id
}

/** Gives a card another type. Values that its fields cannot hold are dropped. */
export function changeModel(card: StoredCard, modelId: number | null): void {
  card.model_id = card.former_model_id = modelId
  refitValues(card)
  const fields = fieldsOf(card).map(({ id }) => id)
  card.attributes = card.attributes.filter(({ id }) => fields.includes(id))
}

/**
 * In another project the type and the fields of the same name take over. Values without a field stay out of sight until
 * the card returns.
 */
export function settleIn(card: StoredCard, projectId: number): void {
  card.former_model_id = card.model_id ?? card.former_model_id
  card.model_id = typeIn(db.models, projectId, card.former_model_id)?.id ?? null
  refitValues(card)
}

function refitValues(card: StoredCard): void {
  const fields = fieldsOf(card)
  const fitted = card.attributes.map((held) => {
    if (fields.some(({ id }) => id === held.id)) return held
    const same = fields.find(({ name, type }) => name === held.name && type === held.type)
    return same ? { ...held, id: same.id } : held
  })
  // Two that now share a field: the later was set last.
  card.attributes = [...new Map(fitted.map((held) => [held.id, held])).values()]
}

export function archive(card: StoredCard): void {
  if (card.is_archived) return
  card.is_archived = true
  db.pins.deleteWhere(({ card_id }) => card_id === card.id)
  closeGaps([card])
  const project = projectOf(card)
  if (card === topCardOf(project)) project.is_archived = true
}

/** A restored card stands at the end of each of its groups. */
export function restore(card: StoredCard): void {
  if (!card.is_archived) return
  card.is_archived = false
  for (const { id } of card.groups) placeInGroup(card, Number(id), null)
  const project = projectOf(card)
  if (card === topCardOf(project)) project.is_archived = false
}

/** The others in the groups of these cards close up, from behind: each gap moves the places after it. */
function closeGaps(cards: StoredCard[]): void {
  const places = cards.flatMap((card) => card.groups.map(({ id, position }) => ({ card, id, position })))
  for (const { card, id, position } of places.sort((a, b) => b.position - a.position)) {
    closeGap(card.parent_id, Number(id), position)
  }
}

/** Removes cards with all below them; tells which are gone, those below first. */
export function remove(...cards: StoredCard[]): StoredCard[] {
  if (cards.some(({ parent_id }) => parent_id === null)) {
    throw badRequest('Delete the workspace instead of its main board')
  }
  const gone = [...new Set([...cards, ...descendantsOf(...cards)])].reverse()
  const ids = new Set<unknown>(gone.map(({ id }) => id))
  for (const { id } of gone) db.cards.delete(id)
  closeGaps(cards.filter(isLive))
  const isOfThem = ({ card_id }: { card_id?: unknown }) => ids.has(card_id)
  db.pins.deleteWhere(isOfThem)
  db.cardSubscriptions.deleteWhere(isOfThem)
  db.reminders.deleteWhere(isOfThem)
  db.recurringCards.deleteWhere(({ template_id }) => ids.has(template_id))
  db.stream.deleteWhere((item) => item.stream_type !== 'activity' && isOfThem(item))
  const groups = new Set(db.groups.where(({ parent_id }) => ids.has(parent_id)).map(({ id }) => id))
  for (const id of groups) db.groups.delete(id)
  deleteWith('groups', groups)
  return gone
}

/** In another project the groups of the same name take their cards, in the same places. Answers those that have none. */
function stayInGroups(card: StoredCard): CardGroupMembership[] {
  const board = db.cards.need(card.parent_id)
  const left: CardGroupMembership[] = []
  card.groups = card.groups.flatMap((held) => {
    const group = groupOn(board, db.groups.need(held.id))
    if (group) {
      for (const stay of openStays(card, [held])) stay.group = groupRef(group)
      return [{ ...held, id: group.id, type_id: group.type_id }]
    }
    left.push(held)
    return []
  })
  endStays(card, left)
  return left
}

/** Labels and columns that a card leaves behind in a project wait for its return, unless others have taken their place. */
function returnToGroups(card: StoredCard, from: number, left: CardGroupMembership[]): void {
  const { [card.project_id]: former = [], ...others } = card.former_groups ?? {}
  card.former_groups = { ...others, [from]: left }
  const board = db.cards.need(card.parent_id)
  const taken = new Set(card.groups.map(({ type_id }) => type_id))
  for (const { id, type_id } of former) {
    const group = db.groups.get(id)
    if (!group || group.is_archived || taken.has(type_id) || !isInReach(group, board)) continue
    join(card, group, null)
  }
}

/** Refuses a board that is one of these cards, or stands below one. */
export function demandOutside(board: StoredCard, ...cards: StoredCard[]): void {
  if ([board, ...ancestorsOf(board)].some((above) => cards.includes(above)))
    throw badRequest('A card cannot stand below itself')
}

/** Moves a card, with all below it, to another board, perhaps in another project. */
export function moveToBoard(card: StoredCard, board: StoredCard): void {
  if (card.parent_id === null) throw badRequest('The main board of a workspace cannot be moved')
  demandOutside(board, card)
  const oldParent = card.parent_id
  const oldGroups = card.groups
  const from = card.project_id
  const project = projectOf(board)
  if (project !== projectOf(card)) bringContexts(card, project)
  card.parent_id = board.id
  if (board.project_id !== card.project_id) {
    const below = descendantsOf(card)
    for (const moved of [card, ...below]) {
      Object.assign(moved, db.cards.next(board.project_id), { project_id: board.project_id })
      // Its link was given by the workspace that it leaves.
      db.shares.deleteWhere(({ token }) => token === moved.share_token)
      moved.share_token = null
      settleIn(moved, board.project_id)
      const task = moved.is_template && db.recurringCards.first(({ template_id }) => template_id === moved.id)
      if (task) task.project_id = board.project_id
    }
    for (const group of ownGroups([card, ...below]))
      group.type_id = typeIn(db.groupTypes, project.id, group.type_id)?.id ?? group.type_id
    for (const moved of below) returnToGroups(moved, from, stayInGroups(moved))
  }
  const left = leaveWhere(card, awayFrom(board))
  if (isLive(card)) for (const { id, position } of oldGroups) closeGap(oldParent, Number(id), position)
  for (const { id } of card.groups) placeInGroup(card, Number(id), null)
  if (from !== card.project_id) returnToGroups(card, from, left)
}
