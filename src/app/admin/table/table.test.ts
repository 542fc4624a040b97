/*
 * Checks the window of page numbers, then drives the paged rows with fake time and a loader
 * answered by hand. The set-up records each request with its resolver, so a test decides when and
 * in what order answers arrive. Request 0 is the load of page 1 that the composable starts by
 * itself.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, shallowRef } from 'vue'
import { pageWindow } from './pageWindow'
import type { AdminTablePage, TableQuery } from './types'
import { usePagedRows } from './usePagedRows'

afterEach(() => vi.useRealTimers())

// Each case gives page, count and the two end numbers: page 15 of 20 starts at min(11, 12) = 11
// and ends at 19.
test.each([
  [1, 0, []],
  [6, 7, [1, 7]],
  [5, 20, [1, 9]],
  [6, 20, [2, 10]],
  [15, 20, [11, 19]],
  [20, 20, [12, 20]],
])('page %i of %i offers the numbers %j', (page, count, ends) => {
  const pages = pageWindow(page, count)
  expect(pages.length ? [pages[0], pages.at(-1)] : []).toEqual(ends)
})

function setUp() {
  vi.useFakeTimers()
  const asked: {
    query: TableQuery & { page: number }
    answer: (page: AdminTablePage<{ id: number }>) => void
  }[] = []
  const filter = shallowRef('')
  // The composable registers a dispose hook, so it needs a scope around it.
  const rows = effectScope().run(() =>
    usePagedRows<{ id: number }>(
      (query) => new Promise((answer) => asked.push({ query, answer })),
      () => filter.value,
    ),
  )!
  async function answer(request: number, ids: number[], nb_pages = 5) {
    const results = ids.map((id) => ({ id }))
    asked[request].answer({ results, nb_pages, total: 99, next_page: null, prev_page: null })
    await vi.advanceTimersByTimeAsync(0)
  }
  return { ...rows, asked, filter, answer }
}

test('a column sorts down first, and a burst of typing asks once, in that order', async () => {
  const { asked, filter, load, sort } = setUp()
  for (const column of ['id', 'id', 'email']) sort(column)
  void load(3)
  for (const text of ['a', 'ad', 'ada']) {
    filter.value = text
    await nextTick()
    await vi.advanceTimersByTimeAsync(699)
  }
  // Each change restarts the 700 ms wait, so only this last millisecond completes it.
  await vi.advanceTimersByTimeAsync(1)
  expect(asked.map(({ query }) => Object.values(query).join())).toEqual([
    ',,false,1',
    ',id,false,1',
    ',id,true,1',
    ',email,false,1',
    ',email,false,3',
    'ada,email,false,1',
  ])
})

test('only the newest answer shows, and no selection outlives its rows', async () => {
  const { answer, load, table, toggle } = setUp()
  await answer(0, [1, 2, 3])
  void load(2)
  void load(3)
  const [first, second, third] = table.answer!.results
  for (const row of [third, second, first, second]) toggle(row)
  expect(table.selectedRows).toEqual([{ id: 3 }, { id: 1 }])

  // Request 2 asked for page 3; the late answer to request 1, for page 2, is dropped.
  await answer(2, [7])
  await answer(1, [4])
  expect(table).toMatchObject({ page: 3, answer: { results: [{ id: 7 }] }, selectedRows: [] })
})

test('a last page that has been emptied gives way to the one before', async () => {
  const { answer, load, table } = setUp()
  void load(5)
  // Page 5 is beyond the 4 that are left, so page 4 is asked for as request 2.
  await answer(1, [], 4)
  await answer(2, [9], 4)
  expect(table).toMatchObject({ state: 'loaded', page: 4, answer: { results: [{ id: 9 }] } })
})
