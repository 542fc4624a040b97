/*
 * Runs the filter box on fake timers against a real search whose loader only notes each query it
 * is given. The services around it are replaced before each test, so that typed text ends up
 * either in `filters` or, after a "=", in `queries`, where it waits for the test to settle it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { touch } from '@/app/live'
import { replaceService } from '@/app/registry'
import type { Card, Project } from '@/services/records'
import { RemoteStoreSearch } from '@/store'
import { useFilterText } from './useFilterText'

// Timers of components run only where there is a page.
vi.hoisted(() => Object.assign(globalThis, { window: globalThis, document: { createElement: () => ({}) } }))

let search: RemoteStoreSearch<Card>
let filters: string[]
let queries: Map<string, { answer: (data: unknown) => void; refuse: () => void }>
let box: ReturnType<typeof useFilterText>

/**
 * Serves the box as the board's `filter`, and the tests as a filter from elsewhere.
 */
function filter(query: string) {
  void search.set(query)
  touch(search)
}

beforeEach(() => {
  vi.useFakeTimers()
  filters = []
  queries = new Map()
  search = new RemoteStoreSearch((query) => Promise.resolve(void filters.push(query)))
  replaceService('boardContext', {
    filter,
    getProject: () => ({ id: 1 }) as Project,
    getSearch: () => search,
    resetFilters: () => void search.reset(),
  })
  const prepare = ({ q }: { q: string }) => ({
    get: (answer: () => void, refuse: () => void) => queries.set(q, { answer, refuse }),
  })
  replaceService('projectsService', { query_project: { prepare } as never })
  // The box registers a watcher and a disposal hook, which need a scope to belong to.
  box = effectScope().run(() => useFilterText({ allowsQueries: true, changed() {} }))!
})
afterEach(() => void vi.useRealTimers())

const wait = (time: number) => vi.advanceTimersByTimeAsync(time)

async function type(text: string, pause = 500) {
  box.type(text)
  await wait(pause)
}

it('asks once for each pause, and keeps the blank before one', async () => {
  // At 499 ms the timer is still pending, and the next text restarts it: "pre" is never asked for.
  await type('pre', 499)
  await type('press ')
  expect(box.text.value).toBe('press ')
  await type('press kit')
  expect(filters).toEqual(['press', 'press kit'])
})

it('shows a filter from elsewhere, but not over what is being typed', async () => {
  filter('@me')
  expect(box.text.value).toBe('@me')
  await type('@me box', 100)
  // Only 100 ms have passed, so the box ignores "#Done"; its own text then replaces that filter
  // when the timer fires.
  filter('#Done')
  await wait(500)
  expect([box.text.value, search.query]).toEqual(['@me box', '@me box'])
})

it('answers the newest query in place of filtering, until a filter comes', async () => {
  await type('box')
  await type('=count(')
  await type('=count()')
  queries.get('count()')!.answer({ result: 0 })
  // The older query fails after the newer one was answered, and must not disturb the result 0.
  queries.get('count(')!.refuse()
  await wait(0)
  expect([search.query, box.query.state, box.query.result]).toEqual(['', 'idle', 0])

  await type('=sum(')
  queries.get('sum(')!.refuse()
  await wait(0)
  expect(box.query.state).toBe('failed')
  // Trimmed, this leaves an empty query, which clears the failure without a fourth request.
  await type('= ')
  expect([box.query.state, box.query.result, queries.size]).toEqual(['idle', null, 3])

  filter('@me')
  expect([box.isQueryMode.value, box.text.value]).toEqual([false, '@me'])
})
