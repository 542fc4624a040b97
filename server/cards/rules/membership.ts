import type { CardGroupMembership } from '../../../src/services/records.ts'
import {
  db,
  now,
  type Stay,
  type StoredCard,
  type StoredGroup,
  type StoredProject,
  type StoredUser,
} from '../../db.ts'
import { ownedBy } from '../../ownedBy.ts'
import { badRequest, forbidden } from '../../refusal.ts'
import { may } from '../../rights.ts'
import { userRef } from '../../user/users.ts'
import { runAutomations } from './automations.ts'
import { type Author, groupRef } from './journal.ts'
import { closeGap, membershipIn, placeInGroup } from './order.ts'
import { filterCards } from './queries.ts'
import { setState } from './states.ts'
import { isLive, projectOf, sourceOf, topCardOf } from './tree.ts'

/** Whether cards below this board may be in the group. */
export function isInReach(group: StoredGroup, board: StoredCard): boolean {
  const project = projectOf(board)
  const type = db.groupTypes.get(group.type_id)
  if (!type?.used_by.includes(project.id)) return false
  if (group.scope === 'org') return ownedBy(project.owner)(group)
  return group.parent_id === (group.scope === 'project' ? topCardOf(project).id : board.id)
}

export const fitsRule = (card: StoredCard, { validation_rule }: StoredGroup, user: StoredUser): boolean =>
  filterCards([card], validation_rule, user).length > 0

/** Refuses a group that takes no cards of this board, or into which the person may not put any. */
export function demandOpen(group: StoredGroup, board: StoredCard, user: StoredUser): void {
  if (!isInReach(group, board)) throw badRequest(`“${group.title}” belongs to another board`)
  if (group.is_archived) throw badRequest(`“${group.title}” is archived`)
  demandMoving(group, projectOf(board), user)
}

type Test = (membership: CardGroupMembership) => boolean

/** The groups that a card leaves when it enters this one. */
const displacedBy = ({ id, type_id }: StoredGroup, alone: boolean): Test =>
  alone || db.groupTypes.need(type_id).one_group_per_card
    ? (held) => held.type_id === type_id && held.id !== id
    : () => false

/** Refuses a group that this card may not enter on this board, or for which it would leave one that it may not. */
export function demandEntry(
  card: StoredCard,
  group: StoredGroup,
  user: StoredUser,
  { board = db.cards.need(card.parent_id), alone = false }: { board?: StoredCard; alone?: boolean } = {},
): void {
  demandOpen(group, board, user)
  demandLeaving(card, displacedBy(group, alone), user)
  if (!fitsRule(card, group, user)) {
    throw badRequest(`This card does not meet the rule of “${group.title}”: ${group.validation_rule}`)
  }
}

export function demandMoving(group: StoredGroup, project: StoredProject, user: StoredUser): void {
  const field = db.groupTypes.get(group.type_id)?.attribute_id
  if (!may(user, project, 'card_group', 'MOVE_CARDS', group.id)) {
    throw forbidden(`You are not allowed to move cards in “${group.title}”`)
  }
  if (field && !may(user, project, 'attribute', 'EDIT', field)) throw forbidden()
}

/** The groups that a card leaves when it goes to this board. */
export const awayFrom =
  (board: StoredCard): Test =>
  ({ id }) =>
    !isInReach(db.groups.need(id), board)

export function demandLeaving(card: StoredCard, test: Test, user: StoredUser): void {
  for (const { id } of card.groups.filter(test)) demandMoving(db.groups.need(id), projectOf(card), user)
}

/** Whoever can read a card can mirror it: that gives them no right to its state. */
function mayChangeSource(card: StoredCard, user: StoredUser): boolean {
  const source = sourceOf(card)
  return source === card || may(user, projectOf(source), 'card', 'EDIT', source.id)
}

/**
 * Puts the card into a group at a place (null: the end). With `alone` it leaves the other groups of the type, as it
 * always does where a card has one group. A group that stands for a state sets it; automations run on newcomers.
 */
export function enter(
  card: StoredCard,
  group: StoredGroup,
  { position = null, alone = false, author }: { position?: number | null; alone?: boolean; author: Author },
): void {
  const isMember = membershipIn(card, group.id) !== undefined
  if (isMember) {
    if (position !== null) placeInGroup(card, group.id, position)
    return
  }
  leaveWhere(card, displacedBy(group, alone))
  join(card, group, position, author)
  if (group.card_state && mayChangeSource(card, author.user)) {
    setState(card, group.card_state)
    card.state_alias_id = group.id
  }
  runAutomations(card, group, author)
}

/** Puts the card into a group as it is: no state is set and no automation runs. */
export function join(card: StoredCard, group: StoredGroup, position: number | null, author?: Author): void {
  addMember(card, group, position)
  startStay(card, group, author?.user)
}

export function startStay(card: StoredCard, group: StoredGroup, user: StoredUser | null = null): void {
  const stay = { card_id: card.id, group: groupRef(group), from: now(), to: null }
  db.stays.insert({ ...stay, user: user && userRef(user) })
}

export function addMember(card: StoredCard, group: StoredGroup, position: number | null): void {
  card.groups.push({ id: group.id, type_id: group.type_id, position: 0 })
  placeInGroup(card, group.id, position)
}

/** The stays in these groups that last until now. */
export const openStays = (card: StoredCard, held: CardGroupMembership[]): Stay[] =>
  db.stays.of(card).filter(({ group, to }) => to === null && held.some(({ id }) => id === group.id))

export function endStays(card: StoredCard, left: CardGroupMembership[]): void {
  for (const stay of openStays(card, left)) stay.to = now()
}

/** Ends memberships and closes the gaps; tells which they were. */
export function leaveWhere(card: StoredCard, test: Test): CardGroupMembership[] {
  const left = card.groups.filter(test)
  card.groups = card.groups.filter((membership) => !left.includes(membership))
  endStays(card, left)
  if (isLive(card)) for (const { id, position } of left) closeGap(card.parent_id, Number(id), position)
  return left
}
