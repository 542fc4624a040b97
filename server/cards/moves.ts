/*
 * Moves cards between positions, groups and boards, and copies them. Each move checks its rights
 * and the rules of the groups before it changes the card, since later steps rely on those checks.
 * Joining goes through join; moves that stay on the board end in moved, which settles the card,
 * tells what it joined and left, and builds the answer. A change of board takes its own path
 * through toBoard, because the cards below come along and may change project.
 */
import type { CardGroupMembership } from '../../src/services/records.ts'
import type { Call } from '../call.ts'
import { db, type StoredCard, type StoredGroup } from '../db.ts'
import { badRequest } from '../refusal.ts'
import { copyProject } from '../projects/copy.ts'
import { demandPlace } from '../projects/projects.ts'
import { push } from '../push.ts'
import { demand } from '../rights.ts'
import { route } from '../routes.ts'
import { cardOf, groupsNamed } from './access.ts'
import { cardAnswer } from './answers.ts'
import { demandOutside, moveToBoard, settle } from './rules/changes.ts'
import { copyCard } from './rules/copies.ts'
import { bringContexts } from './rules/counterparts.ts'
import { announce, cardRef, groupRef, record, recordMove } from './rules/journal.ts'
import {
  awayFrom,
  demandEntry,
  demandLeaving,
  demandMoving,
  demandOpen,
  enter,
  fitsRule,
  leaveWhere,
} from './rules/membership.ts'
import { membershipIn, moveInProject } from './rules/order.ts'
import { recordingFinished } from './rules/stateChanges.ts'
import { descendantsOf, projectOf, topCardOf } from './rules/tree.ts'

/**
 * Enters the card into the groups one after another inside a single recordingFinished, so the
 * joins count as one change. It checks nothing itself: callers run demandEntry first.
 */
const join = (
  call: Call,
  card: StoredCard,
  groups: StoredGroup[],
  wishes: { position?: number | null; alone?: boolean },
) =>
  recordingFinished(call, [card], () => {
    for (const group of groups) enter(card, group, { ...wishes, author: call })
  })

/**
 * Three moves in one: with a position alone, to a place in the project's order; with groups, to a place in them, out
 * of the other groups of their types; with another parent, to another board.
 */
route('cards.relocate', 'POST', (call) => {
  const card = cardOf(call)
  const position = call.optionalNumber('position')
  // A missing parent counts as the present one, so only a parent that differs leads to another
  // board.
  const parentId = call.optionalNumber('parent_id') ?? card.parent_id
  if (parentId !== card.parent_id) return toBoard(call, card, cardOf(call, 'CREATE', 'parent_id'))
  if (!call.has('group_id')) {
    demand(call.user, projectOf(card), 'card_group', 'MOVE_CARDS')
    // Without groups and without another parent, the position is all that the request can mean.
    if (position === null) throw badRequest('Say where the card shall go')
    moveInProject(card, position)
    return moved(call, card, null, [])
  }
  const groups = groupsNamed(call)
  // All groups are checked before the first is joined, so a refusal does not leave the card
  // halfway.
  for (const group of groups) demandEntry(card, group, call.user, { alone: true })
  // A copy of the list, so that moved can still compare with the old memberships after the card
  // has entered new groups.
  const before = [...card.groups]
  join(call, card, groups, { position, alone: true })
  return moved(call, card, groups, before)
})

function toBoard(call: Call, card: StoredCard, board: StoredCard) {
  demand(call.user, projectOf(card), 'card', 'EDIT', card.id)
  demandLeaving(card, awayFrom(board), call.user)
  const groups = groupsNamed(call)
  for (const group of groups) demandEntry(card, group, call.user, { board, alone: true })
  // The old project, the old parent and the cards below are noted before moveToBoard, because the
  // card leads to its new place afterwards.
  const from = projectOf(card)
  const parents = [db.cards.need(card.parent_id), board]
  const below = descendantsOf(card)
  moveToBoard(card, board)
  // The groups belong to the new board, so they are joined only once the card hangs there.
  join(call, card, groups, { alone: true })
  settle(card)
  recordMove(call, card, cardRef(board))
  if (projectOf(card) !== from) {
    // Its old workspace can no longer read the card: there it is gone.
    for (const gone of [...below, card].reverse()) push.toRoom(from, 'card_deleted', [gone.id], call.sid)
    // The card itself is told first, so that the cards below it arrive after their parent.
    for (const come of [card, ...below]) announce(call, 'card_created', come)
  } else {
    announce(call, 'card_root_changed', card)
    for (const each of below) announce(call, 'card_root_changed', each)
  }
  // Both the board that was left and the one that was reached have different children now.
  for (const parent of parents) announce(call, 'card_updated', parent, 'children')
  return cardAnswer(card, call.user)
}

/** Ends a move: what the card has left is told along, so that others close the gaps. */
function moved(call: Call, card: StoredCard, groups: StoredGroup[] | null, before: CardGroupMembership[]) {
  settle(card)
  // Only groups the card is no longer in count as left, each with its old position. If it was in 5
  // and 8 and is now in 8 and 9, only 5 is listed, and the journal below notes only 9.
  const left = before
    .filter(({ id }) => !membershipIn(card, Number(id)))
    .map(({ id, position }) => [id, position])
  for (const group of groups ?? []) {
    // The membership must exist here, so callers pass only groups that the card has just joined.
    announce(call, 'card_relocated', card, group.id, membershipIn(card, group.id)!.position, left)
    if (!before.some(({ id }) => id === group.id)) recordMove(call, card, groupRef(group))
  }
  // With no groups to name, one event still goes out, with the card's place in the project and
  // what it left.
  if (!groups?.length) announce(call, 'card_relocated', card, null, card.position, left)
  return cardAnswer(card, call.user)
}

route('cards.add_to_group', 'POST', (call) => {
  const card = cardOf(call)
  const groups = groupsNamed(call)
  for (const group of groups) demandEntry(card, group, call.user)
  const before = [...card.groups]
  join(call, card, groups, { position: call.optionalNumber('position') })
  // Where a card has one group only, joining a second is a move.
  if (before.some(({ id }) => !membershipIn(card, Number(id)))) return moved(call, card, groups, before)
  // Reached only if the card left no group, so it is told as an addition and not as a move.
  settle(card)
  for (const group of groups) {
    announce(call, 'card_added_to_group', card, group.id, membershipIn(card, group.id)!.position)
    recordMove(call, card, groupRef(group), '{actor} added {object} to {target}')
  }
  return cardAnswer(card, call.user)
})

route('cards.remove_from_group', 'POST', (call) => {
  const card = cardOf(call)
  const groups = groupsNamed(call)
  for (const group of groups) demandMoving(group, projectOf(card), call.user)
  // leaveWhere returns the memberships that were dropped, and moved takes them as the state
  // before.
  const left = leaveWhere(card, ({ id }) => groups.some((group) => group.id === id))
  return moved(call, card, null, left)
})

route('cards.switch_group', 'POST', (call) => {
  const card = cardOf(call)
  const group = db.groups.need(call.number('new_group_id'))
  const isOld = ({ id }: CardGroupMembership) => id === call.number('old_group_id')
  // Entry and leaving are both checked before the card gives up the old group; otherwise a refusal
  // by the new one could leave it in neither.
  demandEntry(card, group, call.user)
  demandLeaving(card, isOld, call.user)
  const left = leaveWhere(card, isOld)
  join(call, card, [group], { position: call.optionalNumber('position') })
  // Only the dropped membership is passed as the state before. If the old and the new group are
  // the same, moved neither lists it as left nor journals a move.
  return moved(call, card, [group], left)
})

route('cards.remove_from_group_type', 'POST', (call) => {
  const card = cardOf(call)
  const isOfType = ({ type_id }: CardGroupMembership) => type_id === call.number('type_id')
  const position = call.optionalNumber('position')
  demandLeaving(card, isOfType, call.user)
  const left = leaveWhere(card, isOfType)
  // Done after leaving, and only if a position was sent; else the card keeps its place in the
  // project's order.
  if (position !== null) moveInProject(card, position)
  return moved(call, card, null, left)
})

/** Which groups of a type would take the card, by their rules. */
route('cards.check_valid_groups', 'GET', (call) => {
  const card = cardOf(call)
  const groups = db.groups.where(
    ({ type_id, is_archived }) => type_id === call.number('type_id') && !is_archived,
  )
  // The answer maps the id of each group to whether its rule fits the card; archived groups are
  // left out.
  return Object.fromEntries(groups.map((group) => [group.id, fitsRule(card, group, call.user)]))
})

/** Without a target the card is copied in place; copying a main board copies its workspace. */
route('cards.copy', 'POST', (call) => {
  const card = cardOf(call)
  const project = projectOf(card)
  // A main board has no parent to be copied under, so its whole project is copied, cards included,
  // and the answer is the main board of the copy.
  if (card.parent_id === null) {
    const { owner, team_id } = project
    demandPlace(call.user, project)
    const copy = copyProject(project, { owner, team_id, withCards: true }, call.user)
    push.toUser(call.user, 'join_project')
    return cardAnswer(topCardOf(copy), call.user)
  }
  const elsewhere = call.optionalNumber('parent_id') !== null
  const board = elsewhere ? cardOf(call, 'CREATE', 'parent_id') : db.cards.need(card.parent_id)
  demand(call.user, projectOf(board), 'card', 'CREATE')
  // The target must lie outside the copied card, or the copy would land inside the tree that is
  // being copied.
  demandOutside(board, card)
  // Null says that no groups were chosen because the copy stays in place; a list, even an empty
  // one, belongs to a copy on a named board.
  const groups = elsewhere ? groupsNamed(call) : null
  for (const group of groups ?? []) demandOpen(group, board, call.user)
  // Comes before copyCard, so that what the card needs in the other project is there when the copy
  // is made.
  if (projectOf(board) !== project) bringContexts(card, projectOf(board))
  const copy = copyCard(card, board, groups, call)
  settle(copy)
  record(call, copy, { verb: 'CREATE', message: '{actor} created {object}', object: cardRef(copy) })
  // The copy is told before the cards below it, so that their parent is known first.
  for (const created of [copy, ...descendantsOf(copy)]) announce(call, 'card_created', created)
  return cardAnswer(copy, call.user)
})
