/*
 * Runs one operation on many cards of a workspace in a single request. The route picks the cards,
 * lets the operation check them all, and only then calls the function that the operation gave
 * back. Afterwards it settles the cards, writes the journal, recounts, and sends the end of the
 * batch to the workspace's room shortly after. A new operation has to keep this split: whatever
 * may refuse belongs before the returned function, whatever changes cards inside it.
 */
import type { Attribute, CardGroupMembership } from '../../src/services/records.ts'
import type { Call } from '../call.ts'
import { Params } from '../call.ts'
import { db, type StoredCard, type StoredGroup, type StoredProject } from '../db.ts'
import { projectIn } from '../projects/answers.ts'
import { push } from '../push.ts'
import { badRequest } from '../refusal.ts'
import { demand } from '../rights.ts'
import { route } from '../routes.ts'
import { groupsNamed, writable } from './access.ts'
import { announceChange } from './changed.ts'
import { archive, changeState, demandOutside, moveToBoard, remove, restore, settle } from './rules/changes.ts'
import { copyCard } from './rules/copies.ts'
import { recount } from './rules/counters.ts'
import { fieldsOf, findField, keepValue, keptValue, projectFields } from './rules/fields.ts'
import { addValue, readValue, removeValue, type Writing } from './rules/fieldValues.ts'
import { announce, cardRef, followersOf, groupRef, record, recordMove } from './rules/journal.ts'
import { awayFrom, demandEntry, demandLeaving, enter, leaveWhere } from './rules/membership.ts'
import { membershipIn } from './rules/order.ts'
import { filterCards } from './rules/queries.ts'
import { recordingFinished } from './rules/stateChanges.ts'
import { readState } from './rules/states.ts'
import { descendantsOf, inOrder, isLive, projectOf, sourceOf } from './rules/tree.ts'

/** The cards that meet every condition given. An empty list of ids means none, never all. */
function chosenCards(call: Call, project: StoredProject): StoredCard[] {
  const ids = call.has('card_ids') && call.value('card_ids') !== null ? new Set(call.ids('card_ids')) : null
  const parent = call.optionalNumber('parent_id')
  // Unlike `card_ids`, an empty list sets no condition here. Several groups are alternatives: a
  // card in one of them is enough.
  const groups = call.ids('group_id')
  const groupParent = call.optionalNumber('group_parent_id')
  const cards = db.cards.where(
    (card) =>
      card.project_id === project.id &&
      card.parent_id !== null &&
      !card.is_template &&
      (!card.is_archived || call.flag('with_archived')) &&
      (!ids || ids.has(card.id)) &&
      (parent === null || card.parent_id === parent) &&
      (!groups.length || groups.some((id) => membershipIn(card, id))) &&
      (groupParent === null || card.groups.some(({ id }) => db.groups.get(id)?.parent_id === groupParent)),
  )
  // The sorting matters beyond looks, since operations take the cards in this order, and so does
  // the list of ids sent at the end.
  return filterCards(cards, call.optionalText('filter'), call.user).sort(inOrder)
}

/**
 * Checks an operation for all cards before it touches the first, and gives what is then to be done: a refused batch
 * changes nothing.
 */
type Operation = (call: Call, params: Params, cards: StoredCard[], project: StoredProject) => () => void

/**
 * Only prepares the loop. Nothing is changed until the function that it returns is called.
 */
const forEach = (cards: StoredCard[], change: (card: StoredCard) => void) => () => cards.forEach(change)

/** Cards whose type lacks the field are left out. Mirrors hand the value on to the card that they show. */
const changeField =
  (change: (sent: unknown, writing: Writing) => unknown): Operation =>
  (call, params, cards, project) => {
    const named = findField(projectFields(project), params.text('attr_id'))
    if (!named) throw badRequest('There is no such field in this workspace')
    demand(call.user, project, 'attribute', 'EDIT', named.id)
    // The new values are worked out here, during the check. If "much" is sent for a number field,
    // reading it throws before the first card has been written.
    const values = cards.flatMap((shown): [StoredCard, Attribute, unknown][] => {
      const card = sourceOf(shown)
      const field = fieldsOf(card).find(({ id }) => id === named.id)
      if (!field) return []
      // A mirror may show a card of another workspace, where the right to edit the field has to be
      // held as well.
      if (card !== shown) demand(call.user, projectOf(card), 'attribute', 'EDIT', field.id)
      const held = keptValue(card, field)
      return [[card, field, change(params.value('value'), { card, field, user: call.user, held })]]
    })
    return () => {
      for (const [card, field, value] of values) {
        keepValue(card, field, value)
        // The end of the batch names the chosen cards only. A card changed through its mirror is
        // not among them unless it was chosen itself, so it is announced here.
        if (!cards.includes(card)) announceChange({ user: call.user }, card, 'attributes', field.id)
      }
    }
  }

/**
 * Serves both `relocate` and `add_to_group`. The check and the entry get the same `alone`, so that
 * what was allowed is also what happens. Without a `parent_id` the cards stay on their boards and
 * merely enter the groups.
 */
const join =
  (alone: boolean): Operation =>
  (call, params, cards, project) => {
    const groups: StoredGroup[] = groupsNamed(params)
    const boardId = params.optionalNumber('parent_id')
    const board = boardId === null ? undefined : db.cards.need(boardId)
    if (board) {
      demand(call.user, project, 'card', 'EDIT')
      demand(call.user, projectOf(board), 'card', 'CREATE')
      demandOutside(board, ...cards)
      for (const card of cards) demandLeaving(card, awayFrom(board), call.user)
    }
    for (const card of cards)
      for (const group of groups) demandEntry(card, group, call.user, { board, alone })
    return () => {
      // Cards that are on the board already do not count as moved: they get no journal entry for
      // the board and are not announced as arrivals.
      const moving = board ? cards.filter(({ parent_id }) => parent_id !== board.id) : []
      // Has to be gathered before the loop, because afterwards `parent_id` names the new board.
      // The set holds each old board once, however many cards left it.
      const left = new Set(moving.map(({ parent_id }) => db.cards.need(parent_id)))
      for (const card of moving) {
        moveToBoard(card, board!)
        recordMove(call, card, cardRef(board!))
      }
      for (const card of cards)
        for (const group of groups) {
          // Asked before the card enters, since afterwards it is a member in any case.
          const isNew = !membershipIn(card, group.id)
          enter(card, group, { alone, author: call })
          // A card that changed its board has its move written down already. One that goes to
          // another board and into a column there thus gets one entry, for the board.
          if (isNew && !moving.includes(card)) recordMove(call, card, groupRef(group))
        }
      if (moving.length) announceArrival(call, moving, { from: project, left })
    }
  }

/** The end of the batch names the chosen cards, in their old workspace. Those around them have changed as well. */
function announceArrival(
  { user }: Call,
  cards: StoredCard[],
  { from, left }: { from: StoredProject; left: Set<StoredCard> },
): void {
  // All the cards have just gone to the same board, so the first one tells which. The caller makes
  // sure that there is at least one.
  const board = db.cards.need(cards[0].parent_id)
  const below = descendantsOf(...cards).filter(({ is_template }) => !is_template)
  // Within one workspace the end of the batch covers the chosen cards, which leaves those below
  // them to announce. People in another workspace have heard of none of them, so there each live
  // card is announced as new.
  if (projectOf(board) === from) for (const card of below) announce({ user }, 'card_root_changed', card)
  else for (const card of [...cards, ...below].filter(isLive)) announce({ user }, 'card_created', card)
  for (const parent of [...left, board]) announce({ user }, 'card_updated', parent, 'children')
}

const follow =
  (wanted: boolean): Operation =>
  ({ user }, _params, cards) =>
    forEach(cards, ({ id }) => {
      // Deleting first keeps a person to one subscription per card, even when they subscribe
      // twice. It also turns e-mails on again for somebody who had them off.
      db.cardSubscriptions.deleteWhere(({ user_id, card_id }) => user_id === user.id && card_id === id)
      if (wanted) db.cardSubscriptions.insert({ user_id: user.id, card_id: id, send_emails: true })
    })

/**
 * The keys are the names that clients send as `operation`, so an entry added here can be called at
 * once.
 */
const operations: Record<string, Operation> = {
  set_attribute: changeField(readValue),
  append_attribute: changeField(addValue),
  pop_attribute: changeField(removeValue),
  clear_attribute: changeField(() => null),
  relocate: join(true),
  add_to_group: join(false),
  remove_from_group_type(call, params, cards, project) {
    demand(call.user, project, 'card_group', 'MOVE_CARDS')
    // The same test picks the memberships to check and those to end, so no card loses a group that
    // the check passed over.
    const isOfType = ({ type_id }: CardGroupMembership) => type_id === params.number('type_id')
    for (const card of cards) demandLeaving(card, isOfType, call.user)
    return forEach(cards, (card) => leaveWhere(card, isOfType))
  },
  set_state(call, params, cards, project) {
    demand(call.user, project, 'card', 'EDIT')
    const { id } = readState(params.value('state'))
    // Called for its refusal alone: whoever may not edit the card behind a mirror stops the whole
    // batch here.
    for (const card of cards) writable(call, card)
    return forEach(cards, (card) => changeState(card, id, call))
  },
  copy(call, _params, cards, project) {
    demand(call.user, project, 'card', 'CREATE')
    const chosen = new Set<StoredCard | undefined>(cards)
    /** Copied together with a card above. */
    const comesAlong = (card: StoredCard): boolean => {
      // Climbs from parent to parent until one of them is chosen. The climb ends without success
      // at a card that has no parent or is not live.
      const parent = db.cards.get(card.parent_id)
      return !!parent && isLive(card) && (chosen.has(parent) || comesAlong(parent))
    }
    // Copying a card brings along what is below it. With a box and its lid both chosen, only the
    // box is copied here, and the lid comes with it once instead of twice. With the lid alone
    // chosen, the lid is copied.
    const alone = cards.filter((card) => !comesAlong(card))
    return forEach(alone, (card) => copyCard(card, db.cards.need(card.parent_id), null, call))
  },
  archive(call, _params, cards, project) {
    demand(call.user, project, 'card', 'ARCHIVE')
    return forEach(cards, archive)
  },
  restore(call, _params, cards, project) {
    demand(call.user, project, 'card', 'ARCHIVE')
    return forEach(cards, restore)
  },
  delete(call, _params, cards, project) {
    demand(call.user, project, 'card', 'DELETE')
    return () => remove(...cards)
  },
  subscribe: follow(true),
  unsubscribe: follow(false),
}

/**
 * Operations without an entry are written down as a plain UPDATE.
 */
const verbs: Record<string, [verb: string, message: string]> = {
  archive: ['ARCHIVE', '{actor} archived {object}'],
  restore: ['RESTORE', '{actor} restored {object}'],
  delete: ['DELETE', '{actor} deleted {object}'],
}

route('projects.batch_card_actions', 'POST', (call) => {
  const project = projectIn(call)
  const name = call.text('operation')
  // Looks at own keys only, because a name such as "constructor" would otherwise find something
  // that every object inherits.
  const operation = Object.hasOwn(operations, name) && operations[name]
  if (!operation) throw badRequest('There is no such operation')
  // Restoring skips cards that are not archived. As archived cards are chosen only when
  // `with_archived` is set, a restore without that flag finds no cards and answers with 0.
  const cards = chosenCards(call, project).filter(({ is_archived }) => is_archived || name !== 'restore')
  const params = new Params(call.has('params') ? call.object('params') : {})
  // Deleted cards have no followers any more.
  const followers = new Map(cards.map((card) => [card, followersOf(card)]))
  // The operation is called while the arguments are put together, so all its checks are over
  // before `recordingFinished` starts. What it receives is the function that makes the changes.
  recordingFinished(call, cards, operation(call, params, cards, project))

  // Fits `subscribe` and `unsubscribe` alike. They change who follows a card and not the card, so
  // nothing is settled or written down.
  if (!name.endsWith('subscribe')) {
    // After a delete the chosen cards are no longer in the store, and only those still there can
    // be settled.
    settle(...cards.filter(({ id }) => db.cards.get(id)))
    const [verb, message] = verbs[name] ?? ['UPDATE', '{actor} updated {object}']
    // Moves have written down where each card went.
    const isMove = operation === operations.relocate || operation === operations.add_to_group
    for (const card of isMove ? [] : cards)
      record(call, card, { verb, message, object: cardRef(card) }, followers.get(card))
  }
  recount()
  const done = ['cards', name, cards.map(({ id }) => id), call.user.id]
  // The writer waits for this as well, after the answer.
  setTimeout(() => push.toRoom(project, 'project_batch_done', done), 50).unref()
  return { nb_cards: cards.length }
})
