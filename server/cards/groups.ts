/*
 * Handles the requests that read and change groups of cards, along with their automations and
 * subscriptions. Handlers for one named group resolve it through groupIn, which ties it to the
 * card in the request and, when asked, checks a right. They then change the stored record in
 * place, and those that alter the group tell every board where it shows before they answer. When
 * cards are changed along with a group, the members are gathered first, changed next and passed to
 * settle together. Creation and editing share settingsIn, so both take the same settings under the
 * same checks.
 */
import type { PermissionAction } from '../../src/services/records.ts'
import type { Call } from '../call.ts'
import { db, type StoredCard, type StoredGroup, type StoredProject } from '../db.ts'
import { badRequest, Refusal } from '../refusal.ts'
import { demand } from '../rights.ts'
import { openRoute, route } from '../routes.ts'
import { cardOf, type Visit, writable } from './access.ts'
import { groupAnswer } from './answers.ts'
import { announceChange } from './changed.ts'
import { actionTypes, demandWorkable } from './rules/automations.ts'
import { archive, moveToBoard, restore, settle } from './rules/changes.ts'
import { insertGroup, placeGroup, removeGroup, takeOut } from './rules/groups.ts'
import { announce, type Author, groupRef, record } from './rules/journal.ts'
import { isInReach, leaveWhere } from './rules/membership.ts'
import { membershipIn } from './rules/order.ts'
import { filterCards } from './rules/queries.ts'
import { followNames } from './rules/renames.ts'
import { recordingFinished } from './rules/stateChanges.ts'
import { readState, setState } from './rules/states.ts'
import { isLive, projectOf, topCardOf } from './rules/tree.ts'

/**
 * What groupIn hands back. The project is the one of the card in the request, so it also says
 * which workspace is meant when several share the group.
 */
interface Holding {
  group: StoredGroup
  project: StoredProject
  /** The card on which the group hangs; groups of an organisation are told of through the open board. */
  board: StoredCard
}

/** The group that a request names, through any card of the project in which it is used. */
function groupIn(call: Visit, right?: PermissionAction): Holding {
  const card = cardOf(call)
  const project = projectOf(card)
  const group = db.groups.need(call.number('group_id'))
  // An organisation's group is judged from the card in the request, and its parent_id is not
  // looked at. Any other group is judged from the card it hangs on, which may lie in another
  // project than the one asked for, hence the comparison that follows.
  const board = group.scope === 'org' ? card : db.cards.need(group.parent_id)
  if (board.project_id !== project.id || !isInReach(group, board)) {
    throw new Refusal(404, 'There is no such group in this workspace')
  }
  // Without a right, finding the group is enough: reading, subscribing and listing automations
  // call it that way.
  if (right) demand(call.user, project, 'card_group', right, group.id)
  return { group, project, board }
}

/** The groups that a card, or those below it, can join. */
function groupsFor(call: Visit): StoredGroup[] {
  const card = cardOf(call)
  // Both the card and its parent count: groups on the parent are those the card itself can join,
  // groups on the card are for the cards below it. A main board has no parent and stands alone
  // here.
  const boards = [card, ...(card.parent_id === null ? [] : [db.cards.need(card.parent_id)])]
  const type = call.optionalNumber('type_id')
  // With no type_id the groups of every type pass. The result runs by type and then by position,
  // so type 2 at position 0, type 1 at 5 and type 1 at 3 come out as type 1 at 3, type 1 at 5,
  // type 2 at 0.
  return db.groups
    .where(
      (group) => (type === null || group.type_id === type) && boards.some((board) => isInReach(group, board)),
    )
    .sort((a, b) => Number(a.type_id) - Number(b.type_id) || a.position - b.position)
}

openRoute('card_groups.list_all', 'GET', (call) =>
  groupsFor(call)
    .filter(({ is_archived }) => !is_archived)
    .map(groupAnswer),
)
openRoute('card_groups.list_archived', 'GET', (call) =>
  groupsFor(call)
    .filter(({ is_archived }) => is_archived)
    .map(groupAnswer),
)
openRoute('card_groups.get', 'GET', (call) => groupAnswer(groupIn(call).group))

/**
 * The names that settingsIn asks call.given for. Position, parent and the archive flag are not
 * among them, because they are changed by routes that also keep the order of the groups.
 */
const settings = [
  'title',
  'description',
  'color',
  'icon',
  'show_flow_indicator',
  'always_show_description',
  'is_creation_hidden',
  'start_date',
  'end_date',
  'card_state',
  'default_card_model_id',
  'auto_assign_user',
  'max_cards_limit',
  'validation_rule',
] as const

/**
 * Checks the settings before the caller stores anything, so a refusal leaves the group as it was.
 * A title is checked only if it was sent, which lets an update leave it out; one made of spaces is
 * refused.
 */
function settingsIn(call: Call): Partial<StoredGroup> {
  if (call.has('title') && !call.text('title').trim()) throw badRequest('A group needs a title')
  // Only a state that is not empty is read here, and the result is dropped: the call serves as a
  // check.
  if (call.optionalText('card_state')) readState(call.value('card_state'))
  // A missing limit counts as 0 and passes both checks, while -1 fails the first and 2.5 the
  // second.
  const limit = call.optionalNumber('max_cards_limit') ?? 0
  if (limit < 0) throw badRequest('A limit cannot be negative')
  if (!Number.isInteger(limit)) throw badRequest('A limit must be a whole number')
  // Reading the rule refuses one that makes no sense.
  filterCards([], call.optionalText('validation_rule'), call.user)
  return call.given(...settings) as Partial<StoredGroup>
}

route('card_groups.create_group', 'POST', (call) => {
  const board = cardOf(call)
  const project = projectOf(board)
  const type = db.groupTypes.need(call.number('type_id'))
  demand(call.user, project, 'card_group', 'CREATE')
  if (!type.used_by.includes(project.id)) throw badRequest(`“${type.name}” is not used in this workspace`)
  // The value is dropped. settingsIn looks at the title only when one was sent, so creation has to
  // read it here itself.
  call.text('title')
  // A type with project scope hangs its groups on the main board, whichever card the request
  // names; with any other scope the group hangs on the named card.
  const group = insertGroup(type, type.scope === 'project' ? topCardOf(project) : board, settingsIn(call))
  tell(call, 'group_created', group)
  if (group.card_state) tellStates(call, group)
  record(call, board, { verb: 'CREATE', message: '{actor} created {object}', object: groupRef(group) }, [])
  return groupAnswer(group)
})

/** The card on which a group hangs; in every project that shares it, the main board. */
const boardsOf = (group: StoredGroup): StoredCard[] =>
  group.scope === 'org'
    ? db.groupTypes.need(group.type_id).used_by.map((id) => topCardOf(db.projects.need(id)))
    : [db.cards.need(group.parent_id)]

/**
 * One announcement goes to each board of the group: an organisation's group used in three projects
 * is told on three main boards, a group with a parent on that one card.
 */
function tell(author: Author, event: string, group: StoredGroup, ...rest: unknown[]): void {
  for (const board of boardsOf(group)) announce(author, event, board, group.id, ...rest)
}

function tellStates(author: Author, group: StoredGroup): void {
  for (const board of boardsOf(group)) announce(author, 'group_states_updated', board)
}

route('card_groups.update', 'PUT', (call) => {
  const { group, board } = groupIn(call, 'EDIT')
  const changes = settingsIn(call)
  // Taken before the assignment below overwrites it; afterwards the old state could no longer be
  // known.
  const { card_state: stoodForState } = group
  // The settings were checked above, so only the assignment happens inside followNames. It must
  // stay in the callback, not before it, for the names to be followed.
  followNames(() => Object.assign(group, changes))
  tell(call, 'group_updated', group)
  // Either side counts: a group that gives up its state changes the list of states just as one
  // that gains a state does.
  if (stoodForState || group.card_state) tellStates(call, group)
  record(call, board, { verb: 'UPDATE', message: '{actor} updated {object}', object: groupRef(group) }, [])
  return groupAnswer(group)
})

route('card_groups.relocate', 'POST', (call) => {
  const { group, board } = groupIn(call, 'EDIT')
  // A parent in the request makes it a move between boards, and the position is then not read.
  if (call.optionalNumber('parent_id') !== null) return toOtherBoard(call, group, board)
  // The old position goes along with the event, so it is kept before placeGroup changes it.
  const from = group.position
  placeGroup(group, call.number('position'))
  tell(call, 'group_moved', group, from)
  return groupAnswer(group)
})

/** A board's own group goes to another board of the project, with its cards or without them. */
function toOtherBoard(call: Call, group: StoredGroup, from: StoredCard) {
  const board = cardOf(call, undefined, 'parent_id')
  if (group.scope !== 'card') throw badRequest('This group belongs to the whole workspace')
  if (board.project_id !== from.project_id) throw badRequest('A group cannot leave its workspace')
  // Gathered while the cards still hang on the old board. Once moveToBoard has run, this search by
  // parent would miss them.
  const members = db.cards.where((card) => card.parent_id === from.id && !!membershipIn(card, group.id))
  // The group is taken out while parent_id still names the old board and placed once it names the
  // new one. Swapping these steps would show either call the wrong board.
  takeOut(group)
  group.parent_id = board.id
  placeGroup(group, null)
  for (const card of members) {
    // With the flag the cards follow their group; without it they stay on the old board and lose
    // only their membership in this group.
    if (call.flag('relocate_cards')) moveToBoard(card, board)
    else leaveWhere(card, ({ id }) => id === group.id)
  }
  settle(...members)
  announce(call, 'group_relocated', from, group.id, board.id)
  for (const card of members) announceChange(call, card, 'parent')
  return groupAnswer(group)
}

/**
 * Live cards only, so archiving a group or setting its state leaves cards alone that were archived
 * before.
 */
const membersOf = (group: StoredGroup): StoredCard[] =>
  db.cards.where((card) => isLive(card) && !!membershipIn(card, group.id))

route('card_groups.archive', 'POST', (call) => {
  const { group, project, board } = groupIn(call, 'EDIT')
  const withCards = call.flag('archive_children')
  // Archiving the cards needs a right of its own, beyond that of editing the group.
  if (withCards) demand(call.user, project, 'card', 'ARCHIVE')
  takeOut(group)
  group.is_archived = true
  // The list must be complete before the first card is archived, because membersOf counts live
  // cards only.
  const members = withCards ? membersOf(group) : []
  members.forEach(archive)
  settle(...members)
  tell(call, 'group_archived', group, withCards)
  record(call, board, { verb: 'ARCHIVE', message: '{actor} archived {object}', object: groupRef(group) }, [])
  return groupAnswer(group)
})

route('card_groups.restore', 'DELETE', (call) => {
  const { group, project, board } = groupIn(call, 'EDIT')
  const withCards = call.flag('restore_cards')
  if (withCards) demand(call.user, project, 'card', 'ARCHIVE')
  group.is_archived = false
  // The group asks for the position it still holds, to come back near its old place.
  placeGroup(group, group.position)
  if (withCards) {
    // Archived cards are found by their membership in the group, so a card that was archived
    // singly comes back too, not only those archived with the group.
    const members = db.cards.where((card) => card.is_archived && !!membershipIn(card, group.id))
    members.forEach(restore)
    settle(...members)
    for (const card of members) announce(call, 'card_restored', card)
  }
  tell(call, 'group_restored', group)
  record(call, board, { verb: 'RESTORE', message: '{actor} restored {object}', object: groupRef(group) }, [])
  return groupAnswer(group)
})

route('card_groups.delete', 'DELETE', (call) => {
  const { group, board } = groupIn(call, 'DELETE')
  // Told while the group is still stored. The journal entry below can follow the removal, since it
  // is built from the record in hand.
  tell(call, 'group_deleted', group)
  removeGroup(group)
  record(call, board, { verb: 'DELETE', message: '{actor} deleted {object}', object: groupRef(group) }, [])
})

route('card_groups.set_cards_state', 'POST', (call) => {
  const { group, project } = groupIn(call, 'EDIT')
  demand(call.user, project, 'card', 'EDIT')
  const { id } = readState(call.value('state'))
  const members = membersOf(group)
  // Every member is checked before any state is set, so a refusal for one card leaves the whole
  // group unchanged.
  for (const card of members) writable(call, card)
  // The states are set inside recordingFinished, which has to surround the change to note what it
  // finished.
  recordingFinished(call, members, () => members.forEach((card) => setState(card, id)))
  settle(...members)
  for (const card of members) announceChange(call, card, 'state')
  return groupAnswer(group)
})

route('card_groups.toggle_all_flow_indicators', 'POST', (call) => {
  const board = cardOf(call)
  demand(call.user, projectOf(board), 'card_group', 'EDIT')
  const type = call.number('type_id')
  // Only groups hanging directly on the named card are switched, archived ones included.
  for (const group of db.groups.where(
    ({ type_id, parent_id }) => type_id === type && parent_id === board.id,
  )) {
    group.show_flow_indicator = call.flag('show')
    tell(call, 'group_updated', group)
  }
})

route('card_groups.subscribe', 'POST', (call) => {
  const { group } = groupIn(call)
  const mine = { user_id: call.user.id, group_id: group.id }
  // An existing subscription is used again, so subscribing twice does not add a second record.
  const held = db.groupSubscriptions.first(
    ({ user_id, group_id }) => user_id === mine.user_id && group_id === group.id,
  )
  const subscription =
    held ?? db.groupSubscriptions.insert({ ...mine, send_emails: true, notify_card_changes: false })
  // Changed only when sent: subscribing again without it keeps the earlier choice, and a new
  // subscription starts with it off.
  if (call.has('notify_card_changes')) subscription.notify_card_changes = call.flag('notify_card_changes')
  const { group_id, send_emails, notify_card_changes } = subscription
  return { group_id, send_emails, notify_card_changes }
})

route('card_groups.unsubscribe', 'DELETE', (call) => {
  const { group } = groupIn(call)
  db.groupSubscriptions.deleteWhere(
    ({ user_id, group_id }) => user_id === call.user.id && group_id === group.id,
  )
})

route('card_action_types.list_card_action_types', 'GET', () => actionTypes)

route('card_groups.list_actions', 'GET', (call) => {
  const { group } = groupIn(call)
  return db.groupActions.where(({ group_id }) => group_id === group.id)
})

route('card_groups.add_action', 'POST', (call) => {
  const { group } = groupIn(call, 'EDIT')
  const action = call.text('action')
  // The options are checked against the group and the action before the automation is stored.
  demandWorkable(group, action, call.object('options'))
  const added = db.groupActions.insert({ group_id: group.id, action, options: call.object('options') })
  tell(call, 'group_updated', group)
  return added
})

/**
 * The action is found by its own id, but groupIn checked the right for one group only. An action
 * of another group is therefore answered as if it did not exist.
 */
const actionIn = (call: Call, group: StoredGroup) => {
  const action = db.groupActions.need(call.number('action_id'))
  if (action.group_id !== group.id) throw new Refusal(404, 'There is no such automation')
  return action
}

route('card_groups.update_action', 'PUT', (call) => {
  const { group } = groupIn(call, 'EDIT')
  const automation = actionIn(call, group)
  // The kind of action stays as stored; only the options are replaced, so they are checked against
  // that kind.
  demandWorkable(group, automation.action, call.object('options'))
  automation.options = call.object('options')
  tell(call, 'group_updated', group)
  return automation
})

route('card_groups.remove_action', 'DELETE', (call) => {
  const { group } = groupIn(call, 'EDIT')
  db.groupActions.delete(actionIn(call, group).id)
  tell(call, 'group_updated', group)
})
