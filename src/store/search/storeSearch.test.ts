/*
 * Checks searching at three levels: the title index alone, searches in memory that combine it with
 * tags and matchers, and searches answered by a server. The in-memory tests also count matcher
 * calls, because results are cached per filter and record and must be dropped exactly when a text
 * or record changes. The server tests hold back the answers and settle them by hand, which lets
 * them arrive late or fail.
 */
import { describe, expect, it, vi } from 'vitest'
import {
  extractRegexpFromString,
  extractTagsFromString,
  extraxtRegexpFiltersFromString,
  RemoteStoreSearch,
  Store,
  StoreSearch,
  StoreSearchMixin,
  StoreTextIndexMixin,
} from '@/store'

interface Card {
  id: number | string
  title: string
  state?: string
}

class CardStore extends StoreSearchMixin(StoreTextIndexMixin(Store<Card>)) {
  /**
   * Tag values arrive as a list, since a tag may occur several times: "state:open" gives
   * `['open']`, of which this matcher reads the first.
   */
  override searchOptions = {
    autoTags: true,
    matchers: { state: (card: object, [state]: string[]) => (card as Card).state === state },
  }
}

const makeStore = () => {
  const store = new CardStore()
  store.insertMany([
    { id: 1, title: 'Fix the login page', state: 'open' },
    { id: 2, title: 'Login with a phone', state: 'done' },
    { id: 3, title: 'Paint the fence', state: 'open' },
  ])
  return store
}

describe('the title index', () => {
  it('follows every change of the store', () => {
    const cards = makeStore()
    // The index answers ids as texts, and sorting keeps the checks independent of their order.
    const found = (text: string) => cards.textIndex.search(text).sort()
    expect(found('log')).toEqual(['1', '2'])
    expect(found('login fix')).toEqual(['1'])

    cards.update({ id: 3, title: 'Login again' })
    // A changed id has to move the entry: "1" must vanish from the index and "9" appear.
    cards.updateById(1, { id: 9 })
    cards.removeById(2)
    expect(found('login')).toEqual(['3', '9'])
    cards.clear()
    expect(found('login')).toEqual([])
  })

  it('finds what people type, tags included, and follows the store when asked to', () => {
    const cards = makeStore()
    expect(cards.search('state:open fix').map(({ id }) => id)).toEqual([1])
    const search = cards.createSearch('fence', true)
    const card = cards.get(1)
    // This also caches `false` for record 1. Without the binding to the store, the same answer
    // would come back after the update.
    expect(search.match(card)).toBe(false)
    cards.update({ id: 1, title: 'Mend the fence' })
    expect(search.match(card)).toBe(true)
  })
})

describe('a search in memory', () => {
  it('reads tags, patterns and free text, and judges each record once until it changes', () => {
    const store = makeStore()
    const stateMatcher = vi.fn((card: Card, states: string[]) => states.includes(card.state ?? ''))
    const search = new StoreSearch<Card>(
      {
        autoTags: true,
        discardTags: ['due'],
        ignoreTextChars: ['@'],
        extractors: [(text, filters) => extraxtRegexpFiltersFromString(/#(\d+)/g, 'ids', text, filters)],
        matchers: { state: stateMatcher, ids: (card, ids: string[]) => ids.includes(String(card.id)) },
      },
      store.textIndex,
    )
    search.clearCacheBindToStore(store)
    const heard = vi.fn()
    search.on(heard, false)
    const found = (text: string) =>
      search
        .set(text)
        .filter(store.query())
        .map(({ id }) => id)

    // `due` is discarded and "@" dropped, which leaves "login" for the index. It finds 1 and 2,
    // and of these only 1 is open.
    expect(found('state:open due:today @login')).toEqual([1])
    expect(found('state:open')).toEqual([1, 3])
    expect(found('state:open #3')).toEqual([3])
    // Three records, one call each: the `state` filter is equal in all three texts, so its results
    // outlive the changes of the others.
    expect(stateMatcher).toHaveBeenCalledTimes(3)
    store.update({ id: 3, state: 'done' })
    expect(search.filter(store.query())).toEqual([])
    // No matcher has this name, so nothing matches. A plain lookup would find the `constructor`
    // that objects inherit, and calling it would let every record through.
    expect(found('constructor:x')).toEqual([])

    heard.mockClear()
    expect(found('  ')).toEqual([1, 2, 3])
    expect(heard).toHaveBeenCalledTimes(1)
  })

  it('takes what it found out of the text', () => {
    const text = 'by:"Ann Lee" by:bob Due:Today fix login'
    // Only the finds are cut out, so the blanks around them stay and the rest keeps its capitals.
    expect(extractRegexpFromString(/by:("[^"]*"|\S+)/g, text)).toEqual({
      results: ['ann lee', 'bob'],
      out: '  Due:Today fix login',
    })
    // `\w` does not match the quote, so "bob" is the one find here, answered as a text and not as
    // a list.
    expect(extractRegexpFromString(/by:(\w+)/g, text, false).results).toBe('bob')
    expect(extractTagsFromString('Due:Today is:x fix', ['is'])).toEqual({
      results: { due: ['today'] },
      out: ' is:x fix',
    })
  })
})

describe('a search on the server', () => {
  it('shows the answer to the newest text only', async () => {
    type Answer = { resolve: (ids: number[]) => void; reject: (reason: unknown) => void }
    // Keeps the two ends of each promise by its text, so that a test can settle them in any order.
    const answers: Record<string, Answer> = {}
    const search = new RemoteStoreSearch<Card>(
      (text) => new Promise((resolve, reject) => (answers[text] = { resolve, reject })),
    )
    const found = () => search.filter(makeStore().query()).map(({ id }) => id)

    const old = search.set('a')
    const current = search.set('ab')
    answers.a!.reject('abort')
    await old
    // The aborted search returns without touching the results, and the count of running ones falls
    // from 2 to 1. Until the first answer nothing is restricted.
    expect([search.isRunning(), found()]).toEqual([true, [1, 2, 3]])
    answers.ab!.resolve([1, 3])
    await current
    expect([search.isRunning(), found()]).toEqual([false, [1, 3]])

    const failing = search.set('abc')
    answers.abc!.reject(new Error('Broken'))
    await failing
    // An error other than "abort" counts as an answer without ids, so no record matches.
    expect(found()).toEqual([])

    const late = search.set('x')
    // Raises the turn, so the answer `[2]` that comes afterwards belongs to an old text and is
    // ignored.
    search.reset()
    answers.x!.resolve([2])
    await late
    expect(found()).toEqual([1, 2, 3])
  })
})
