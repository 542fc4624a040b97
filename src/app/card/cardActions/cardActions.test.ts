/*
 * Checks how card changes behave between local stores and a test server when answers are refused,
 * delayed or lost. Each test opens a client, calls its services and then compares the stores, the
 * offline queue or the server's own lists with what should have come out. Trouble is arranged in
 * two ways: rules posted to the server under /test/rules, which match by path and method, and
 * spies on the global fetch. Rules must be in place before the write they are meant for, and they
 * are spent in order. Results come through done and failed callbacks, which the tests turn into
 * promises, while effects that may follow later are polled for.
 */
import { expect, it, vi } from 'vitest'
import type { Attribute, Card, CardComment, CardGroup, Project } from '@/services/records'
import { as, post, url } from '../../../../server/testServer'
import { acceptWrites, openClient, refuseWrites, stateOf } from './testClient'

type Client = Awaited<ReturnType<typeof openClient>>

/**
 * The same user and project in each test, so lookups such as ref 1 or the field 'Cost' find their
 * records. Changes by a colleague mostly come from a second session for 'ben', whose effects this
 * client does not make itself.
 */
const open = () => openClient('ada', 'spring-launch')

/** A card of the main board in a group, with others behind it, and another group of the same type. */
function someCard({ services: { cardGroupStore, cardStore }, project }: Client) {
  const board = project.top_level_card
  const groups = cardGroupStore.scopedByAvailableForChildren(board, false).query().toArray()
  const cardsIn = (group: CardGroup) => cardStore.scopedByParentAndGroup(board, group, false).queryByOrder()
  // More than two cards means that at least two others stay behind once the first is moved away,
  // so a wrong order or a lost position would show. The assertion relies on the test data having
  // such a group; without one, the next line would fail on undefined.
  const group = groups.find((one) => one.scope === 'project' && cardsIn(one).length > 2)!
  // Sharing the type makes a move from one group to the other a change within one set of columns.
  // One test below also needs this group to start without cards: after a single move it expects
  // exactly that card's title in it.
  const other = groups.find(({ id, type_id }) => id !== group.id && type_id === group.type_id)!
  return {
    board,
    card: cardsIn(group).first()!,
    group,
    other,
    // Queries again on each call, so a list kept in a variable such as `before` can be compared
    // with a later call.
    titlesIn: (one: CardGroup) => cardsIn(one).pluck('title'),
  }
}

/** The client's looks at the card wait for the function that this answers: meanwhile, a colleague changes it. */
function holdLooks({ id }: Card): () => void {
  // Taken before the spy is installed, because the replacement has to pass requests on. Calling
  // the global fetch from inside it would lead back into the replacement.
  const { fetch } = globalThis
  let release!: () => void
  // A promise runs its executor at once, so `release` is set before this function returns, which
  // is what the definite assignment above relies on.
  const released = new Promise<void>((done) => (release = done))
  const held = vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, request) => {
    // Only a GET of exactly this card's address is held. Writes to addresses below the card, and
    // reads of whole lists, go through, so a colleague can change the card and the test can look
    // at the server in the meantime.
    if (request?.method === 'GET' && address === `${url}/api/1.0/cards/${id}`) await released
    return fetch(address, request)
  })
  return () => {
    // The spy goes first, so that requests from here on take the ordinary way. Those already
    // waiting still go on through the `fetch` captured above once they are released.
    held.mockRestore()
    release()
  }
}

it('leaves no trace of a refused write, and lets the next one through', async () => {
  const client = await open()
  const { cardActions } = client.services
  const { card, group, other } = someCard(client)
  // The yardstick for all six writes: each has to bring the stores back to this state, which is
  // also where the next one starts.
  const before = stateOf(client.services, client.project)
  type Ended = () => void
  const writes: Record<string, (done: Ended, failed: Ended) => void> = {
    relocate: (...ended) => cardActions.relocate(card, other, 0, ...ended),
    addToGroup: (...ended) => cardActions.addToGroup(card, other, 0, ...ended),
    removeFromGroup: (...ended) => cardActions.removeFromGroup(card, group, ...ended),
    removeFromGroupType: (...ended) =>
      cardActions.removeFromGroupType(card, { id: group.type_id! }, 1, ...ended),
    moveInUngrouped: (...ended) => cardActions.moveInUngrouped(card, card.position + 5, ...ended),
    archive: (...ended) => cardActions.archive(card, ...ended),
  }
  await refuseWrites()
  for (const [name, write] of Object.entries(writes)) {
    const done = vi.fn()
    // Resolves through the failure callback. A write that only called `done` would leave this
    // promise pending until the test times out; one that called both is caught by the check of
    // `done` below.
    await new Promise<void>((failed) => write(done, failed))
    // Compared as soon as the failure is reported, so undoing must be finished before the callback
    // runs. The name of the write is passed as the message, to tell which of them left something
    // behind.
    expect(stateOf(client.services, client.project), name).toEqual(before)
    expect(done).not.toHaveBeenCalled()
  }
  // The refusals went to the callbacks, and none of them may have been shown as an alert as well.
  expect(client.alerts).toEqual([])
  await acceptWrites()
  // The same move that was refused first in the loop. It would not get through if a refusal had
  // left the card blocked.
  await new Promise<void>((done) => cardActions.relocate(card, other, 0, () => done()))
  expect(card.groups.some(({ id }) => id === other.id)).toBe(true)
})

it('shows what formulas make of changed fields, and asks once for several changes', async () => {
  const { cardActions, cardStore } = (await open()).services
  const card = cardStore.query({ ref: 1 }).first()!
  const valueOf = (field: string) => card.attributes.find(({ name }) => name === field)?.value
  // A spy without an implementation lets requests through and only records them.
  const asked = vi.spyOn(globalThis, 'fetch')
  // Both changes are made without waiting in between. Only the last one may remain: Cost 100, from
  // which the server's formula gives 120.
  for (const cost of [50, 100]) cardActions.setAttribute(card, 'Cost', cost)
  await vi.waitFor(() => expect([valueOf('Cost'), valueOf('Cost with tax')]).toEqual([100, 120]))
  // The address has to end in the card's id, so writes to its attributes and reads of lists do not
  // count. What is counted is the reading of the whole card that brings the formula's result.
  const isRead = (url: unknown, method?: string) =>
    method === 'GET' && String(url).endsWith(`/cards/${card.id}`)
  // Filtered into a list of its own before the spy is restored, since restoring can also clear the
  // recorded calls.
  const reads = asked.mock.calls.filter(([url, request]) => isRead(url, request?.method))
  asked.mockRestore()
  expect(reads).toHaveLength(1)
})

it('creates a card for each line; refused lines go back to where they were typed', async () => {
  const client = await open()
  const { board, group, titlesIn } = someCard(client)
  const { cardActions, cardStore } = client.services
  const before = titlesIn(group)
  // The text has three lines. The blank one yields no card and the others are trimmed, so ' One \n
  // \nTwo' becomes 'One' and 'Two'.
  const saved = new Promise<Card[]>((done) =>
    cardActions.createMany(board, ' One \n \nTwo', group, null, done),
  )
  // Checked before the answer is awaited: the new cards stand at the end of the group at once.
  expect(titlesIn(group)).toEqual([...before, 'One', 'Two'])
  const cards = await saved
  expect(cards.map(({ id, title }) => [typeof id, title])).toEqual([
    ['number', 'One'],
    ['number', 'Two'],
  ])
  // By the time `done` is called, the cards must have been taken over completely: neither marked
  // as temporary nor locked, so that they can be changed right away.
  expect(cards.some((card) => card._temp || cardStore.isLocked(card))).toBe(false)

  await refuseWrites()
  // Here the failure callback resolves the promise, and what it hands over is the typed text. The
  // card shown for it must be gone again by then, as the titles below confirm.
  const text = await new Promise<string>((failed) =>
    cardActions.createMany(board, 'Three', group, null, undefined, failed),
  )
  expect(text).toBe('Three')
  expect(titlesIn(group)).toEqual([...before, 'One', 'Two'])
  expect(client.alerts).toEqual([])
})

it.each(['cards', 'groups'])(
  'sends cards that were created offline once, in order, while %s load',
  async (list) => {
    const client = await open()
    const { board, group, titlesIn } = someCard(client)
    const { cardActions, cardGroupStore, cardStore, offlineSync } = client.services
    const before = titlesIn(group)
    client.connectivity.offline = true
    // Two calls make two entries in the queue, the first of them with two cards. This is why the
    // queue is expected to have a length of two further down, although three cards wait.
    cardActions.createMany(board, 'One\nTwo', group)
    cardActions.createMany(board, 'Three', group)
    const expected = [...before, 'One', 'Two', 'Three']
    expect(titlesIn(group)).toEqual(expected)

    client.connectivity.offline = false
    // As an open board does.
    await cardGroupStore.loader().loadAllAvailableForCard(board)
    await cardStore.loader().loadAllCardsOf(client.project)

    // The server takes the first cards, but nobody hears its answer.
    const { fetch } = globalThis
    // Lets reads pass and cuts off only the first POST. The request is awaited before the error is
    // thrown, so the server has already stored the cards. Restoring the spy first leaves later
    // requests alone.
    const cut = vi.spyOn(globalThis, 'fetch').mockImplementation(async (...request) => {
      const answer = await fetch(...request)
      if (request[1]?.method !== 'POST') return answer
      cut.mockRestore()
      throw new TypeError('The connection is gone')
    })
    await offlineSync.sync()
    offlineSync.cancelReplay()
    // Both entries are still there: the first because its answer was lost, the second because it
    // must not overtake the first. Sending the first again blindly would store 'One' and 'Two'
    // twice.
    expect(offlineSync.queue).toHaveLength(2)
    // Either list knows of cards that still wait here.
    if (list === 'cards') await cardStore.loader().loadAllCardsOf(client.project)
    else await cardGroupStore.loader().loadAllAvailableForCard(board)
    await offlineSync.sync()
    expect(offlineSync.queue).toHaveLength(0)

    expect(titlesIn(group)).toEqual(expected)
    // The count of the group may settle later than the titles, so it is polled instead of compared
    // once.
    await expect.poll(() => group.nb_cards).toBe(expected.length)
    // The state reached by syncing is compared with what a fresh load of cards and groups gives. A
    // difference would mean that the client had shown something the server does not have.
    const here = stateOf(client.services, client.project)
    await cardStore.loader().loadAllCardsOf(client.project)
    await cardGroupStore.loader().loadAllAvailableForCard(board)
    expect(stateOf(client.services, client.project)).toEqual(here)
  },
)

it('deletes a card that still waits, there at once and on the server as soon as that is known to have it', async () => {
  const client = await open()
  const { board, group, titlesIn } = someCard(client)
  const { cardActions, cardStore, offlineSync } = client.services
  const before = titlesIn(group)
  // The one POST reaches the server without its answer coming back, and the failing looks keep the
  // client from finding that out. `failingLooks` is declared further down, which works because
  // test bodies run only after the whole module has been evaluated.
  await post('/test/rules', [
    { path: '/children', method: 'POST', times: 1, loseAnswer: 502 },
    ...failingLooks,
  ])
  const cards = cardActions.createMany(board, 'One\nTwo\nTwo', group)
  await vi.waitFor(() => expect(offlineSync.queue).toHaveLength(1))
  // `createMany` gives a list for each line, with the card as its first entry. Two of the three
  // lines read 'Two', so deleting by text alone could take the wrong number of cards.
  const [[first], [second]] = cards
  for (const card of [first, second]) cardActions.delete(card)
  // Gone here while the creation is still undecided. The deletion has to be remembered until the
  // server's copies can be told apart.
  expect([first, second].some(({ id }) => cardStore.exists(id))).toBe(false)
  await endRules()
  await offlineSync.sync()
  const onServer = async () => {
    await cardStore.loader().loadAllCardsOf(client.project)
    return titlesIn(group)
  }
  // Only one of the two cards called 'Two' remains. Polled, because the deletions on the server
  // may follow after the sync has ended.
  await expect.poll(onServer).toEqual([...before, 'Two'])
})

it('shows a card that is typed for somebody under that person at once', async () => {
  const { services, project, connectivity } = await open()
  const { cardActions, cardModelStore, cardStore, projectMemberStore } = services
  // The members have to be known before the client goes offline: the attribute is given as the
  // bare id 2, and the card is expected to show the person with the username 'ben'.
  await projectMemberStore.loader().loadForProject(project.id)
  const board = project.top_level_card
  const owner = cardModelStore.getProjectModel(project).attributes.find(({ type }) => type === 'members')!
  connectivity.offline = true
  cardActions.createMany(board, 'One', null, { [owner.id]: 2 })
  // Looks the card up by person instead of by parent alone, so it is found only if the typed value
  // already counts as that member in the store.
  const [card] = cardStore.scopedByAttributeValue(board, owner.id, 2, false, false).query({ title: 'One' })
  expect(card.attributes).toMatchObject([{ name: owner.name, value: [{ username: 'ben' }] }])
})

it('shows cards that wait from before a restart, once', async () => {
  const client = await open()
  const { board, group, titlesIn } = someCard(client)
  const before = titlesIn(group)
  const data = {
    project_id: client.project.id,
    parent_id: board.id,
    text: 'Typed yesterday',
    group_ids: [group.id],
  }
  // Pushes the stored form of an entry without going through `createMany`, so no card exists for
  // it yet. The titles can only come from the queue itself, and comparing the whole list makes
  // sure that the card appears once.
  client.services.offlineSync.push({ kind: 'newCards', label: 'New card', data, target: board.id, twins: [] })
  await vi.waitFor(() => expect(titlesIn(group)).toEqual([...before, 'Typed yesterday']))
})

it('saves a card that waited while its column was deleted', async () => {
  const client = await open()
  const { board, group } = someCard(client)
  const { cardActions, offlineSync } = client.services
  client.connectivity.offline = true
  const [[card]] = cardActions.createMany(board, 'One', group)
  // The column is removed in another session while this client still plans to put the card into
  // it. The entry in the queue therefore names a group that the server no longer has.
  const ben = await as('ben')
  await ben(`/cards/${board.id}/groups/${group.id}`, { method: 'DELETE' })
  client.connectivity.offline = false
  await offlineSync.sync()
  expect(offlineSync.queue).toEqual([])
  // The object handed out at creation is the one that gets the server's numeric id, so references
  // to it stay valid. It ends up without a group instead of being refused for good.
  expect(card).toMatchObject({ id: expect.any(Number) as number, groups: [] })
})

/** Otherwise the queue would find out at once what has arrived. */
const failingLooks = ['with_archived=true&filter', '/stream'].map((path) => ({
  path,
  method: 'GET',
  status: 503,
  times: 99,
}))
/**
 * Takes away the rules that are still in force. Those with 99 uses would otherwise go on blocking
 * the reads that the queue needs to settle.
 */
const endRules = () => fetch(`${url}/test/rules`, { method: 'DELETE' })

it.each([
  { fate: 'arrived', rule: { loseAnswer: 504 } },
  { fate: 'never arrived', rule: { status: 502 } },
])('saves a card and a comment that $fate once, among others with the same text', async ({ rule }) => {
  const { services, project } = await open()
  const { card_streamService, cardActions, cardsService, cardStore, offlineSync } = services
  const card = cardStore.scopedByParent(project.top_level_card, false).query().first()!
  const writeBoth = (done?: () => void) => {
    cardActions.createMany(card, 'Same', null, null, done)
    cardActions.postComment(card, 'Same', done)
  }
  // The path ends with a slash and so covers both the card's children and its comments. Two uses
  // are just enough for the first pair of writes; whether these were stored depends on the fate.
  await post('/test/rules', [
    { path: `/cards/${card.id}/`, method: 'POST', times: 2, ...rule },
    ...failingLooks,
  ])
  writeBoth()
  await vi.waitFor(() => expect(offlineSync.queue).toHaveLength(2))
  // A second pair with the same text, on purpose. The queue must neither take it for a repetition
  // of the first nor take ben's entries below for its own.
  writeBoth()
  const { token } = (await (await post('/test/token', { user: 'ben' })).json()) as { token: string }
  const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' }
  for (const path of ['children', 'comments']) {
    // One body serves both addresses: a child takes its text from `title`, a comment from
    // `message`.
    const body = JSON.stringify({ title: 'Same', message: 'Same' })
    await fetch(`${url}/api/1.0/cards/${card.id}/${path}`, { method: 'POST', headers, body })
  }
  await endRules()
  await offlineSync.sync()

  const children = await cardsService.list_children(card.id).get<Card[]>()
  const stream = await card_streamService.list_stream(card.id).get<CardComment[]>()
  // Three each: one from either call of `writeBoth` and one from ben. Two would mean that a
  // waiting entry was mistaken for another one, four that an entry which had arrived was sent
  // again.
  expect(children.data.filter(({ title }) => title === 'Same')).toHaveLength(3)
  expect(stream.data.filter(({ message }) => message === 'Same')).toHaveLength(3)
  expect(cardStore.query({ _temp: true }).toArray()).toEqual([])
})

it('logs hours once when the answer got lost, and the same hours again when asked to', async () => {
  const { services, project, alerts } = await open()
  const { activityStore, cardActions, cardStore, projectLogTypeStore } = services
  const card = cardStore.scopedByParent(project.top_level_card, false).query().first()!
  const type = (await projectLogTypeStore.loader().loadAll(project)).find(
    ({ name }) => name === 'Time spent',
  )!
  const hours = [{ id: type.attributes[0].id, value: '2:21' }]
  // Settles with a word in either case instead of rejecting, so success and the wording of a
  // failure can be compared alike. The `form` object stands for one attempt by the user: passing
  // the same object again is a retry, a new one is a new entry.
  const save = (form: object, date: string | null = null) =>
    new Promise<string>((end) =>
      cardActions.addLog(
        card,
        type,
        hours,
        date,
        () => end('saved'),
        (failure) => end(failure!.message),
        form,
      ),
    )
  const logs = () => activityStore.query({ card_id: card.id, stream_type: 'log' }).toArray().length
  // The conversation has not come yet, in which the same hours stand from another day.
  await save({}, '2026-01-05 09:00:00')
  // Makes the store forget the entry while the server keeps it. When the next save fails, an entry
  // with the same hours is then found that does not belong to it, and the result must stay
  // uncertain.
  activityStore.removeAll({ stream_type: 'log' })
  await post('/test/rules', { path: '/logs', method: 'POST', times: 1, status: 500 })
  expect(await save({})).toContain('may have been saved')

  // The comma expression waits for the loader first and only then counts, so `before` includes
  // what the server already has.
  const before = (await activityStore.loader().loadAllForCard(card), logs())
  const form = {}
  await post('/test/rules', [
    { path: '/logs', method: 'POST', times: 1, loseAnswer: 0 },
    { path: '/stream', times: 1, status: 502 },
  ])
  // The log is stored, but both its answer and the look at the stream fail, so the client cannot
  // tell. With the same form, the next save finds the entry: the count rises by one, not two. A
  // new form then adds the second.
  expect(await save(form)).toContain('may have been saved')
  expect(await save(form)).toBe('saved')
  expect(logs()).toBe(before + 1)
  expect(await save({})).toBe('saved')
  expect(logs()).toBe(before + 2)
  expect(alerts).toEqual([])
})

/**
 * Turns a pair of callbacks into a promise; spread as `...ended`, they fill the last two
 * parameters of an action. The rejection carries a fixed error and drops what the action reported,
 * so tests that need the message or the text build their own promise.
 */
const promised = <T>(start: (done: (result: T) => void, failed: () => void) => void) =>
  new Promise<T>((done, failed) => start(done, () => failed(new Error('refused'))))

it('writes single fields and leaves the others alone', async () => {
  const { services, project } = await open()
  const { cardActions, cardModelStore, cardStore } = services
  const card = cardStore.scopedByParent(project.top_level_card, false).query().first()!
  const fields = cardModelStore.getCardAvailableAttributes(card)
  const [cost, due] = ['Cost', 'Due date'].map((name) => fields.get(name)!)
  const valueOf = (name: string) => cardModelStore.getCardAttribute(card, name)?.value
  // Two fields are written at the same time, one addressed by name and the other by id. Neither
  // write may carry an old value of the other field along.
  await Promise.all([
    promised<void>((...ended) => cardActions.setAttribute(card, cost.name, 12, ...ended)),
    promised<void>((...ended) => cardActions.setAttribute(card, due.id, '2030-05-01', ...ended)),
  ])
  expect([valueOf('Cost'), valueOf('Due date')]).toEqual([12, expect.anything()])
  // An empty string clears the field: its value becomes undefined, while Cost keeps its 12.
  await promised<void>((...ended) => cardActions.setAttribute(card, due.id, '', ...ended))
  expect([valueOf('Cost'), valueOf('Due date')]).toEqual([12, undefined])
})

it("leaves what colleagues have entered unheard: in a list, and after one's own answer got lost", async () => {
  const { cardActions, cardStore } = (await open()).services
  const card = cardStore.query({ ref: 1 }).first()!
  const idOf = (name: string) => card.attributes.find((entry) => entry.name === name)!.id
  const [owner, cost] = [idOf('Owner'), idOf('Cost')]
  const ben = await as('ben')
  // Reads through ben's session, so this is what the server holds and not what this client
  // believes.
  const stored = async (id: number) => {
    const cards = (await ben('/projects/spring-launch/cards')).data as Card[]
    return cards.find(({ ref }) => ref === 1)!.attributes.find((entry) => entry.id === id)?.value
  }

  await promised<void>((...ended) => cardActions.setAttribute(card, owner, [1], ...ended))
  // Adds person 3 on the server without this client doing it. Removing person 1 afterwards must
  // leave [3]; writing back a whole list from the older state known here would lose that entry.
  await ben(`/cards/${card.id}/attributes/${owner}/append`, { method: 'POST', body: { value: 3 } })
  await promised<void>((...ended) => cardActions.popAttribute(card, owner, 1, ...ended))
  expect(await stored(owner)).toEqual([expect.objectContaining({ id: 3 })])

  await post('/test/rules', { path: `/attributes/${cost}`, method: 'POST', times: 1, loseAnswer: 504 })
  const look = holdLooks(card)
  const saving = promised<void>((...ended) => cardActions.setAttribute(card, cost, 50, ...ended))
  // Ben may write only after the 50 has been stored. Otherwise his 70 could come first and be
  // overwritten by the write under test.
  await vi.waitFor(async () => expect(await stored(cost)).toBe(50))
  await ben(`/cards/${card.id}/attributes/${cost}`, { method: 'POST', body: { value: 70 } })
  // Only now does the client get to see the card, with 70 instead of its own 50. It cannot show
  // that its write was successful, so it reports a failure, and it must not send 50 again over the
  // colleague's value.
  look()
  await expect(saving).rejects.toThrow()
  expect(await stored(cost)).toBe(70)
})

it('asks the server for nothing that push has kept up to date', async () => {
  const { cardActions, cardStore, storePushUpdater } = (await open()).services
  const card = cardStore.query({ ref: 1 }).first()!
  await promised<void>((...ended) => cardActions.setAttribute(card, 'Owner', [1], ...ended))
  // The first change must have ended entirely, including reads that follow it, before requests are
  // recorded.
  await vi.waitFor(() => expect(cardStore.isLocked(card)).toBe(false))
  vi.spyOn(storePushUpdater, 'isUpToDate').mockReturnValue(true)
  const asked = vi.spyOn(globalThis, 'fetch')
  const comment = { id: 1, card_id: card.id } as CardComment
  expect(await cardActions.readComment(comment)).toBe(comment)
  await promised<void>((...ended) => cardActions.popAttribute(card, 'Owner', 1, ...ended))
  // Takes the options of the very first request. Being a DELETE, it shows that neither reading the
  // comment nor removing the person asked for anything beforehand.
  const [[, first]] = asked.mock.calls
  asked.mockRestore()
  expect(first?.method).toBe('DELETE')
})

it('keeps a field cleared that was set just before, though the answer to that got lost', async () => {
  const { cardActions, cardStore } = (await open()).services
  const card = cardStore.query({ ref: 1 }).first()!
  const due = card.attributes.find(({ name }) => name === 'Due date')!.id
  await post('/test/rules', { path: `/attributes/${due}`, method: 'POST', times: 1, loseAnswer: 502 })
  // Those that wait for it go out together.
  const first = promised<void>((...ended) => cardActions.setAttribute(card, 'Cost', 50, ...ended))
  // Set and cleared while Cost is still on its way, so both wait for it. The setting loses its
  // answer; trying it again after the clearing would bring back the date that the user has just
  // removed.
  cardActions.setAttribute(card, due, '2031-01-02')
  await Promise.all([first, promised<void>((...ended) => cardActions.clearAttribute(card, due, ...ended))])
  await vi.waitFor(() => expect(cardStore.isLocked(card)).toBe(false))
  expect(card.attributes.some(({ id }) => id === due)).toBe(false)
})

it('puts back what was taken off a list just before, though the answer to that got lost', async () => {
  const { cardActions, cardStore } = (await open()).services
  const card = cardStore.query({ ref: 1 }).first()!
  // Looked up anew on each use, since the entry on the card may be replaced when an answer comes
  // in.
  const owner = () => card.attributes.find(({ name }) => name === 'Owner')!
  const [{ id }] = owner().value as { id: number }[]
  // Adds a second person first, 2 if the list starts with 1 and otherwise 1, so the list does not
  // run empty while the first is taken off.
  await promised((...ended) => cardActions.appendAttribute(card, owner().id, id === 1 ? 2 : 1, ...ended))
  await post('/test/rules', { path: '/pop', method: 'POST', times: 1, loseAnswer: 502 })
  await Promise.all([
    promised<void>((...ended) => cardActions.popAttribute(card, owner().id, id, ...ended)),
    promised((...ended) => cardActions.appendAttribute(card, owner().id, id, ...ended)),
  ])
  expect(owner().value).toContainEqual(expect.objectContaining({ id }))
})

it('votes again when the vote never arrived and a colleague has voted meanwhile', async () => {
  const { cardActions, cardModelStore, cardStore } = (await open()).services
  const isVote = ({ type }: Attribute) => type === 'likes'
  const card = cardStore.query((one) => cardModelStore.getCardAvailableAttributes(one).some(isVote)).first()!
  const { id } = cardModelStore.getCardAvailableAttributes(card).find(isVote)!
  await post('/test/rules', { path: `/attributes/${id}`, method: 'POST', times: 1, status: 502 })
  const ben = await as('ben')
  const look = holdLooks(card)
  const voting = promised<void>((...ended) => cardActions.setAttribute(card, id, 1, ...ended))
  // Waits until the client looks for its vote, which means that the vote has already failed. Ben's
  // vote could otherwise use up the rule. The assertion on `fetch` works because `holdLooks` has
  // put a spy there, and the `$` keeps the vote's own address from matching.
  await vi.waitFor(() =>
    expect(fetch).toHaveBeenCalledWith(expect.stringMatching(`/cards/${card.id}$`), expect.anything()),
  )
  await ben(`/cards/${card.id}/attributes/${id}`, { method: 'POST', body: { value: 1 } })
  look()
  await voting
  // Two points: ben's vote and the repeated one. Had the client taken the point it found for its
  // own, there would be only one.
  expect(card.attributes.find((entry) => entry.id === id)?.value).toMatchObject({ points: 2 })
})

it('takes a change of a card for written when only the answer got lost', async () => {
  const client = await open()
  const { cardActions, cardModelStore } = client.services
  const { card, other } = someCard(client)
  const lost = { path: `/cards/${card.id}`, loseAnswer: 502 }
  // The uses are counted for each method over the whole test, not for each action.
  await post('/test/rules', [
    { ...lost, method: 'PUT', times: 1 },
    { ...lost, method: 'POST', times: 4 },
    { ...lost, method: 'DELETE', times: 2 },
  ])
  const cost = () => cardModelStore.getCardAttribute(card, 'Cost')?.value
  await promised((...ended) => cardActions.update(card, { title: 'Oil' }, ...ended))
  await promised<void>((...ended) => cardActions.setAttribute(card, 'Cost', 12, ...ended))
  expect([card.title, cost()]).toEqual(['Oil', 12])
  await promised<void>((...ended) => cardActions.setAttribute(card, 'Cost', '', ...ended))
  expect(cost()).toBeUndefined()
  // Cards of a board below count in it.
  client.services.cardGroupStore.update(other, { nb_cards: other.nb_cards + 5 })
  // The group's count has just been raised by five above the cards listed in it, and null is given
  // instead of an index. The move must still be recognized on the card without relying on that
  // count.
  await promised<Card>((...ended) => cardActions.relocate(card, other, null, ...ended))
  await promised<Card>((...ended) => cardActions.moveInUngrouped(card, card.position + 5, ...ended))
  await promised<Card>((...ended) => cardActions.archive(card, ...ended))
  await promised<Card>((...ended) => cardActions.restore(card, ...ended))
  expect([card.is_archived, card.groups.map(({ id }) => id)]).toEqual([
    false,
    expect.arrayContaining([other.id]),
  ])
  expect(client.alerts).toEqual([])
})

it('takes a move for done that others have followed before it is looked for', async () => {
  const client = await open()
  const { card, group, other } = someCard(client)
  const move = { path: `/cards/${card.id}`, method: 'POST', times: 1 }
  // Those that wait for the first one are sent together.
  await post('/test/rules', [move, { ...move, loseAnswer: 502 }])
  // To `other`, back to `group`, and to `other` again. When the client looks for the second move,
  // the card already stands where the third has put it, and yet the second must count as done.
  const moves = [other, group, other].map((to) =>
    promised<Card>((...ended) => client.services.cardActions.relocate(card, to, 0, ...ended)),
  )
  await Promise.all(moves)
  expect(card.groups.map(({ id }) => id)).toContain(other.id)
  expect(client.alerts).toEqual([])
})

it('keeps a move that was on its way when the one before it was refused', async () => {
  const client = await open()
  const { card, group, other } = someCard(client)
  const move = { path: `/cards/${card.id}`, method: 'POST', times: 1 }
  await post('/test/rules', [
    { ...move, status: 403 },
    { ...move, delay: 200 },
  ])
  const { cardActions, cardStore } = client.services
  // The first move is refused, while the second is answered with a delay. Undoing the first must
  // not take the card out of the group that the second has put it into.
  const moves = [group, other].map((to) =>
    promised<Card>((...ended) => cardActions.relocate(card, to, 0, ...ended)),
  )
  const ends = await Promise.allSettled(moves)
  expect(ends.map(({ status }) => status)).toEqual(['rejected', 'fulfilled'])
  // Waits until nothing holds the card any more, because a late undo would otherwise go unnoticed.
  await new Promise<void>((free) => cardStore.unlocked(card, () => free()))
  expect(card.groups.map(({ id }) => id)).toContain(other.id)
})

it('does not take a move for done because the one before it has arrived', async () => {
  const client = await open()
  const { cardActions } = client.services
  const { card, group, other } = someCard(client)
  const move = { path: `/cards/${card.id}`, method: 'POST', times: 1 }
  await post('/test/rules', [
    { ...move, times: 2 },
    { ...move, delay: 300, status: 502 },
  ])
  // The third move has the same target as the first. It fails without being stored, and the
  // earlier arrival in `other` must not pass for its success: the card ends in `group`, where the
  // second move left it.
  const moves = [other, group, other].map((to) =>
    promised<Card>((...ended) => cardActions.relocate(card, to, 0, ...ended)),
  )
  const ends = await Promise.allSettled(moves)
  expect(ends.map(({ status }) => status)).toEqual(['fulfilled', 'fulfilled', 'rejected'])
  expect(card.groups.map(({ id }) => id)).toContain(group.id)
})

it('tells of a change that waits for a card, and not of a card that is only read again', async () => {
  const client = await open()
  const { cardActions, cardWriter } = client.services
  const { isWriting } = await import('@/app/common/records/underWay')
  const { card } = someCard(client)
  // Not awaited, so the next line asks while the reading is still under way.
  cardWriter.reload(card)
  expect(isWriting()).toBe(false)
  const renamed = promised<Card>((...ended) => cardActions.update(card, { title: 'Oil' }, ...ended))
  expect(isWriting()).toBe(true)
  await renamed
  await vi.waitFor(() => expect(isWriting()).toBe(false))
})

it('says that a colleague has deleted the card, also to those who tell of refusals themselves, and lets it go', async () => {
  const client = await open()
  const { cardActions, cardsService, cardStore } = client.services
  const { card } = someCard(client)
  // Goes directly to the server and past `cardActions`, so the stores here still hold the card, as
  // they would after a colleague's deletion.
  await cardsService.delete(card.id).delete()
  const failure = await new Promise<Error | undefined>((failed) =>
    cardActions.setAttribute(card, 'Cost', 12, undefined, failed),
  )
  expect(failure?.message).toBe('This card has been deleted')
  await vi.waitFor(() => expect(cardStore.exists(card.id)).toBe(false))
})

it('shows a comment that waits for the connection, and counts it when it is sent', async () => {
  const { services, project, connectivity } = await open()
  const { activityStore, cardActions, cardStore, offlineSync } = services
  const card = cardStore.scopedByParent(project.top_level_card, false).query().first()!
  // Copies the number now; the card object itself changes when the comment is sent.
  const { nb_comments } = card
  const comments = () =>
    activityStore.query({ card_id: card.id, stream_type: 'comment' }).pluck(['message', 'offline'])
  connectivity.offline = true
  cardActions.postComment(card, 'Soon')
  expect(comments()).toEqual([{ message: 'Soon', offline: true }])
  expect(card.nb_comments).toBe(nb_comments)
  // The connection is still marked as offline here. Called directly, `sync` sends the comment all
  // the same; the mark goes and the count rises by one.
  await offlineSync.sync()
  expect(comments()).toEqual([{ message: 'Soon', offline: undefined }])
  expect(card.nb_comments).toBe(nb_comments + 1)
})

it('offers the text of a comment that waited for the connection while its card was deleted', async () => {
  const client = await open()
  const { cardActions, cardsService, cardStore, offlineSync, swalService } = client.services
  const { card } = someCard(client)
  // Answers in place of a dialog, which nobody would close here, and records what was offered.
  const offer = vi.spyOn(swalService, 'confirm').mockResolvedValue()
  client.connectivity.offline = true
  cardActions.postComment(card, 'Too late')
  client.connectivity.offline = false
  await cardsService.delete(card.id).delete()
  await offlineSync.sync()
  expect([offlineSync.queue, cardStore.exists(card.id)]).toEqual([[], false])
  expect(offer.mock.calls).toEqual([[expect.objectContaining({ text: 'Too late' }), expect.anything()]])
})

it('shows cards and comments once that arrived without an answer, as soon as the connection is back', async () => {
  const { services, project } = await open()
  const { appEvents } = await import('@/app/common/appEvents')
  const { activityStore, cardActions, cardStore, offlineSync } = services
  const card = cardStore.scopedByParent(project.top_level_card, false).query().first()!
  const arrives = { path: `/cards/${card.id}/`, method: 'POST', loseAnswer: 504 }
  // The rule for the card has no limit on its uses, so it holds for both the cards and the comment
  // until the rules are ended.
  await post('/test/rules', [arrives, ...failingLooks])
  cardActions.createMany(card, 'Soon\nLater', () => {})
  cardActions.postComment(card, 'Soon')
  await vi.waitFor(() => expect(offlineSync.queue).toHaveLength(2))
  offlineSync.cancelReplay()
  await endRules()
  // Brings in the server's copies while the queue still holds the same entries. Once the
  // connection is reported back, each pair has to become one record.
  await cardStore.loader().loadChildrenOf(card)
  await activityStore.loader().loadAllForCard(card)

  appEvents.emit('connectivityChanged', true)
  await vi.waitFor(() => expect(offlineSync.queue).toEqual([]))
  const titles = cardStore.scopedByParent(card, false).query().pluck<string>('title')
  expect(titles.filter((title) => ['Soon', 'Later'].includes(title)).sort()).toEqual(['Later', 'Soon'])
  expect(activityStore.query({ message: 'Soon' }).pluck(['offline'])).toEqual([{}])
})

it('takes the cards below along to another board, and away when the card is deleted', async () => {
  const client = await open()
  const { cardActions, cardStore } = client.services
  const cards = cardStore.scopedByParent(client.project.top_level_card, false).query().toArray()
  const [card, board] = [
    cards.find((one) => one.nb_children && !one.is_link)!,
    cards.find((one) => !one.nb_children)!,
  ]
  const below = cardStore.scopedByParent(card, false, true).query().toArray()
  const confirm = vi.fn()
  await promised<Card | undefined>((cardDone, failed) =>
    cardActions.moveTo(card, { board }, { confirm, cardDone, failed }),
  )
  // A move within the same project goes ahead without a question.
  expect(confirm).not.toHaveBeenCalled()
  expect([card.parent_id, board.nb_children]).toEqual([board.id, 1])
  // The cards below may follow after `cardDone`. Ids in a path are strings, hence the conversion.
  await vi.waitFor(() =>
    expect(below.every(({ path }) => path.some(({ id }) => id === String(board.id)))).toBe(true),
  )

  await promised<void>((...ended) => cardActions.delete(card, ...ended))
  // Deleting the card must also remove the cards below it from the store, and the count of the
  // board that had received it falls back from 1 to 0.
  expect([card, ...below].some(({ id }) => cardStore.exists(id))).toBe(false)
  expect(board.nb_children).toBe(0)
})

it('takes archived cards along to another workspace', async () => {
  const { services, project } = await open()
  const { cardActions, cardStore, projectStoreLoader } = services
  const cards = cardStore.scopedByParent(project.top_level_card, false).query().toArray()
  const card = cards.find((one) => one.nb_children && !one.is_link)!
  const archived = cardStore.scopedByParent(card, false).query().first()!
  await promised<Card>((...ended) => cardActions.archive(archived, ...ended))
  const { board } = await projectStoreLoader.loadBoard('editorial-calendar')
  cardActions.moveTo(card, { board }, { confirm: (accept) => accept() })
  await vi.waitFor(() => expect(archived.project_id).toBe(board.project_id))
  expect(archived.path.map(({ id }) => id)).toContain(String(board.id))
})

it.each([false, true])('finishes a move that gets an empty answer (copy: %s)', async (isCopy) => {
  const client = await open()
  const { board, card } = someCard(client)
  // Replaces just the next request, so it has to stand directly before the move. The body is null,
  // which leaves the client without a job or a card to read from it.
  vi.spyOn(globalThis, 'fetch').mockResolvedValueOnce(Response.json(null))
  const cardDone = vi.fn()
  client.services.cardActions.moveTo(card, { board, isCopy }, { confirm: vi.fn(), cardDone })
  await vi.waitFor(() => expect(cardDone).toHaveBeenCalledOnce())
})

it('makes a card a workspace of its own, after asking', async () => {
  const { services, project } = await open()
  const { cardActions, cardStore } = services
  const card = cardStore.scopedByParent(project.top_level_card, false).query().first()!
  // An open card that moves while nobody here writes it tells that others have done so.
  const byOthers = vi.fn()
  // Tells of an update in which the card has lost its parent while unlocked. The lock must
  // therefore last until the move has been entered here.
  cardStore.on('updated', (moved) => {
    if (moved === card && !moved.parent_id && !cardStore.isLocked(moved)) byOthers()
  })
  const made = await promised<Project | undefined>((projectDone, failed) =>
    cardActions.moveTo(card, { org: project.owner }, { confirm: (accept) => accept(), projectDone, failed }),
  )
  expect(byOthers).not.toHaveBeenCalled()
  expect(made).toMatchObject({ title: card.title, dashboard_group: project.owner.id })
  expect(card).toMatchObject({ parent_id: null, project_id: made!.id })
})

it('looks where a card is when the answer to a deletion, a move or a conversion got lost', async () => {
  const { services, project, alerts } = await open()
  const { cardActions, cardStore, projectStoreLoader } = services
  const { board } = await projectStoreLoader.loadBoard('editorial-calendar')
  // Queried again for each write: the card of the round before has left the board, so the first
  // one is a new card each time.
  const own = () => cardStore.scopedByParent(project.top_level_card, false).query()
  const steps = { confirm: (accept: () => void) => accept() }
  const writes: ((card: Card) => void)[] = [
    (card) => cardActions.delete(card),
    (card) => cardActions.moveTo(card, { board }, steps),
    (card) => cardActions.moveTo(card, { org: project.owner }, steps),
  ]
  const { fetch } = globalThis
  for (const write of writes) {
    const card = own().first()!
    // Intercepts one request for each write, lets the server receive it and then fails as a lost
    // connection does. If the answer names a job, it is polled up to twice with the same headers,
    // so the job can go on before the client starts looking.
    vi.spyOn(globalThis, 'fetch').mockImplementationOnce(async (...request) => {
      const answer = (await (await fetch(...request)).json()) as { async_id?: number } | null
      // The server goes on with its job.
      for (let poll = 0; poll < 2 && answer?.async_id; poll++)
        await fetch(`${url}/api/1.0/async/${answer.async_id}`, { headers: request[1]!.headers })
      throw new TypeError('The connection is gone')
    })
    write(card)
    await vi.waitFor(() => expect(own().pluck('id')).not.toContain(card.id))
  }
  expect(alerts).toEqual([])
})

it('restores the archived cards below a board in one go', async () => {
  const { services, project } = await open()
  const { boardContext, cardActions, cardStore } = services
  const board = cardStore
    .scopedByParent(project.top_level_card, false)
    .query()
    .toArray()
    .find((card) => card.nb_children > 1)!
  boardContext.areAllDescendantsIncluded = () => true
  boardContext.areArchivedIncluded = () => false
  const card = cardStore.scopedByParent(board, false).query().first()!
  await promised<Card>((...ended) => cardActions.archive(card, ...ended))
  // This is a function that picks the cards for a given action. Asked for 'restore', it must
  // include archived cards even though the board does not show them.
  const all = cardActions.batchOfBoard(board)
  await promised<void>((...ended) => cardActions.batch(project, 'restore', {}, all, ...ended))
  await vi.waitFor(() => expect(card.is_archived).toBe(false))
})

it('sends no batch without a card, which a server might take for one with every card', async () => {
  const { services, project } = await open()
  // A request to write would now be refused and make the promise reject, so its success shows that
  // nothing was sent.
  await refuseWrites()
  const archive = promised<void>((...ended) =>
    services.cardActions.batch(project, 'archive', {}, { card_ids: [] }, ...ended),
  )
  await expect(archive).resolves.toBeUndefined()
})

it('deletes no card that came while the question was open', async () => {
  const client = await open()
  const { board, card, other, titlesIn } = someCard(client)
  const { boardContext, cardActions } = client.services
  boardContext.areAllDescendantsIncluded = boardContext.areArchivedIncluded = () => false
  // Chosen here, while the group has no cards, as when the question is put to the user. The card
  // moved in afterwards is not part of it, and handing over this earlier choice must spare it.
  const meant = cardActions.batchOfBoard(board, other)('delete')
  await promised<Card>((...ended) => cardActions.relocate(card, other, 0, ...ended))
  cardActions.batch(client.project, 'delete', {}, () => meant)
  await vi.waitFor(() => expect(titlesIn(other)).toEqual([card.title]))
})

it('changes all cards of a batch, chosen when it is sent', async () => {
  const { services, project } = await open()
  const { boardContext, cardActions, cardModelStore, cardStore } = services
  const board = cardStore
    .scopedByParent(project.top_level_card, false)
    .query()
    .toArray()
    .find((card) => card.nb_children > 1)!
  boardContext.areAllDescendantsIncluded = () => true
  boardContext.areArchivedIncluded = () => false
  const below = cardStore.scopedByParent(board, false, true)
  const field = cardModelStore.getProjectModel(project).attributes.find(({ name }) => name === 'Cost')!
  const { BatchAttributeGroup } = await import('./BatchAttributeGroup')
  // Gets the function instead of a finished list, so the cards are chosen when the batch is sent.
  const fields = new BatchAttributeGroup(project, [field], cardActions.batchOfBoard(board))
  await promised<void>((...ended) => fields.setObjAttribute({}, field, 4711, ...ended))
  const holders = () =>
    cardStore.query(({ attributes }) => attributes.some(({ value }) => value === 4711)).pluck('id')
  // Both lists are sorted in the same way, so only membership counts: each card below the board
  // holds the value, and no other card does.
  await vi.waitFor(() => expect(holders().sort()).toEqual(below.query().pluck('id').sort()))
})
