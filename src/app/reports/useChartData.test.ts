/*
 * Tests useChartData against a fake service that answers from a queue, under fake timers. The
 * start helper replaces the services, runs the composable in an effect scope of its own and
 * fetches once, so each test begins with a first question already put.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { replaceService } from '@/app/registry'
import { useChartData } from './useChartData'
import type { WidgetContent } from './widgets'

const chart = {
  name: 'query',
  title: 'Query',
  options: [{ name: 'query', required: true }, { name: 'group_by' }],
}
/**
 * Complete as it stands: the query is filled in, there is a scope, and without "viz" the grouping
 * is not required.
 */
const widget: WidgetContent = { chart, options: { query: 'count()' }, filter_scopes: [['project', 4]] }

/** Answers in turn, and "processing" ever after. */
function start(answers: object[], content = widget) {
  // The time and refresh flag of each question, in the order asked.
  const asked: [at: number, refresh: boolean][] = []
  const prepare = ({ refresh }: { refresh: boolean }) => ({
    post(done: (answer: object) => void, failed: (failure: object) => void) {
      asked.push([Date.now(), refresh])
      const answer = answers.shift() ?? { processing: true }
      ;('status' in answer ? failed : done)(answer)
    },
  })
  const reportFailure = vi.fn()
  replaceService('reportingService', { get_project_chart_data: { prepare } } as never)
  replaceService('tarselServiceFactory', { reportFailure })
  const scope = effectScope()
  const data = scope.run(() => useChartData(() => content))!
  data.fetchData()
  return { ...data, asked, scope, reportFailure }
}

// With the clock at 0, the recorded times are milliseconds since the start.
beforeEach(() => void vi.useFakeTimers({ now: 0 }))
afterEach(() => void vi.useRealTimers())

// The waits grow by half each time, 500, 750, 1125 and so on, up to 5000. That makes nine
// questions within 21 seconds, and stopping the scope must prevent a tenth.
test('polls ever more slowly, without refresh, until the screen ends', async () => {
  const { asked, scope, reportFailure } = start([])
  await vi.advanceTimersByTimeAsync(21_000)
  scope.stop()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(asked.slice(0, 4)).toEqual([
    [0, true],
    [500, false],
    [1250, false],
    [2375, false],
  ])
  expect(asked).toHaveLength(9)
  expect(asked[8][0] - asked[7][0]).toBe(5000)
  expect(reportFailure).not.toHaveBeenCalled()
})

// The first fetch takes 'old' from the queue at once; the second cancels it and asks only after
// its delay of 1000.
test('an answer that a newer question has overtaken is not shown', async () => {
  const { fetchData, answer } = start([{ data: 'old' }, { data: 'new' }])
  fetchData({ delay: 1000 })
  await vi.advanceTimersByTimeAsync(999)
  expect(answer.value).toBeUndefined()
  await vi.advanceTimersByTimeAsync(1)
  expect(answer.value).toEqual({ data: 'new' })
})

// The timers can run dry only because the failure stops the polling.
test('a failed poll ends the loading, and is told', async () => {
  const { state, reportFailure } = start([{ processing: true }, { status: 500 }])
  await vi.runAllTimersAsync()
  expect(state.value).toBe('interrupted')
  expect(reportFailure).toHaveBeenCalledOnce()
})

// Each case spoils the complete widget in one way. The last has a query but draws it, which makes
// the missing group_by required.
test.each<WidgetContent>([
  { chart: undefined },
  { filter_scopes: [] },
  { options: { query: null } },
  { options: { query: 'count()', viz: 'pie' } },
])('asks nothing for a widget with %j', (lack) => {
  const { state, asked } = start([], { ...widget, ...lack })
  expect([state.value, asked]).toEqual(['incomplete', []])
})
