/*
 * Drives a loader against a pretend server that leaves each request open until a test answers it,
 * so a test decides what happens in between: news, a clear, a sign-out or a second question.
 * Requests are collected in the order they are sent, and tests pick them by index. The store, the
 * loader and that list are renewed before each test. The import below installs an in-memory
 * `indexedDB` globally, so it stands ahead of the store modules.
 */
import 'fake-indexeddb/auto'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import {
  outdateRequests,
  session,
  Store,
  StoreLoader,
  StoreRegistry,
  type LoadAction,
  type LoadFailure,
  type StoredRecord,
} from '.'

interface Card extends StoredRecord {
  title?: string
}

class CardStore extends Store<Card, CardLoader> {
  override typeName = 'card'
  override enableLocalStorage = false
}

/** Requests that wait for their answer, and an action of the server that makes them. */
const requests: { params: object; answer: (data: unknown, nextPage?: string) => void; fail: () => void }[] =
  []
/**
 * Its `status` is what makes `silently` keep quiet about it.
 */
const failure = { status: 500, data: { error: 'Broken' } } as LoadFailure
const action = (name: string): LoadAction<object> => ({
  __name__: name,
  prepare: (params) => ({
    get: (success, fail) =>
      requests.push({
        params,
        // The loader reads only the second argument. Without `nextPage` the header is null, which
        // ends a paged load.
        answer: (data, nextPage) => success(data, { data, headers: () => nextPage ?? null }),
        fail: () => fail(failure),
      }),
  }),
})
const getCard = action('get_card')
const listCards = action('list_cards')

class CardLoader extends StoreLoader<CardStore> {
  get = this._getter((access, id: number) => access(id, getCard, { id }))
}

let store: CardStore
let loader: CardLoader
/**
 * Pending promise callbacks run before `setImmediate` fires, so an answer has passed through the
 * loader's chain of awaits by then.
 */
const settled = () => new Promise((resolve) => setImmediate(resolve))

beforeEach(() => {
  requests.length = 0
  store = new CardStore()
  loader = new CardLoader(store)
})
afterEach(() => StoreRegistry.stores.clear())

describe('one record', () => {
  it('comes from the store when it is there', async () => {
    const card = store.insert({ id: 5, title: 'Old' })
    expect(await loader.get(5)).toBe(card)
    expect(requests).toEqual([])

    const loaded = loader.get.load(5)
    requests[0]!.answer({ id: 5, title: 'New' })
    expect(await loaded).toBe(card)
    expect(card.title).toBe('New')
  })

  it('is asked for once while many wait, and each hears of a failure', async () => {
    const waiting = Promise.allSettled([5, 5, 6, 6].map((id) => loader.get.load(id)))
    // No waiting is needed here: `load` runs synchronously as far as sending the request.
    expect(requests.map(({ params }) => params)).toEqual([{ id: 5 }, { id: 6 }])
    requests[0]!.answer({ id: 5 })
    requests[1]!.fail()
    const outcomes = await waiting
    const found = { status: 'fulfilled', value: store.get(5) }
    const failed = { status: 'rejected', reason: failure }
    expect(outcomes).toEqual([found, found, failed, failed])

    // A settled request leaves the shared table, even after a failure, so this one is sent anew as
    // the third.
    void loader.get.load(6)
    expect(requests).toHaveLength(3)
  })

  it('that nobody waits for may fail in silence, unless the fault is ours', async () => {
    const report = vi.spyOn(console, 'error').mockReturnValue()
    void loader.get.load(5)
    requests[0]!.fail()
    await settled()
    expect(report).not.toHaveBeenCalled()
    void loader.get.load(6)
    // Storing null throws an error without a `status`, which `silently` reports.
    requests[1]!.answer(null)
    await settled()
    expect(report).toHaveBeenCalledOnce()
    report.mockRestore()
  })

  it.each([
    ['news', outdateRequests],
    ['a clear', () => store.clear()],
  ])('is asked for once more after %s, when the older answer is in', async (_, outdate) => {
    void loader.get.load(5)
    outdate()
    // The first of these finds an outdated request and queues one behind it; the second shares the
    // queued one. That makes two requests for three calls, and `requests[1]` exists only once the
    // first is answered.
    const later = [loader.get.load(5), loader.get.load(5)]
    requests[0]!.answer({ id: 5, title: 'Old' })
    await settled()
    requests[1]!.answer({ id: 5, title: 'New' })
    await Promise.all(later)
    expect([store.get(5).title, requests.length]).toEqual(['New', 2])
  })
})

describe('lists', () => {
  it('are stored page by page, each with one "changed"', async () => {
    const changed = vi.fn()
    store.on('changed', changed)
    loader.remoteServiceDataProperty = 'items'
    const all = loader._loadPages(listCards, { project: 1 })
    requests[0]!.answer({ items: [{ id: 1 }, { id: 2 }] }, '2')
    // Page 2 is asked for only after page 1 has been stored.
    await settled()
    requests[1]!.answer({ items: [{ id: 3 }] })
    expect(await all).toEqual(store.query().toArray())
    expect(requests.map(({ params }) => params)).toEqual([
      { project: 1, page: 1 },
      { project: 1, page: '2' },
    ])
    expect(changed).toHaveBeenCalledTimes(2)
  })
})

describe('an answer', () => {
  it('waits until the saved records are in, so that they cannot take its place', async () => {
    let restored = () => {}
    const views = StoreRegistry.register('viewStore', new Store<Card>())
    vi.spyOn(views, 'whenRestored').mockReturnValue(new Promise((resolve) => (restored = resolve)))
    void loader.get.load(5)
    requests[0]!.answer({ id: 5 })
    await settled()
    expect(store.count()).toBe(0)
    restored()
    await settled()
    expect(store.count()).toBe(1)
  })

  it('to a question from before the sign-out is dropped', async () => {
    const settle = vi.fn()
    void loader.get.load(5).finally(settle)
    void loader._loadMany(listCards, {}).finally(settle)
    await session.end()
    requests[0]!.answer({ id: 5 })
    // Even a failure is swallowed, so neither `finally` runs.
    requests[1]!.fail()
    await settled()
    expect([store.count(), settle.mock.calls]).toEqual([0, []])

    // The same question would otherwise join the old promise, which never settles; a new session
    // starts with an empty table.
    void loader.get.load(5)
    expect(requests).toHaveLength(3)
  })
})
