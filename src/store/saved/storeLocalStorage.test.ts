/*
 * Runs stores against an in-memory IndexedDB and checks what ends up in it, what comes back, and
 * when. A test changes a store, lets the faked delay pass with `written`, and compares the
 * database or a newly built store with what should have been kept. The stores share module state,
 * such as the item of a key, so the tests that need separate tabs or a broken database load the
 * modules afresh. Time moves only when a test advances it, while database events run in real turns
 * of the event loop.
 */
import 'fake-indexeddb/auto'
import { clear, createStore, entries, keys, set } from 'idb-keyval'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import {
  session,
  Store,
  storeBuilder,
  StoreLocalStorageMixin,
  StoreQuery,
  StoreRegistry,
  type StoredRecord,
} from '@/store'
import { StoreLocalStorage } from './storeLocalStorage'

interface Card extends StoredRecord {
  title?: string
  project_id?: number
}

class ViewStore extends Store<Card> {
  override typeName = 'view'
}

/**
 * Does not keep its own list, so whatever these tests find of it in the database comes from
 * snapshots of its scoped views.
 */
class CardStore extends Store<Card> {
  override typeName = 'card'
  override enableLocalStorage = false
  override localStorageScopedKey = true
}

// Has to run before the first `build`: the tests pass plain classes and still expect
// `whenRestored` and saving.
storeBuilder.registerDefaultMixin(StoreLocalStorageMixin)

const database = createStore('StoreV1', 'records')
/**
 * Object keys are texts, so a snapshot's `[key, id]` becomes "key,id" here, with a single record
 * as its value instead of a list.
 */
const saved = async () => Object.fromEntries(await entries<string, Card[]>(database))
/** What the database holds once every write that waits has been made. */
const written = async () => {
  // As long as the delay before a write, so a timer set just before this call fires too.
  vi.advanceTimersByTime(1000)
  // The timer only starts the write. Its requests and their transaction need further turns, which
  // the real `setImmediate` gives them.
  for (let turn = 0; turn < 400; turn++) await new Promise((resolve) => setImmediate(resolve))
  return saved()
}
const titles = (store: Store<Card>) => store.query().pluck('title')

beforeEach(async () => {
  // Nothing else may be faked: `written` waits on `setImmediate` and would hang.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await clear(database)
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

describe('a store that is kept', () => {
  // The timer fires during the hold, but `write` returns early and keeps what waits. The release
  // sets a new timer, and the records are asked for only when it fires: record 2 is gone by then
  // and is never written.
  it('writes nothing while writes are held, and afterwards what it then holds', async () => {
    const store = storeBuilder.build(ViewStore)
    await store.whenRestored()
    const release = StoreLocalStorage.holdWrites()
    store.insertMany([{ id: 1 }, { id: 2 }])
    store.removeAll({ id: 2 })
    expect(await written()).toEqual({})
    release()
    expect(await written()).toMatchObject({ 'view-store': [{ id: 1 }] })
  })

  it('is written once, a second after the last of many changes, and read when it is made', async () => {
    const store = storeBuilder.build(ViewStore)
    await store.whenRestored()
    store.insert({ id: 1, title: 'One' })
    await vi.advanceTimersByTimeAsync(900)
    store.insertMany([{ id: 2 }, { id: 3 }])
    store.update({ id: 2, title: 'Two' })
    // The changes at 900 ms restart the timer, so it is due at 1900 ms. The clock now shows 1800
    // ms, and a timer left from the first insert would have written at 1000 ms.
    await vi.advanceTimersByTimeAsync(900)
    expect(await saved()).toEqual({})
    expect((await written())['view-store']!.map(({ title }) => title)).toEqual(['One', 'Two', undefined])

    const next = storeBuilder.build(ViewStore)
    // Inserted before the saved records have arrived, and replaced by them. The listener is added
    // after it, so that it can hear only the restoring, which has to be silent.
    next.insert({ id: 9, title: 'Too early' })
    const heard = vi.fn()
    next.on(['inserted', 'changed'], heard)
    await next.whenRestored()
    expect(titles(next)).toEqual(['One', 'Two'])
    expect(heard).not.toHaveBeenCalled()
  })

  it('can become one that lives in memory only, without its listeners', async () => {
    const store = storeBuilder.build(ViewStore)
    await store.whenRestored()
    const heard = vi.fn()
    store.on('changed', heard)
    store.insert({ id: 1 })
    // Forgets the calls of the first insert, so that the last check counts only what comes after
    // the reset. The write which that insert left waiting must be dropped as well.
    heard.mockClear()
    store.resetWithoutLocalStorage()
    store.insert({ id: 2 })
    expect(await written()).toEqual({})
    expect(heard).not.toHaveBeenCalled()
  })
})

describe('snapshots of a view', () => {
  it('have a key of their scope, and bring back what the store lacks', async () => {
    const store = storeBuilder.build(CardStore)
    const view = store.scoped({ is_template: StoreQuery.isFalsy, project_id: 42 } as object)
    store.insertMany([
      { id: 1, title: 'Old', project_id: 42 },
      { id: 2, title: 'Gone', project_id: 42 },
      { id: 3 },
    ])
    view.createSnapshot()
    view.createSnapshot()
    await written()
    // Record 3 has no project and lies outside the scope, so two keys are expected. The key is
    // spelled out because a changed one would no longer find snapshots saved under it.
    expect(await keys(database)).toEqual([1, 2].map((id) => ['card-store--2023875297', id]))

    const restoring = view.restoreSnapshot()
    // The store is emptied while the snapshot is still being read, and the late answer must not
    // fill it again.
    store.clear()
    await restoring
    expect(store.count()).toBe(0)

    store.insert({ id: 1, title: 'New', project_id: 42 })
    await view.restoreSnapshot()
    // Record 1 is in the store already and keeps "New" over the saved "Old"; only the lacking
    // record 2 is brought back.
    expect(titles(store)).toEqual(['New', 'Gone'])

    // One that still waits to be written counts already.
    store.update({ id: 2, title: 'Newer' })
    view.createSnapshot()
    view.removeAll()
    await view.restoreSnapshot()
    expect(titles(store)).toEqual(['New', 'Newer'])

    // What was changed elsewhere.
    view.removeAll()
    await view.amendSnapshot((records) => records.map((one) => ({ ...one, title: `${one.title}!` })))
    await written()
    // Builds on the first change: "New!" and "Newer!" are saved, the filter leaves record 2, and
    // its single mark shows that the first change was applied once.
    await view.amendSnapshot((records) => records.filter(({ id }) => id === 2))
    await view.restoreSnapshot()
    expect(titles(store)).toEqual(['Newer!'])
  })

  it('write only what has changed, and come back whole however long they are', async () => {
    const open = () => storeBuilder.build(CardStore).scoped({ project_id: 7 })
    const first = open()
    // More than two slices of 100: reading takes 100, 100 and 50, and the short slice ends the
    // loop.
    first.insertMany(Array.from({ length: 250 }, (_, id) => ({ id: id + 1, project_id: 7 })))
    first.createSnapshot()
    await written()

    const second = open()
    await second.restoreSnapshot()
    // Set up only now, so that the 250 puts of the first snapshot do not count.
    const put = vi.spyOn(IDBObjectStore.prototype, 'put')
    second.update({ id: 200, title: 'Changed' })
    second.removeById(5)
    second.createSnapshot()
    await written()
    // Record 200 is put, record 5 leaves through `delete`, and the other 248 still have the
    // revision they were read with.
    expect(put).toHaveBeenCalledTimes(1)

    const third = open()
    await third.restoreSnapshot()
    expect([third.count(), third.exists(5), third.get(200).title]).toEqual([249, false, 'Changed'])
  })
})

describe('emptying everything', () => {
  it('leaves no record in memory or in the database, whatever listeners save meanwhile', async () => {
    const views = StoreRegistry.register('viewStore', storeBuilder.build(ViewStore))
    const cards = StoreRegistry.register('cardStore', storeBuilder.build(CardStore))
    await StoreRegistry.whenRestored()
    const page = cards.scoped({ project_id: 42 })
    // An open board saves its cards whenever anything changes.
    views.on('changed', () => page.createSnapshot())
    cards.insert({ id: 1, project_id: 42 })
    views.insert({ id: 1 })

    // From here until `clearAll`, `persist` ignores calls. The listener's snapshots and the late
    // update below therefore leave nothing behind that could be written afterwards.
    await StoreLocalStorage.clear()
    expect(await written()).toEqual({})
    views.update({ id: 1, title: 'Late' })
    expect(await written()).toEqual({})
    StoreRegistry.clearAll()
    expect([views.count(), cards.count()]).toEqual([0, 0])
    // Compares the records and not the keys, as an emptied store may save an empty list under its
    // key.
    expect(Object.values(await written()).flat()).toEqual([])

    views.insert({ id: 2 })
    expect((await written())['view-store']).toHaveLength(1)
  })

  it('begins with the sign-out, after which nothing is written that waited before', async () => {
    const views = storeBuilder.build(ViewStore)
    await views.whenRestored()
    views.insert({ id: 1 })
    // The insert's timer is still waiting here, and `written` then moves the clock past the time
    // it was due.
    await session.end()
    expect(await written()).toEqual({})
  })
})

it('tabs keep what each of them alone has saved', async () => {
  const openTab = async () => {
    // Gives each tab its own items, revisions and stores, as separate pages have, while the global
    // database stays the same for all of them.
    vi.resetModules()
    const { Store, storeBuilder, StoreLocalStorageMixin } = await import('@/store')
    const store = storeBuilder.build(Store<Card>, StoreLocalStorageMixin)
    Object.assign(store, { typeName: 'view', savesAtOnce: true })
    await store.whenRestored()
    return store
  }
  const first = await openTab()
  first.insertMany([{ id: 1, title: 'Old' }, { id: 2 }])
  await written()
  const second = await openTab()
  first.update({ id: 1, title: 'New' })
  first.insert({ id: 3, title: 'Of the first' })
  await written()
  // The second tab has not read the first one's latest changes. Writing its whole list would bring
  // back "Old" and lose record 3, so it may write only record 4 and the removal of record 2.
  second.insert({ id: 4, title: 'Of the second' })
  second.remove({ id: 2 })
  await written()
  expect(titles(await openTab())).toEqual(['New', 'Of the first', 'Of the second'])
})

it('a page that is blocked at its start still finds what was saved', async () => {
  await set('view-store', [{ id: 1, title: 'Kept' }], database)
  const store = storeBuilder.build(ViewStore)
  const restored = store.whenRestored()
  // All at once: no answer can be heard in between.
  vi.advanceTimersByTime(5000)
  await restored
  expect(titles(store)).toEqual(['Kept'])
})

it('one call that is late costs its answer, and nothing after it', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  // An empty object never reports success or failure, so this one read gets no answer. The next
  // `get` is real again.
  vi.spyOn(IDBObjectStore.prototype, 'get').mockReturnValueOnce({} as IDBRequest)
  const store = storeBuilder.build(ViewStore)
  const restored = store.whenRestored()
  await vi.advanceTimersByTimeAsync(3000)
  await restored
  store.insert({ id: 1, title: 'Kept' })
  await written()

  const next = storeBuilder.build(ViewStore)
  await next.whenRestored()
  expect(titles(next)).toEqual(['Kept'])
})

it.each([
  ['missing', () => vi.stubGlobal('indexedDB', undefined)],
  ['silent', () => vi.stubGlobal('indexedDB', { open: () => ({}) })],
])('a database that is %s costs one line on the console', async (_, breakDatabase) => {
  vi.resetModules()
  breakDatabase()
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { Store, storeBuilder, StoreLocalStorageMixin } = await import('@/store')
  // Two keys mean two items, so the reads and writes of both stores fail separately, and still
  // only one warning may appear.
  const stores = ['a', 'b'].map((key) => {
    const store = storeBuilder.build(Store<Card>, StoreLocalStorageMixin)
    store.localStorageKey = key
    return store
  })
  const restored = Promise.all(stores.map((store) => store.whenRestored()))
  await vi.advanceTimersByTimeAsync(3000)
  await restored
  for (const store of stores) store.insert({ id: 1 })
  await vi.advanceTimersByTimeAsync(5000)
  expect(stores[0]!.count()).toBe(1)
  expect(warn).toHaveBeenCalledTimes(1)
  // `restoreAllMocks` does not bring back stubbed globals, and later tests need the real database.
  vi.unstubAllGlobals()
  warn.mockRestore()
})
