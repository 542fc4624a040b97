import { db, type StoredCard } from '../../db.ts'
import { inOrder, isLive } from './tree.ts'

/** Cards have one order per project, from 1; the top-level card stands outside of it at 0. */
export const nextPosition = (projectId: number): number =>
  db.cards
    .where(({ project_id }) => project_id === projectId)
    .reduce((last, { position }) => Math.max(last, position), 0) + 1

/** Moves a card to a place in the project's order; the cards between the old and the new place shift by one. */
export function moveInProject(card: StoredCard, position: number): void {
  const from = card.position
  const to = Math.min(Math.max(position, 1), nextPosition(card.project_id) - 1)
  const shift = to > from ? -1 : 1
  for (const other of db.cards.where(({ project_id }) => project_id === card.project_id)) {
    if (other.position >= Math.min(from, to) && other.position <= Math.max(from, to)) other.position += shift
  }
  card.position = to
}

export const membershipIn = (card: StoredCard, groupId: number) =>
  card.groups.find(({ id }) => id === groupId)

/** The live cards of one board in a group. Their places there run from 0 without a gap. */
const membersOn = (parentId: number | null, groupId: number): StoredCard[] =>
  db.cards.where((card) => card.parent_id === parentId && isLive(card) && !!membershipIn(card, groupId))

/** Puts a member of the group at a place in it (null: the end); the others make room. */
export function placeInGroup(card: StoredCard, groupId: number, position: number | null): void {
  const place = (member: StoredCard) => membershipIn(member, groupId)!
  const others = membersOn(card.parent_id, groupId).filter((member) => member !== card)
  if (position === null || !isLive(card)) {
    place(card).position = others.length
    return
  }
  const line = others.sort((a, b) => place(a).position - place(b).position || inOrder(a, b))
  line.splice(Math.max(position, 0), 0, card)
  line.forEach((member, index) => (place(member).position = index))
}

/** Closes the gap that a card leaves in a group. */
export function closeGap(parentId: number | null, groupId: number, position: number): void {
  for (const card of membersOn(parentId, groupId)) {
    const membership = membershipIn(card, groupId)!
    if (membership.position > position) membership.position--
  }
}
