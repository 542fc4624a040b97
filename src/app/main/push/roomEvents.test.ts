/*
 * Checks the room's event handlers against a test server that really carries out the requests. For
 * most events, somebody else's request changes the data, the event it causes is passed to the
 * handler, and the stores must then look as they do after a fresh load. A second table covers
 * events whose single effect is easier to name, some of them with data written by hand. The
 * remaining tests deal with missing data and with answers that arrive late. The tests share the
 * variables for the workspace, card and columns, which are set again before each test, so they
 * can't run side by side.
 */
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { signIn } from '@/app/project/fixtures'
import { replaceService, services } from '@/app/registry'
import type { Card, CardGroup, Id, Project, ProjectMember } from '@/services/records'
import type { AnyStore } from '@/store'
import { as, join } from '../../../../server/testServer'
import { StorePushUpdater } from './storePushUpdater'

// It would mend what the events get wrong.
vi.mock('./SecondLook')

const { activityStore, cardGroupStore, cardGroupTypeStore, cardModelStore, cardStateStore } = services
const { cardStore, projectMemberStore, projectStore, projectTaskStore } = services
const { tarselServiceFactory, viewStore } = services
/**
 * One mock serves the whole file, and the row for "project_status_changed" expects exactly one
 * call, so another test that reloads would disturb it.
 */
const router = { reload: vi.fn() }
/**
 * Filled by listen and read by hear. Each new listen overwrites the handlers of the test before,
 * so none of them works on an old workspace.
 */
const handlers = new Map<string, (data: unknown) => void>()

let call: Awaited<ReturnType<typeof as>>
let project: Project
/** The first card of the first column, and the column after it. */
let card: Card, column: CardGroup, next: CardGroup

/** Somebody else asks the server. In the path, ":p", ":c" and ":g" stand for the workspace, the card and its column. */
async function ask<Data = { id: number }>(line: string, body?: object): Promise<Data> {
  const [method, path] = line.split(' ')
  // The order matters: ":g" turns into a path that itself begins with ":b", so ":b" has to be
  // replaced last. With the top card 10 and the column 5, ":g/archive" becomes
  // "/cards/10/groups/5/archive". Each mark is replaced only where it first occurs.
  const address = path
    .replace(':p', `/projects/${project.id}`)
    .replace(':c', `/cards/${card.id}`)
    .replace(':g', `:b/groups/${column.id}`)
    .replace(':b', `/cards/${project.top_level_card_id}`)
  const { status, data } = await call(address, { method, body: body ?? (method === 'GET' ? undefined : {}) })
  // The second argument puts the request and the answer into the failure message, so that a
  // refused request isn't taken for a handler that did nothing.
  expect(status, `${line}: ${JSON.stringify(data)}`).toBeLessThan(300)
  return data as Data
}

/** Loads all anew. */
async function open(): Promise<void> {
  await signIn('ada')
  ;({ project } = await projectStore.loader().loadBoard('spring-launch'))
  const cards = await cardStore.loader().loadAllCardsOf(project)
  await projectTaskStore.loader().loadAllForProject(project)
  // Chosen only once and then kept, so that a later open, after the card was moved or archived,
  // doesn't settle on another one. It lies directly on the top board, is neither a link nor a
  // parent, and stands at position 0 of its first group.
  card ??= cards.find(
    ({ parent_id, is_link, nb_children, groups }) =>
      parent_id === project.top_level_card_id && !is_link && !nb_children && groups[0]?.position === 0,
  )!
  // After an event that archives or deletes the card it may not be among those loaded, and then
  // there is no stream to fetch.
  if (cardStore.exists(card.id)) await activityStore.loader().loadAllForCard(card)
}

/**
 * Sorted as text, because the order in which records entered the store says nothing about their
 * content. That puts "[10" before "[9", which does no harm as both sides of a comparison are
 * sorted alike.
 */
const lines = <R>(store: AnyStore, brief: (record: R) => unknown[]) =>
  Array.from(store.query() as Iterable<R>, (record) => JSON.stringify(brief(record))).sort()
const byName = ({ id, name }: { id: Id; name: string }) => [id, name]

/** What an event may change. */
const pictures = {
  // Each picture is a function that reads the stores when it is called, so the same one serves
  // before the event, after it and after the new load.
  workspace: () => projectStore.get(project.id).title,
  // Groups are included because card events change their counters and group events change the
  // places of cards. The groups of a card are sorted too, so their order within the card doesn't
  // count.
  cards: () => [
    ...lines<Card>(cardStore.scopedByProject(project, false), (card) => [
      [card.id, card.title, card.parent_id, card.position, card.state, card.nb_children],
      card.groups.map(({ id, position }) => `${id}:${position}`).sort(),
    ]),
    ...lines<CardGroup>(cardGroupStore.scoped({ is_archived: false }), (group) => [
      [group.id, group.title, group.parent_id, group.position, group.nb_cards, group.nb_finished_cards],
    ]),
  ],
  comments: () =>
    lines<Record<string, unknown>>(activityStore.scoped({ stream_type: 'comment' }), (comment) => [
      [comment.id, comment.message, comment.is_pinned],
    ]),
  groupTypes: () => lines(cardGroupTypeStore.scopedByEnabled(project, true), byName),
  models: () => lines(cardModelStore.scopedByEnabled(project), byName),
  fields: () => projectStore.get(project.id).attributes.map(({ id, position }) => [id, position]),
  views: () => lines(viewStore.scopedByProject(project), byName),
  tasks: () => lines<Record<string, unknown>>(projectTaskStore, (task) => [task.id, task.recurring_time]),
  members: () => lines<ProjectMember>(projectMemberStore.scopedByProject(project), ({ user }) => [user?.id]),
}

const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time))

/** Until all that an event has started is done. */
async function settled(): Promise<void> {
  // Waits at least once, and longer than the 100 ms for which refreshFilter holds back, so that
  // its timer has fired. An answer can lead to further reads, so it goes on until a pause ends
  // with none under way.
  do await pause(120)
  while (tarselServiceFactory.traffic.reads)
}

function listen(): void {
  // Stands in for a room: it keeps the handler under the event's name and returns a function for
  // unsubscribing that does nothing.
  const on = (event: string, handle: unknown) => (handlers.set(event, handle as never), () => {})
  const screen = {
    project,
    isOpen: () => true,
    // Updates run at once, since no page is being drawn here.
    nextUpdate: (update: () => void) => update(),
    whenEnded: () => {},
  }
  new StorePushUpdater().listen({ on }, screen)
}
/**
 * Throws for an event that nobody listens to, so a misspelled name can't pass as an event without
 * effect.
 */
const hear = (event: string, data?: unknown) => handlers.get(event)!(data)

beforeEach(async () => {
  // The services are replaced before listen is called, because projectEvents takes the user and
  // the router out of the registry at that moment. The id 1 is also the user to whom the import
  // errors in the second table are addressed.
  replaceService('currentUser', { id: 1 })
  replaceService('router', router)
  replaceService('swalService', { hideProcessingMessage: () => {} })
  const ignore = () => {}
  replaceService('boardContext', {
    refreshFilter: ignore,
    refreshFilterAfterCardChange: ignore,
    clearPreviousProject: ignore,
    preventSavingPreviousProject: ignore,
  })
  call = await as('ada')
  await open()
  // The variable still holds the record that an earlier test may have loaded. The one in the store
  // now is the one that the handlers change.
  card = cardStore.get(card.id)
  column = cardGroupStore.get(card.groups[0].id)
  const { type_id, parent_id } = column
  // Some rows move the card or the column here, so it must be another open column of the same type
  // on the same board.
  next = cardGroupStore
    .query({ type_id, parent_id, is_archived: false })
    .filter((g) => g !== column)
    .first()!
  // Comes last, since it hands over the project that open has just set.
  listen()
})
// Lets late reads finish, so that they don't write into the stores of the next test.
afterEach(settled)

/**
 * A card beside the test card that has a board of its own, as a target for moves to another
 * parent.
 */
const subBoard = () => cardStore.query({ parent_id: card.parent_id, board_created: true }).first()!.id
const comment = () => ask('POST :c/comments', { message: 'Hello' })
const pinnedComment = async () => ask(`POST :c/comments/${(await comment()).id}/pin`)
const view = () => ask('POST /views', { project_id: project.id, name: 'New', mode: 'kanban' })
const ownType = () => ask('POST :p/group-types', { name: 'Sizes', scope: 'card' })
const ownModel = () => ask('POST /models', { name: 'Lamp', project_id: project.id })
const teamType = () => ask('POST /group-types', { name: 'Sizes', org_id: project.owner.id, scope: 'project' })
const teamModel = () => ask('POST /models', { name: 'Lamp', org_id: project.owner.id })
const enableType = (id: number) => ask('PUT :p/group-types', { type_id: id })
const enableModel = (id: number) => ask('PUT :p/models', { model_id: id })
/**
 * Returns a preparation and doesn't run it: the row needs something that is already enabled in the
 * workspace before it can be disabled. The result is what was made, because its id goes into the
 * request under test.
 */
const enabled = (make: typeof teamType, enable: typeof enableType) => async () => {
  const made = await make()
  await enable(made.id)
  return made
}
/** Dieter. */
const addMember = () => ask('POST :p/members', { user_id: 4 })
const task = () => projectTaskStore.query().first()!
const batch = (operation: string, params = {}) =>
  ask('POST :p/batch', { operation, params, card_ids: [card.id] })

/**
 * The second entry names the picture that has to change. What prepare makes passes its id to act;
 * a row without it gets 0 and has no use for the number.
 */
type Row = [
  event: string,
  changes: keyof typeof pictures,
  act: (prepared: number) => Promise<unknown>,
  prepare?: () => Promise<{ id: number }>,
]

// prettier-ignore
const followed: Row[] = [
  ['project_updated', 'workspace', () => ask('PUT :p', { title: 'Renamed' })],
  ['project_updated', 'members', addMember],
  ['project_updated', 'members', (id) => ask(`DELETE :p/members/${id}`), addMember],
  ['project_batch_done', 'cards', () => batch('archive')],
  ['project_batch_done', 'cards', () => batch('delete')],
  ['project_batch_done', 'cards', () => batch('copy')],
  ['project_batch_done', 'cards', () => batch('relocate', { group_id: [next.id] })],
  ['card_created', 'cards', () => ask('POST :b/children', { title: 'New', group_id: [column.id] })],
  ['card_updated', 'cards', () => ask('PUT :c', { title: 'Renamed', state: 'completed' })],
  ['card_relocated', 'cards', () => ask('POST :c/relocate', { group_id: [next.id], position: 1 })],
  ['card_relocated', 'cards', () => ask('POST :c/relocate', { position: 20 })],
  ['card_added_to_group', 'cards', (id) => ask('POST :c/add-to-group', { group_id: [id], position: 0 }), async () => ask('POST :b/groups', { type_id: (await ownType()).id, title: 'Big' })],
  ['card_archived', 'cards', () => ask('POST :c/archive')],
  ['card_restored', 'cards', () => ask('DELETE :c/archive'), () => ask('POST :c/archive')],
  ['card_deleted', 'cards', () => ask('DELETE :c')],
  ['card_root_changed', 'cards', () => ask('POST :c/relocate', { parent_id: subBoard() })],
  ['card_comment_posted', 'comments', comment],
  ['card_comment_edited', 'comments', (id) => ask(`PUT :c/comments/${id}`, { message: 'Bye' }), comment],
  ['card_comment_pinned', 'comments', (id) => ask(`POST :c/comments/${id}/pin`), comment],
  ['card_comment_unpinned', 'comments', () => ask('DELETE :c/comments/pinned'), pinnedComment],
  ['card_comment_deleted', 'comments', (id) => ask(`DELETE :c/comments/${id}`), comment],
  ['group_created', 'cards', () => ask('POST :b/groups', { type_id: column.type_id, title: 'New' })],
  ['group_updated', 'cards', () => ask('PUT :g', { title: 'Renamed' })],
  ['group_moved', 'cards', () => ask('POST :g/relocate', { position: next.position })],
  ['group_relocated', 'cards', (id) => ask(`POST :b/groups/${id}/relocate`, { parent_id: subBoard() }), async () => ask('POST :b/groups', { type_id: (await ownType()).id, title: 'Big' })],
  ['group_archived', 'cards', () => ask('POST :g/archive')],
  ['group_archived', 'cards', () => ask('POST :g/archive', { archive_children: true })],
  ['group_restored', 'cards', () => ask('DELETE :g/archive'), () => ask('POST :g/archive')],
  ['group_deleted', 'cards', () => ask('DELETE :g')],
  ['group_type_created', 'groupTypes', ownType],
  ['group_type_updated', 'groupTypes', (id) => ask(`PUT /group-types/${id}`, { name: 'Renamed' }), ownType],
  ['group_type_deleted', 'groupTypes', (id) => ask(`DELETE :p/group-types/${id}`), ownType],
  ['group_type_enabled', 'groupTypes', enableType, teamType],
  ['group_type_disabled', 'groupTypes', (id) => ask(`DELETE :p/group-types/${id}`), enabled(teamType, enableType)],
  ['model_created', 'models', ownModel],
  ['model_updated', 'models', (id) => ask(`PUT /models/${id}`, { name: 'Renamed' }), ownModel],
  ['model_deleted', 'models', (id) => ask(`DELETE :p/models/${id}`), ownModel],
  ['model_enabled', 'models', enableModel, teamModel],
  ['model_disabled', 'models', (id) => ask(`DELETE :p/models/${id}`), enabled(teamModel, enableModel)],
  ['model_attribute_moved', 'fields', () => ask(`POST :p/attributes/${project.attributes[0].id}/move`, { position: 3 })],
  ['view_created', 'views', view],
  ['view_updated', 'views', (id) => ask(`PUT /views/${id}`, { name: 'Renamed' }), view],
  ['view_deleted', 'views', (id) => ask(`DELETE /views/${id}`), view],
  ['recurring_card_added', 'tasks', () => ask('POST :p/recurring_cards', { card_id: card.id, recurrence: task().recurrence, recurring_time: '09:00:00' })],
  ['recurring_card_updated', 'tasks', () => ask(`PUT :p/recurring_cards/${task().id}`, { recurrence: task().recurrence, recurring_time: '09:00:00' })],
  ['recurring_card_deleted', 'tasks', () => ask(`DELETE :p/recurring_cards/${task().id}`)],
]

it.for(followed)(
  '"%s" alone leaves the %s as a new load finds them (%#)',
  async ([event, what, act, prepare]) => {
    const prepared = await prepare?.()
    if (prepared) {
      // The preparation went past the stores, so they are loaded again for the first picture to
      // contain it. The card and the column are then fetched singly, since a row that restores
      // them has just archived them and the board's load may leave them out.
      await open()
      await cardStore.loader().get(card.id)
      await cardGroupStore.loader().get(project.top_level_card, column.id)
    }
    const picture = pictures[what]
    const before = picture()
    const room = await join('ada', project.id)
    // Begins to wait before the request is made, as the event could otherwise pass before anybody
    // listens for it.
    const data = room.next(event)
    await act(prepared?.id ?? 0)
    hear(event, await data)
    await settled()

    const after = picture()
    // Without a visible change the comparison below would prove nothing, because a handler that
    // did nothing would pass it as well.
    expect(after).not.toEqual(before)
    // The picture after the event is already taken as plain values, so the new load can't alter
    // it. The last line then compares it with what the server gives now.
    await open()
    expect(after).toEqual(picture())
  },
)

/**
 * Looked up at each call, because an update may put another record in its place.
 */
const field = () => cardModelStore.getAttribute(project.attributes[0].id)!
const holding = (part: object): unknown => expect.objectContaining(part)
const renameCard = () => ask('PUT :c', { title: 'Renamed' })

// prettier-ignore
const told: [event: string, data: () => unknown, effect: () => unknown, expected: unknown][] = [
  ['group_states_updated', () => ask('PUT :g', { title: 'Waits', card_state: 'waiting' }).then(() => [card.id]), () => cardStateStore.tryGet(column.id)?.label, 'Waits'],
  ['project_guide_updated', () => ask('POST :p/guide', { content: 'Read me' }).then(() => null), () => project.guide, 'Read me'],
  ['project_status_changed', () => null, () => router.reload.mock.calls.length, 1],
  ['project_import_errors', () => [1, ['Line 2']], () => project.import_errors, ['Line 2']],
  ['project_formula_recomputed', () => renameCard().then(() => [card.id]), () => card.title, 'Renamed'],
  ['project_formula_recomputed', () => renameCard().then(() => null), () => card.title, 'Renamed'],
  ['project_formula_compute_start', () => [field().id, 'date'], () => field().options, holding({ computing: true, type_hint: 'date' })],
  ['project_formula_compute_end', () => [field().id], () => field().options, holding({ computing: false })],
  ['project_formula_compute_error', () => [field().id, 'No'], () => field().options, holding({ parse_error: 'No' })],
]

it.for(told)('"%s" has its effect (%#)', async ([event, data, effect, expected]) => {
  // Shows that the effect isn't there beforehand. It is read before data is called, as that
  // function may already change the server.
  expect(effect()).not.toEqual(expected)
  hear(event, await data())
  await settled()
  expect(effect()).toEqual(expected)
})

// The handler gets the same event in both rounds, so the event alone can't tell a move from a
// deletion. Only the state on the server differs, and the link has to follow that.
it('a link stays whole when its card moves to another workspace, and breaks when that is deleted', async () => {
  const { id } = await ask('POST :b/children', { link_to: card.id, link_has_own_attributes: false })
  const { top_level_card_id } = await ask<Project>('GET /projects/support-desk')
  await open()
  for (const [line, body, isBroken] of [
    ['POST :c/relocate', { parent_id: top_level_card_id }, false],
    ['DELETE :c', {}, true],
  ] as const) {
    await ask(line, body)
    hear('card_deleted', [card.id])
    await settled()
    expect(cardStore.get(id).broken_link, line).toBe(isBroken)
    // Fetches the card again, so that the second round can start with it in the store. After the
    // deletion this load may fail, which is ignored because no round follows.
    await cardStore
      .loader()
      .get.load(card.id)
      .catch(() => {})
  }
})

it('asks the filter anew for the copies that a batch has made', async () => {
  const refreshFilter = vi.fn()
  // Replaced after listen, which still works because Refreshes asks the registry for this service
  // each time the filter is due.
  replaceService('boardContext', { refreshFilter })
  hear('project_batch_done', ['cards', 'copy', [card.id], 1])
  await vi.waitFor(() => expect(refreshFilter).toHaveBeenCalledOnce())
})

it('has no event that these tables lack', () => {
  // Works both ways: a handler without a row fails, and so does a row whose event has no handler.
  expect(new Set([...followed, ...told].map(([event]) => event))).toEqual(new Set(handlers.keys()))
})

it('ignores events that lack their data, or whose card is not here', async () => {
  // These events do their work without an id, so sending them empty would rightly start reads.
  const withoutData =
    /^project_(updated|guide|status|formula_recomputed)|attribute_moved|recurring_card_(add|upd)/
  const asked = vi.fn()
  onTestFinished(tarselServiceFactory.traffic.on('reading', asked))
  const before = pictures.cards()
  for (const event of handlers.keys()) {
    if (withoutData.test(event)) continue
    for (const data of [undefined, null, [], [null], {}]) hear(event, data)
    // Here the card is known, but the id after it is missing. Events of group types and states are
    // left out, as their data don't have this shape.
    if (/^group_(?!type|states)|comment_posted/.test(event)) hear(event, [card.id, null])
  }
  hear('group_archived', [999_999, column.id, true])
  // The ids come as a text and not as a list. finishBatch takes that for an empty list, so the
  // card must not be archived.
  hear('project_batch_done', ['cards', 'archive', String(card.id), 1])
  await settled()
  // Nothing has changed, and nothing was even asked of the server.
  expect([pictures.cards(), asked.mock.calls]).toEqual([before, []])
})

/** The next answer is read by the server at once, and arrives when it is released. */
function holdAnswer() {
  const { fetch } = globalThis
  let release = () => {}
  const isRead = new Promise<void>((read) => {
    const spy = vi.spyOn(globalThis, 'fetch').mockImplementation(async (...request) => {
      // The spy removes itself at its first call, so only one request is held and those after it
      // go through as usual.
      spy.mockRestore()
      const answer = await fetch(...request)
      // The function that releases the answer is assigned before read is called. Whoever waits for
      // isRead therefore gets the real one and not the empty one from the start.
      await new Promise<void>((resolve) => ((release = resolve), read()))
      return answer
    })
  })
  return isRead.then(() => release)
}

it.for<[string, () => [path: string, data: unknown, name: () => unknown]]>([
  ['card_updated', () => [':c', [card.id], () => card.title]],
  ['group_updated', () => [':g', [card.parent_id, column.id], () => column.title]],
  ['view_updated', (held = viewStore.query().first()!) => [`/views/${held.id}`, held.id, () => held.name]],
])('a second "%s" is not answered by the fetch that is on its way', async ([event, subject]) => {
  const [path, data, name] = subject()
  const held = holdAnswer()
  hear(event, data)
  const release = await held
  // Changes the record after the held answer was read, so that answer carries the old name. Both
  // fields are sent because views have a name where cards and groups have a title.
  await ask(`PUT ${path}`, { title: 'Second', name: 'Second' })
  hear(event, data)
  // Gives the second event time to start its own fetch while the first answer is still held. If it
  // were content with the old fetch, the old name would remain.
  await pause(150)
  release()
  await settled()
  expect(name()).toBe('Second')
})

it('a record that is deleted while it is fetched stays deleted', async () => {
  const { id } = viewStore.query().first()!
  const held = holdAnswer()
  hear('view_updated', id)
  const release = await held
  hear('view_deleted', id)
  // Released only after the deletion, so the answer brings a view that has already been removed.
  // The second removal in removeForGood has to take it away again.
  release()
  await settled()
  expect(viewStore.exists(id)).toBe(false)
})

it('a list that is older than a card saved here does not take the card away', async () => {
  const held = holdAnswer()
  void cardStore.loader().loadAllCardsOf(project)
  const release = await held
  const creation = services.cardsService.create_child.prepare({ card_id: card.parent_id!, title: 'New' })
  // Posted and inserted by hand while the first list is held. The server had read that list before
  // the card existed, so the card is missing from it.
  const saved = cardStore.insert((await creation.post<Card>()).data)
  // Asked for while the older list is still on its way, so both loads overlap and the older answer
  // must not decide which cards remain.
  const second = cardStore.loader().loadAllCardsOf(project)
  release()
  await second
  expect(cardStore.exists(saved.id)).toBe(true)
})
