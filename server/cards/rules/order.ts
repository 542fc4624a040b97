import { db, type StoredCard, type StoredProject } from '../../db.ts'
import { inOrder, isLive } from './tree.ts'

/**
 * Moves a card to a place in the project's order; the cards between the old and the new place shift by one. Places run
 * from 1, the top-level card stands outside at 0.
 */
export function moveInProject(card: StoredCard, position: number): void {
  const cards = db.cards.where(({ project_id }) => project_id === card.project_id)
  const last = cards.reduce((highest, other) => Math.max(highest, other.position), 0)
  const from = card.position
  const to = Math.min(Math.max(position, 1), last)
  const shift = to > from ? -1 : 1
  for (const other of cards) {
    if (other.position >= Math.min(from, to) && other.position <= Math.max(from, to)) other.position += shift
  }
  card.position = to
}

export const membershipIn = (card: StoredCard, groupId: number) =>
  card.groups.find(({ id }) => id === groupId)

/** The live cards of one board in a group. Their places there run from 0 without a gap. */
const membersOn = (parentId: number | null, groupId: number): StoredCard[] =>
  db.cards.where((card) => card.parent_id === parentId && isLive(card) && !!membershipIn(card, groupId))

/**
 * Puts a member of the group at a place in it (null: the end); the others make room. Thousands of newcomers wait at
 * `Infinity` until `lineUp` gives them their places.
 */
export function placeInGroup(card: StoredCard, groupId: number, position: number | null): void {
  const place = (member: StoredCard) => membershipIn(member, groupId)!
  if (position === Infinity) {
    place(card).position = position
    return
  }
  const others = membersOn(card.parent_id, groupId).filter((member) => member !== card)
  if (position === null || !isLive(card)) {
    place(card).position = others.length
    return
  }
  const line = others.sort((a, b) => place(a).position - place(b).position || inOrder(a, b))
  line.splice(Math.max(position, 0), 0, card)
  line.forEach((member, index) => (place(member).position = index))
}

/** Gives the members of all groups of a workspace places without a gap, on each board by itself. */
export function lineUp({ id }: StoredProject): void {
  const ends = new Map<string, number>()
  const members = db.cards
    .where((card) => card.project_id === id)
    .flatMap((card) => card.groups.map((place) => ({ card, place })))
  for (const { card, place } of members.sort(
    (a, b) => a.place.position - b.place.position || inOrder(a.card, b.card),
  )) {
    const line = `${card.parent_id} ${place.id}`
    const end = ends.get(line) ?? 0
    place.position = end
    if (isLive(card)) ends.set(line, end + 1)
  }
}

/** Closes the gap that a card leaves in a group. */
export function closeGap(parentId: number | null, groupId: number, position: number): void {
  for (const card of membersOn(parentId, groupId)) {
    const membership = membershipIn(card, groupId)!
    if (membership.position > position) membership.position--
  }
}
