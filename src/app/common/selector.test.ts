/*
 * Drives a `Selector` over three pages, the middle one empty, and compares the selected item and
 * what the listeners heard. Every test starts with a new selector and an empty `heard`. The cases
 * go from moves between items to selected pages, which block those moves, then to pages that
 * change under a selection and to listeners tied to a screen.
 */
import { beforeEach, expect, test } from 'vitest'
import { Screen } from '@/app/screen'
import { Selector, SelectorError } from './selector'

/**
 * Shared by all tests, as results are compared by identity; `pages` builds new lists each time, so
 * changes to them don't carry over.
 */
const [a1, a2, a3, c1, c2] = ['a1', 'a2', 'a3', 'c1', 'c2'].map((name) => ({ name }))
const pages = () => [
  { group: 'A', items: [a1, a2, a3] },
  { group: 'B', items: [] },
  { group: 'C', items: [c1, c2] },
]
let selector: Selector<{ name?: string }>
let heard: string[]

function listen() {
  heard = []
  // An entry names the item, or the group when a page is selected.
  selector.on((item, page) => heard.push(`on ${item?.name ?? String(page?.group)}`))
  selector.onUnselect((item, page) => heard.push(`off ${item?.name ?? String(page?.group)}`))
}

beforeEach(() => {
  selector = new Selector<{ name?: string }>(pages())
  listen()
})

test.each([
  ['next', undefined, 1, a1],
  ['prev', undefined, 1, c2],
  ['prevPage', undefined, 1, a1],
  ['next', c2, 1, a1],
  ['prev', a1, 1, c2],
  ['next', a2, 5, c2],
  ['prev', a2, 5, a1],
  ['nextPage', a3, 1, c2],
  ['nextPage', c1, 1, a1],
  ['prevPage', a1, 1, c1],
] as const)('%s from %o by %i selects %o', (move, from, delta, to) => {
  // A long step stops at the end, as 5 from a2 gives c2; only a step from the end itself wraps
  // round. Sideways moves skip the empty B and keep the row: a3 is third, C has two items, so c2
  // is taken.
  if (from) selector.select(from)
  expect(selector[move](delta)).toBe(to)
  expect(selector.selected).toBe(to)
})

test('sideways moves on a single page go from item to item, and an empty selector stays empty', () => {
  selector.reset([{ items: [a1, a2, a3] }]).select(a2)
  expect(selector.nextPage()).toBe(a3)
  selector.reset([{ items: [] }])
  for (const move of ['next', 'prev', 'nextPage', 'prevPage'] as const)
    expect(selector[move]()).toBeUndefined()
})

test('the first item of an empty page is that of the next one, when it takes over', () => {
  expect(selector.selectFirstOfPage(1)).toBeUndefined()
  // The second argument lets the next page with items stand in for an empty one.
  expect(selector.selectFirstOfPage(1, true)).toBe(c1)
  expect(selector.selectLastOfPage({ group: 'A' })).toBe(a3)
  expect(() => selector.selectFirstOfPage(7)).toThrow(SelectorError)
})

test('a selected page keeps the selection until something takes over', () => {
  selector.canSelectPages = true
  selector.select(a2)
  selector.selectPage({ group: 'C' }, 'bottom')
  // Selecting the same page again changes nothing: the section stays 'bottom' and only one 'on C'
  // is heard.
  selector.selectPage({ group: 'C' }, 'header')
  expect(selector.selectedPageSection).toBe('bottom')
  expect([selector.next(), selector.nextPage(), selector.select(c1)]).toEqual([
    undefined,
    undefined,
    undefined,
  ])
  // The second argument makes the item take over from the selected page.
  expect(selector.select(c1, true)).toBe(c1)
  // The end of the old selection is heard before the start of the new one.
  expect(heard).toEqual(['on a2', 'off a2', 'on C', 'off C', 'on c1'])
  expect(selector.selectedPage).toBeUndefined()
})

test('a selected page moves sideways, empty pages included, and keeps its section', () => {
  selector.canSelectPages = selector.cycleThroughPagesWhenSelected = true
  selector.selectPage(2, 'bottom')
  // From C, the last page, this wraps round to A. The next move stops at B, which item moves would
  // skip.
  selector.nextPage()
  expect([selector.selectedPage?.group, selector.selectedPageSection]).toEqual(['A', 'bottom'])
  selector.nextPage()
  expect(selector.selectedPage?.group).toBe('B')
  selector.unselectPage()
  expect(selector.next()).toBe(a1)
})

test('the selection follows its item when pages change, and stays when the item is gone', () => {
  selector.select(a1)
  heard.length = 0
  selector.replacePageItems(0, [a3, a1])
  // a1 is now second on A, so its position is 1; the pages hold 2 + 0 + 2 items, and C starts at
  // 2.
  expect([selector.position, selector.total, selector.pages[2]?.start]).toEqual([1, 4, 2])
  // The item is the same, yet it is announced again.
  expect(heard).toEqual(['off a1', 'on a1'])
  selector.removePage(0)
  // a1 has left with its page but stays selected; C has moved up to index 1.
  expect([selector.selected, selector.total, selector.pages[1]?.index]).toEqual([a1, 2, 1])
})

test('an item that is on no page is selected only on demand, without a position', () => {
  const other = { name: 'other' }
  expect(selector.select(other)).toBeUndefined()
  expect(selector.select(other, false, true)).toBe(other)
  expect(selector.position).toBeUndefined()
  // Having no position, the move starts at the first item.
  expect(selector.next()).toBe(a1)
})

test('listeners hear the item or page they wait for, until their screen ends', () => {
  selector.canSelectPages = true
  const screen = new Screen()
  const told: string[] = []
  selector.onForScreen(screen, a1, () => told.push('a1'))
  // With null for the item, the listener waits for a page that matches the group.
  selector.onForScreen(screen, null, { group: 'B' }, () => told.push('B'))
  selector.next()
  selector.next()
  selector.selectPage(1)
  selector.selectPage(2)
  // a2 and C were selected too, but nobody waited for them.
  expect(told).toEqual(['a1', 'B'])
  screen.end()
  // Page C is still selected, so a1 has to take over; its listener ended with the screen.
  selector.select(a1, true)
  expect(told).toHaveLength(2)
})
