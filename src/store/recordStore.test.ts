/*
 * Checks `RecordStore` from outside, through a small card class, by what queries return and what
 * listeners hear. Four groups cover the identity of records, the timing of events, scoped views
 * over a root, and locks together with the bounds of a move. Tests that need a store build their
 * own, so no records or listeners carry over, and they begin to listen after filling it.
 */
import { describe, expect, it, vi } from 'vitest'
import { computeMoveBounds, RecordStore, StoreError, StoreNotFoundError, StoreQuery, type Changes } from '.'

interface Card {
  id: number | string
  title?: string
  project?: number
  position?: number
}

class CardStore extends RecordStore<Card> {
  override typeName = 'card'
  override indexProperties = ['project'] as const

  scopedByProject(project: number) {
    return this.scoped({ project })
  }

  /**
   * Also reached by `upsert` of a held id and by writes on a view, which end in the root's own
   * method. A title that comes in `props` is applied later and stays untrimmed, as does an
   * inserted one.
   */
  override update(card: Partial<Card>, props?: Changes<Card> | null, specifier?: unknown): Card {
    return super.update({ ...card, title: card.title?.trim() }, props, specifier)
  }
}

/** Everything that the listeners of a store hear, as text. */
function hear(store: RecordStore<Card>): string[] {
  const heard: string[] = []
  for (const name of ['inserted', 'updated', 'removed'] as const) {
    // A missing detail joins as empty text, and `trim` takes off the space it leaves: `inserted
    // 1`, but `updated 8 why`.
    store.on(name, (card, detail) => heard.push([name, card.id, detail].join(' ').trim()))
  }
  for (const name of ['cleared', 'changed'] as const) store.on(name, () => heard.push(name))
  return heard
}

const filled = (...cards: Card[]) => {
  const store = new CardStore()
  store.insertMany(cards)
  return store
}

describe('records', () => {
  it('are one object per id, found by the text of the id', () => {
    const store = filled({ id: 5, title: 'Old' })
    const card = store.get(5)
    // The id is held, so this becomes an update: the title is copied first, then the function gets
    // the current position. That is undefined, so the default 4 applies and gives 5.
    store.upsert({ id: 5, title: 'New ' }, { position: (position = 4) => position + 1 })
    expect(card).toEqual({ id: 5, title: 'New', position: 5, __type__: 'card' })
    expect(store.get('5')).toBe(card)
    expect(store.tryGet(6)).toBeNull()
    expect(() => store.get(6)).toThrow(new StoreNotFoundError('Object "6" not found in card'))
    expect(() => store.insert({ id: '5' })).toThrow(new StoreError('Duplicate id "5" in card'))
    expect(() => store.update({ id: 6, title: 'Lost' })).toThrow(StoreNotFoundError)
    expect(() => store.remove({ id: 6 })).toThrow('Object does not exist')
  })

  it('without an id get one that is free, and keep their object and place when the server names them', () => {
    const store = filled({ id: 'auto-1' })
    const card = store.insert({ title: 'Draft' })
    store.insert({ title: 'Second' })
    // `auto-1` is taken, so the numbering goes from `auto-0` to `auto-2`.
    expect(store.query().pluck('id')).toEqual(['auto-1', 'auto-0', 'auto-2'])

    // A list brought the saved card before the answer to its creation came.
    store.insert({ id: 77, title: 'Draft', project: 1 })
    store.updateById('auto-0', { id: 77, title: 'Saved', project: 1 })
    expect(store.get(77)).toBe(card)
    expect(store.exists('auto-0')).toBe(false)
    // `pluck` leaves out the first card, which has no title.
    expect(store.query().pluck('title')).toEqual(['Saved', 'Second'])
    expect(store.query({ project: 1 }).toArray()).toEqual([card])
  })

  it('replace those of the same id where a store drops duplicates', () => {
    const store = new CardStore()
    store.dropDuplicates = true
    store.insertMany([{ id: 1 }, { id: 2 }])
    const heard = hear(store)
    store.insert({ id: 1, title: 'Newer' })
    // The old record is taken out of the data directly, not through `remove`, so no `removed` is
    // heard. The new one goes to the end.
    expect(store.query().pluck('id')).toEqual([2, 1])
    expect(heard).toEqual(['inserted 1', 'changed'])
  })
})

describe('events', () => {
  it('come after each change, or once for each record at the end of a transaction', () => {
    const store = filled({ id: 8 })
    const heard = hear(store)
    store.update({ id: 8 }, null, 'why')
    expect(heard.splice(0)).toEqual(['updated 8 why', 'changed'])

    store.transaction(() => {
      store.insert({ id: 7 })
      store.update({ id: 7 }, null, 'first')
      store.updateMany([{ id: 7 }], null, 'second')
      store.removeById(8)
      expect(heard).toEqual([])
    })
    // Both updates of 7 become one event with the specifier of the first; `second` is dropped.
    expect(heard.splice(0)).toEqual(['inserted 7', 'updated 7 first', 'removed 8', 'changed'])

    // The error reaches the caller, yet the insert made before it is still announced.
    expect(() =>
      store.transaction(() => {
        store.insert({ id: 9 })
        throw new Error('Half way')
      }),
    ).toThrow('Half way')
    // An empty list returns before a transaction is opened, so it adds no `changed`.
    store.upsertMany([])
    store.clear()
    expect(heard).toEqual(['inserted 9', 'changed', 'cleared', 'changed'])
  })

  it('of one record can be followed, beginning with the record as it is', () => {
    const store = filled({ id: 1 }, { id: 2 })
    const heard = vi.fn()
    const off = store.watch(1, 'updated', heard)
    store.update({ id: 1 }, null, 'why')
    store.update({ id: 2 })
    off()
    store.update({ id: 1 })
    expect(heard.mock.calls).toEqual([[store.get(1)], [store.get(1), 'why', 'updated']])
  })

  it('of one record are still heard when it gets another id', () => {
    const store = filled({ id: 'new' })
    const heard = vi.fn()
    // `false` leaves out the opening call, so the two calls counted below are the change of id and
    // the update after it.
    store.watch(store.get('new'), 'updated', heard, false)
    store.updateById('new', { id: 7 })
    store.update({ id: 7 })
    expect(heard).toHaveBeenCalledTimes(2)
  })

  it('reach a screen in its next update, until it ends', () => {
    const store = filled({ id: 1 })
    const updates: (() => void)[] = []
    const endings: (() => void)[] = []
    const screen = {
      nextUpdate: (update: () => void) => updates.push(update),
      whenEnded: (step: () => void) => (endings.push(step), () => {}),
    }
    const heard = vi.fn()
    store.watchForScreen(screen, 1, heard)
    store.watchAllForScreen(screen, heard, false)
    expect(heard).toHaveBeenCalledTimes(1)
    store.update({ id: 1 })
    expect(heard).toHaveBeenCalledTimes(1)
    updates.splice(0).forEach((update) => update())
    // One opening call, then one from each of the two watches.
    expect(heard).toHaveBeenCalledTimes(3)
    endings.forEach((end) => end())
    store.update({ id: 1 })
    expect(updates).toEqual([])
  })
})

describe('views', () => {
  it('show the records of their scope, with all operations of the store', () => {
    const store = filled({ id: 1, project: 1, position: 5 }, { id: 2, project: 2 }, { id: 3, project: 1 })
    const view = store.scopedByProject(1).scoped({ position: StoreQuery.isDefined })
    expect(view.query().pluck('id')).toEqual([1])
    // Filters add up: a record would need project 1 and 2 at once.
    expect(view.scopedByProject(2).count()).toBe(0)
    expect([view.exists(3), view.root.exists(3)]).toEqual([false, true])
    // `removeById` looks the record up in the view first, and card 3 has no position.
    expect(() => view.removeById(3)).toThrow(StoreNotFoundError)
  })

  it('write to the root, and hear only of records in their scope', () => {
    const store = filled({ id: 1, project: 1 })
    const view = store.scopedByProject(1)
    const heard = hear(view)
    view.insert({ id: 2, project: 2 })
    view.update({ id: 2, title: ' Moved ', project: 1 })
    view.update({ id: 1, project: 2 })
    // The scope is judged after the change: card 2 is heard once it enters project 1, while card
    // 1, on leaving, gives a bare `changed`.
    expect(heard).toEqual(['changed', 'updated 2', 'changed', 'changed'])
    expect(store.get(2).title).toBe('Moved')

    // Card 2 is now the one in view, so it makes way for 4; card 1 has moved to project 2 and
    // stays.
    view.replace([{ id: 4, project: 1 }])
    expect(store.query().pluck('id')).toEqual([1, 4])
    view.removeAllNotMatching([])
    expect(store.query().pluck('id')).toEqual([1])
  })

  it('can hold what another store refers to at the time', () => {
    const types = filled({ id: 3 })
    const cards = filled({ id: 1, position: 3 }, { id: 2, position: 4 })
    const view = cards.join('position', types)
    // Too late for the view: `join` has already read the ids, so its filter holds 3 alone.
    types.insert({ id: 4 })
    expect(view.query().pluck('id')).toEqual([1])
  })
})

describe('locks', () => {
  it('let writers of one record wait for each other', () => {
    const store = filled({ id: 1 })
    const card = store.get(1)
    const heard: string[] = []
    store.on(['locked', 'unlocked'], () => heard.push(store.isLocked(card) ? 'locked' : 'unlocked'))
    store.unlocked(card, () => heard.push('free'))
    const lock = store.lock(card)
    expect(store.scopedByProject(1).lock(card)).toBe(lock)
    store.unlocked(card, (_, result) => {
      heard.push(`after ${String(result)}`)
      // The id is freed before those who wait are called, so this takes a new lock instead of
      // joining the released one. The second `success` below leaves it alone.
      store.lock(card)
    })
    lock.success('x')
    lock.success('again')
    expect(heard).toEqual(['free', 'locked', 'locked', 'unlocked', 'unlocked', 'after x', 'locked'])
    expect(store.isLocked(card)).toBe(true)
  })

  it('that fail leave the record free and nobody called', () => {
    const store = filled({ id: 1 })
    const waiting = vi.fn()
    const lock = store.lock(store.get(1), waiting)
    // `wrap` keeps the error from the caller and gives up the lock.
    lock.wrap(() => {
      throw new Error('No')
    })
    expect(store.isLocked(store.get(1))).toBe(false)
    expect(waiting).not.toHaveBeenCalled()
  })

  // Moving from 1 to 3 lowers positions 2 and 3 by one; moving back raises 1 and 2. An unchanged
  // position gives an empty range, lower 2 above upper 1. Null as start or end leaves the range
  // open upwards.
  it.each([
    [1, 3, { shift: -1, lower: 2, upper: 3 }],
    [3, 1, { shift: 1, lower: 1, upper: 2 }],
    [2, 2, { shift: 1, lower: 2, upper: 1 }],
    [null, 2, { shift: 1, lower: 2, upper: null }],
    [2, null, { shift: -1, lower: 2, upper: null }],
  ])('moving from %s to %s shifts %o', (from, to, bounds) => {
    expect(computeMoveBounds(from, to)).toEqual(bounds)
  })
})
