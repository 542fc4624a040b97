/*
 * Checks queries from filter to result list against four cards in one shared store. A filter picks
 * records by index lookup, by matchers or by a function, and the tests compare the ids that come
 * back, in order. Further tests feed hand-made records straight to the result list, to pin down
 * sorting and grouping. No test changes the shared store; the one about updates fills a store of
 * its own.
 */
import { describe, expect, it } from 'vitest'
import { RecordStore, StoreQuery, StoreResults, type Meta } from '.'

interface Card {
  id: number
  title?: string | null
  parent?: number | string | null
  archived?: boolean
  tags?: string[]
  owner?: { id: number; name?: string } | null
  groups?: { id: number; position: number }[]
}

class CardStore extends RecordStore<Card> {
  /**
   * A plain value for one of these is looked up; a matcher function, or any other property, is
   * tested record by record.
   */
  override indexProperties = ['parent', 'archived'] as const
}

const store = new CardStore()
store.insertMany([
  { id: 1, title: 'Big Rock', parent: 5, archived: false, tags: ['a', 'b'], owner: { id: 7, name: 'Ann' } },
  { id: 2, title: 'small', parent: '5', archived: true, owner: null },
  { id: 3, title: null, parent: null, archived: false, tags: [], groups: [{ id: 9, position: 4 }] },
  { id: 4, archived: false, owner: { id: 8 }, groups: [{ id: 9, position: 2 }] },
])

/**
 * The position is written even without a membership, as undefined. That does no harm: what is
 * noted about a record that fails is dropped.
 */
const inGroup = (id: number) => (groups: Card['groups'], meta: Meta) => {
  const membership = groups?.find((group) => group.id === id)
  meta.position = membership?.position
  return !!membership
}

describe('filters', () => {
  // The matchers are static members that StoreQuery inherits.
  const is = StoreQuery

  // The lookup for parent 5 also finds '5', while any() with '2' passes over id 2. A plain
  // undefined matches nothing, even where the property is absent; isUndefined does.
  it.each([
    [{ title: 'small' }, [2]],
    [{ owner: undefined }, []],
    [{ parent: 5 }, [1, 2]],
    [{ parent: null }, [3]],
    [{ parent: 5, archived: true }, [2]],
    [{ parent: 5, title: 'small' }, [2]],
    [{ parent: 6 }, []],
    [(card: Card) => card.id > 2, [3, 4]],
    [{ id: is.any([1, 4, '2']) }, [1, 4]],
    [{ owner: is.objMatch({ id: is.any([7, 8]), name: is.isDefined }) }, [1]],
    [{ tags: is.arrayMatch('b') }, [1]],
    [{ groups: is.arrayOfObjMatch({ position: 2 }) }, [4]],
    [{ tags: is.not(is.contains('a')) }, [2, 3, 4]],
    [{ title: is.contains('Rock') }, [1]],
    [{ title: is.and(is.isTruthy, is.neq('small')) }, [1]],
    [{ title: is.or('small', is.isUndefined) }, [2, 4]],
    [{ owner: is.optional(is.isNull) }, [2, 3]],
    [{ title: is.notNull }, [1, 2]],
    [{ title: is.isFalsy }, [3, 4]],
    [{ title: is.matchStringFuzzy(' big rock ') }, [1]],
    [{ title: is.matchStringFuzzy('bigrock') }, [1]],
  ])('%o find %j', (filters, ids) => {
    expect(store.query(filters).pluck('id')).toEqual(ids)
  })

  it('of a view join those of a query, whose value for the same property counts', () => {
    const view = store.scoped({ parent: 5 }).scoped((card) => card.id < 4)
    expect(view.query({ archived: false }).pluck('id')).toEqual([1])
    // Null takes the place of 5; if both had to hold, no record would be left.
    expect(store.scoped({ parent: 5 }).query({ parent: null }).pluck('id')).toEqual([3])
  })

  it('follow changes of indexed properties', () => {
    const other = new CardStore()
    other.insertMany([
      { id: 1, parent: 1 },
      { id: 2, parent: 1 },
    ])
    other.update({ id: 1 }, { parent: 2 })
    other.update({ id: 1, parent: 1 })
    // Record 1 left the list for parent 1 and came back at its end, hence 2 before 1.
    expect(other.query({ parent: 1 }).pluck('id')).toEqual([2, 1])
    other.removeById(2)
    other.update({ id: 1, parent: undefined })
    expect(other.query({ parent: 1 }).length).toBe(0)
  })
})

describe('results', () => {
  const sorted = (records: object[], ...by: Parameters<StoreResults<object>['sortBy']>) =>
    new StoreResults(records).sortBy(...by).pluck('id')

  it('are sorted by keys, then by id, with missing and empty values last', () => {
    const records = [
      { id: 4, title: 'b' },
      { id: 3 },
      { id: 5, title: '' },
      { id: 2, title: 'B', owner: { age: 0 } },
      { id: 1, title: 'b', owner: { age: 30 } },
    ]
    expect(sorted(records, 'title')).toEqual([1, 4, 2, 3, 5])
    // The minus turns the whole comparison round, so missing titles come first; ties still go by
    // rising id.
    expect(sorted(records, '-title')).toEqual([3, 5, 2, 1, 4])
    // Age 0 counts as present and precedes 30.
    expect(sorted(records, ['owner.age', '-id'])).toEqual([2, 1, 5, 4, 3])
    const positions = [
      { id: 1, position: '10' },
      { id: 2, position: '9' },
    ]
    // As text, '10' sorts before '9'; the cast below compares 10 with 9.
    expect(sorted(positions, 'position')).toEqual([1, 2])
    expect(sorted(positions, 'position', true)).toEqual([2, 1])
  })

  it('know what matchers noted about each record', () => {
    // Sorting hands the notes on to the new list, so pluck can still read them by record id.
    const cards = store.query({ groups: inGroup(9) }).sortBy('meta:position')
    expect(cards.pluck(['id', 'meta:position', 'owner.id'])).toEqual([
      { id: 4, position: 2, 'owner.id': 8 },
      { id: 3, position: 4, 'owner.id': undefined },
    ])
  })

  it('are grouped by value, whole numbers first', () => {
    // Ids are the places in this list: 3 stands at 2 and 4.
    const results = new StoreResults([12, 'user', 3, undefined, 3].map((group, id) => ({ id, group })))
    expect(Object.entries(results.groupBy('group', 'id'))).toEqual([
      ['3', [2, 4]],
      ['12', [0]],
      ['user', [1]],
      ['undefined', [3]],
    ])
    expect(results.groupByCount('group')['3']).toBe(2)
  })

  it('fill the list that a screen holds', () => {
    // The array itself must stay the same, as its holder keeps the reference; card 4 makes way for
    // card 1.
    const target = [store.get(4)]
    store.query({ parent: 5 }).limit(1).replace(target)
    expect(target).toEqual([store.get(1)])
  })
})
