/*
 * Answers the requests that read cards, singly, as pages of a list or as a tree, and those that
 * create, change, archive, pin or delete them. A handler first finds its card through cardOf(),
 * naming the right it needs where it writes, and then leaves the change itself to the rules
 * modules. After a change to a card come the counters, the journal entry and the message to other
 * clients, in that order for creating, archiving and deleting; simpler edits leave counters,
 * message and answer to changed(). Clients get cards as cardAnswer() makes them for the asking
 * user, not as they are stored.
 */
import type { Call } from '../call.ts'
import { db, type StoredCard } from '../db.ts'
import { projectIn } from '../projects/answers.ts'
import { push } from '../push.ts'
import { badRequest } from '../refusal.ts'
import { demand } from '../rights.ts'
import { openRoute, route } from '../routes.ts'
import { cardOf, groupsNamed, type Visit, writable } from './access.ts'
import { cardAnswer } from './answers.ts'
import { changed } from './changed.ts'
import { storeFile } from '../files/files.ts'
import { demandPicture } from '../files/isPicture.ts'
import { archive, changeModel, changeState, remove, rename, restore, settle } from './rules/changes.ts'
import { recount } from './rules/counters.ts'
import { type CardWishes, createCard } from './rules/create.ts'
import { saveFields } from './rules/definitions.ts'
import { announce, authorFor, cardRef, followersOf, groupRef, record } from './rules/journal.ts'
import { demandEntry, demandOpen, isInReach } from './rules/membership.ts'
import { compute, filterCards } from './rules/queries.ts'
import { followNames } from './rules/renames.ts'
import { stateChange, stateName } from './rules/stateChanges.ts'
import { aliasState, builtinStates, readState } from './rules/states.ts'
import {
  ancestorsOf,
  childrenOf,
  countedCards,
  descendantsOf,
  inOrder,
  isLive,
  projectOf,
  topCardOf,
} from './rules/tree.ts'

/**
 * Turns the list round before a page is cut from it, so the first page of a reversed list holds
 * the last cards: with 1, 2, 3 and two to a page, that is 3, 2. toReversed() copies, so the
 * caller's list keeps its order.
 */
const answers = (call: Visit, cards: StoredCard[]) => {
  const sorted = call.flag('reverse') ? cards.toReversed() : cards
  return call.page(sorted).map((card) => cardAnswer(card, call.user))
}

/**
 * An archived template does not count as archived here: it is missing from the archive lists, and
 * create_child does not refuse it as a board.
 */
const isArchived = (card: StoredCard) => card.is_archived && !card.is_template

openRoute('cards.get_card', 'GET', (call) => cardAnswer(cardOf(call), call.user))
openRoute('cards.list_children', 'GET', (call) => answers(call, childrenOf(cardOf(call)).filter(isLive)))
openRoute('cards.list_archived_children', 'GET', (call) =>
  answers(call, childrenOf(cardOf(call)).filter(isArchived)),
)
openRoute('cards.list_descendants', 'GET', (call) =>
  answers(call, descendantsOf(cardOf(call)).filter(isLive)),
)
openRoute('cards.list_archived_descendants', 'GET', (call) =>
  answers(call, descendantsOf(cardOf(call)).filter(isArchived)),
)

openRoute('projects.get_card_by_ref', 'GET', (call) => {
  const project = projectIn(call)
  const ref = call.number('ref')
  // A ref is looked up together with the project, since the same number may stand for another card
  // elsewhere. Without a match, need() receives undefined and deals with the missing card.
  const card = db.cards.first((candidate) => candidate.project_id === project.id && candidate.ref === ref)
  return cardAnswer(db.cards.need(card?.id), call.user)
})

/** Together, the pages are all cards that there are: the client forgets those that are missing. */
openRoute('projects.list_cards', 'GET', (call) => {
  const project = projectIn(call)
  const ids = call.has('card_ids') ? new Set(call.ids('card_ids')) : null
  const excluded = call.optionalNumber('exclude_children_of')
  // Cards asked for by id come even when they are archived, without with_archived; templates stay
  // out in either case. The null test on excluded matters: without it a request that excludes
  // nothing would lose the main board, because its parent_id is null too.
  const cards = db.cards.where(
    (card) =>
      card.project_id === project.id &&
      !card.is_template &&
      (!card.is_archived || call.flag('with_archived') || ids !== null) &&
      (!ids || ids.has(card.id)) &&
      (excluded === null || card.parent_id !== excluded),
  )
  const found = filterCards(cards, call.optionalText('filter'), call.user).sort(inOrder)
  // The bare ids come all at once, neither paged nor reversed; only whole cards go through
  // answers().
  return call.flag('only_ids') ? found.map(({ id }) => id) : answers(call, found)
})

openRoute('cards.matches', 'GET', (call) => {
  const card = cardOf(call)
  // An archived card matches nothing unless the client asks for archived ones, whatever the filter
  // says; this keeps the answer in line with list_cards.
  if (card.is_archived && !call.flag('with_archived')) return false
  return filterCards([card], call.optionalText('filter'), call.user).length > 0
})

openRoute('cards.query_card', 'GET', (call) => ({
  result: compute(call.text('q'), { card: cardOf(call) }, call.user),
}))
openRoute('projects.query_project', 'GET', (call) => {
  // Here the formula is computed over a list of cards, while query_card hands compute() one single
  // card.
  const cards = countedCards([projectIn(call)])
  return { result: compute(call.text('q'), { cards }, call.user) }
})

openRoute('cards.list_states', 'GET', (call) => {
  const card = cardOf(call)
  // The states on offer depend on the board that the card lies on, not on the card's own groups. A
  // main board has no parent, so it gets the built-in states alone.
  const board = db.cards.get(card.parent_id)
  const aliases = board
    ? db.groups.where((group) => isInReach(group, board)).flatMap((group) => aliasState(group) ?? [])
    : []
  return [...builtinStates, ...aliases]
})

interface HierarchyNode {
  id: number
  text: string
  type: 'card' | 'link'
  children?: HierarchyNode[]
}

/** Cards as a tree; the client shows what has no "children" as a leaf. */
openRoute('cards.get_hierarchy', 'GET', (call) => {
  const root = cardOf(call)
  const start = call.flag('from_current') ? root : topCardOf(projectOf(root))
  // Walks down from a card that is itself left out of the answer. Without with_leaves a child is
  // shown only if something live lies below it: for A > B > C, starting at A, B is listed because
  // of C, but C is not, so B arrives without children. Links are dropped before this test unless
  // with_links is set.
  const below = (card: StoredCard): HierarchyNode[] =>
    childrenOf(card)
      .filter((child) => isLive(child) && (call.flag('with_links') || !child.is_link))
      .filter((child) => call.flag('with_leaves') || childrenOf(child).some(isLive))
      .map((child): HierarchyNode => {
        const children = below(child)
        const node = { id: child.id, text: child.title, type: child.is_link ? 'link' : 'card' } as const
        // An empty list would still be a "children" property, so the key is left out altogether.
        return children.length ? { ...node, children } : node
      })
  return { children: below(start) }
})

/** The groups through which the card went, the oldest first. Deleted groups have left only their names. */
openRoute('cards.get_change_history', 'GET', (call) => {
  const card = cardOf(call)
  // The name comes from the stay itself and the ids from the group as it is now, so a deleted
  // group gives its name with two nulls.
  return db.stays.of(card).map(({ group: { id, value }, from, user }) => {
    const group = db.groups.get(id)
    return {
      group_id: group?.id ?? null,
      group_type_id: group?.type_id ?? null,
      group: value,
      created_at: from,
      user: authorFor(call.user, user, card.project_id),
    }
  })
})

route('cards.create_child', 'POST', (call) => {
  const board = cardOf(call, 'CREATE')
  // One archived board anywhere above is enough to refuse, even if the board itself is not
  // archived.
  if ([...ancestorsOf(board), board].some(isArchived)) throw badRequest('This board is archived')
  const groups = groupsNamed(call)
  // Entry to each group is checked before the first card is made, so a refusal here leaves no
  // cards behind.
  for (const group of groups) demandOpen(group, board, call.user)
  const wishes: CardWishes = {
    groups,
    model_id: call.optionalNumber('model_id'),
    values: call.has('attributes') ? call.object('attributes') : {},
  }
  // A link makes exactly one card and needs no title in the request. Otherwise there is one card
  // for each title, and all share the same groups, type and values.
  const created = call.has('link_to')
    ? [
        createCard(
          board,
          {
            ...wishes,
            linkTo: cardOf(call, undefined, 'link_to'),
            linkHasOwnFields: call.flag('link_has_own_attributes'),
          },
          call,
        ),
      ]
    : titlesIn(call).map((title) => createCard(board, { ...wishes, title }, call))
  // Settled in one go once all cards exist, and before they are announced or answered, so that
  // both show the finished state.
  settle(...created)
  // The journal names only the first group, even if the cards were put into several.
  for (const card of created) {
    record(call, card, {
      verb: 'CREATE',
      object: cardRef(card),
      ...(groups.length
        ? { message: '{actor} created {object} in {target}', target: groupRef(groups[0]) }
        : { message: '{actor} created {object}' }),
    })
    announce(call, 'card_created', card)
  }
  const answered = created.map((card) => cardAnswer(card, call.user))
  // Without force_array there is just one card, as titlesIn() then does not split the text, and it
  // is answered bare.
  return call.flag('force_array') ? answered : answered[0]
})

/** Many cards are typed as many lines. */
function titlesIn(call: Call): string[] {
  const text = call.text('title')
  // With force_array, "A", an empty line and " B " give the titles A and B. Without it the text
  // remains one title, and line breaks inside it stay.
  const titles = (call.flag('force_array') ? text.split(/[\r\n]+/) : [text])
    .map((title) => title.trim())
    .filter(Boolean)
  if (!titles.length) throw badRequest('A card needs a title')
  return titles
}

route('cards.update', 'PUT', (call) => update(call))
route('cards.update', 'POST', (call) => update(call))

/**
 * Changes only what the request names. Title and cover are written to the source that writable()
 * returns, while state, colour and default type belong to the card itself, so two cards with one
 * source can differ in these.
 */
function update(call: Call) {
  const card = cardOf(call, 'EDIT')
  const project = projectOf(card)
  const source = writable(call, card)
  // Files and state are checked before anything is written, so a refusal at this point leaves
  // title and cover as they were.
  call.files.forEach(demandPicture)
  const state = call.value('state') as string | number | undefined
  // The state may be the id of a group or the name of a state. A group that has a card_state is
  // checked for entry; anything else must be readable as a state. The result of readState() is
  // dropped, as only its refusal matters here.
  const group = db.groups.get(state)
  if (group?.card_state) demandEntry(card, group, call.user, { alone: true })
  else if (state !== undefined) readState(state)

  if (call.has('title')) {
    rename(source, call.text('title'))
    record(call, card, { verb: 'UPDATE', message: '{actor} updated {object}', object: cardRef(card) })
    if (source.parent_id === null) push.toRoom(project, 'project_updated', undefined, call.sid)
  }
  if (state !== undefined) {
    // The old name must be read before changeState(), or the journal would give the new state as
    // the origin.
    const origin = stateName(card)
    changeState(card, state, call)
    record(call, card, stateChange(card, origin))
  }
  const [cover] = call.files
  // An uploaded picture wins over an image_cover_url sent with it. Only the first file becomes the
  // cover, though each one was checked.
  if (cover) source.image_cover_url = storeFile(cover, project).url
  else if (call.has('image_cover_url')) source.image_cover_url = call.optionalText('image_cover_url')
  // has() separates a value that was not sent, which changes nothing, from an empty one, which is
  // stored.
  if (call.has('bgcolor')) card.board_bgcolor = call.optionalText('bgcolor')
  if (call.has('default_child_card_model_id')) {
    card.default_child_card_model_id = call.optionalNumber('default_child_card_model_id')
    // The project holds a copy of its main board's default type, and both have to change together.
    if (card.parent_id === null) project.default_child_card_model_id = card.default_child_card_model_id
  }
  return changed(call, card, 'card')
}

// Archiving and restoring differ only in these values. Both ask for the ARCHIVE right, and for a
// main board both also tell the project's room that its status has changed.
for (const [method, change, event, verb, message] of [
  ['POST', archive, 'card_archived', 'ARCHIVE', '{actor} archived {object}'],
  ['DELETE', restore, 'card_restored', 'RESTORE', '{actor} restored {object}'],
] as const) {
  route(method === 'POST' ? 'cards.archive' : 'cards.restore', method, (call) => {
    const card = cardOf(call, 'ARCHIVE')
    change(card)
    settle(card)
    record(call, card, { verb, message, object: cardRef(card) })
    announce(call, event, card)
    if (card.parent_id === null) push.toRoom(projectOf(card), 'project_status_changed', undefined, call.sid)
    return cardAnswer(card, call.user)
  })
}

route('cards.delete', 'DELETE', (call) => {
  const card = cardOf(call, 'DELETE')
  // The followers are collected while the card still exists and are handed to record(), which runs
  // after the removal.
  const followers = followersOf(card)
  const gone = remove(card)
  recount()
  record(
    call,
    card,
    { verb: 'DELETE', message: '{actor} deleted {object}', object: cardRef(card) },
    followers,
  )
  // remove() gives back each card that went, and each is announced by itself so that clients can
  // drop it.
  for (const each of gone) announce(call, 'card_deleted', each)
})

/** The cards below stay, as a plain list of sub-cards. */
route('cards.remove_board', 'DELETE', (call) => {
  const card = cardOf(call, 'EDIT')
  // This right is needed on top of the right to edit the card.
  demand(call.user, projectOf(card), 'project', 'MANAGE_SUB_BOARDS')
  if (card.parent_id === null) throw badRequest('The main board of a workspace cannot be removed')
  card.board_created = false
  return changed(call, card, 'board')
})

route('cards.pin', 'POST', (call) => {
  const card = cardOf(call)
  // An earlier pin is removed first, so pinning twice still leaves one pin for this user and card.
  unpin(call, card)
  db.pins.insert({ user_id: call.user.id, card_id: card.id })
  return cardAnswer(card, call.user)
})
route('cards.unpin', 'DELETE', (call) => {
  const card = cardOf(call)
  unpin(call, card)
  return cardAnswer(card, call.user)
})

/**
 * The two handlers above use this constant before it is set, which works because they run on
 * requests, after the module has loaded. Where nothing is pinned, nothing happens.
 */
const unpin = ({ user }: Call, card: StoredCard) =>
  db.pins.deleteWhere(({ user_id, card_id }) => user_id === user.id && card_id === card.id)

openRoute('cards.get_self_attributes', 'GET', (call) => cardOf(call).self_attributes ?? [])
route('cards.update_self_attributes', 'PUT', (call) => {
  const card = cardOf(call, 'EDIT')
  const project = projectOf(card)
  demand(call.user, project, 'project', 'MANAGE_ATTRIBUTES')
  const home = { owner: project.owner, projects: [project], user: call.user }
  // The fields start from an empty list on a card that had none. followNames() runs the save and
  // hands back its result.
  card.self_attributes = followNames(() =>
    saveFields(card.self_attributes ?? [], call.list('attributes'), home),
  )
  // Called for the counters and the messages; its answer, the whole card, is dropped because the
  // client expects the fields.
  changed(call, card, 'attributes')
  return card.self_attributes
})

route('cards.switch_model', 'POST', (call) => {
  const card = cardOf(call, 'SWITCH_MODEL')
  const source = writable(call, card)
  // An explicit null takes the type away, whereas a number must belong to an existing type.
  const model = call.value('model_id') === null ? null : db.models.need(call.number('model_id'))
  // The source's project counts, as it is the source whose type is changed, not the card the
  // request named.
  if (model && !model.used_by.includes(source.project_id))
    throw badRequest(`“${model.name}” is not used in this workspace`)
  changeModel(source, model?.id ?? null)
  record(call, card, {
    verb: 'UPDATE',
    message: '{actor} changed the type of {object} to {target}',
    object: cardRef(card),
    target: { type: 'CardModel', id: model?.id, value: model?.name ?? 'No type' },
  })
  return changed(call, card, 'model')
})
