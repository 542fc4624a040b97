import type { Browser, Page } from 'playwright'

interface TraceEvent {
  name: string
  ph: string
  pid: number
  tid: number
  ts: number
  tdur?: number
  args: { name?: string }
}

export interface Work {
  /** The longest time that the page kept a frame waiting, in milliseconds. */
  longest: number
  total: number
}

/**
 * The work of the page's main thread while `act` runs. It is measured in processor time: other programs on the machine
 * make frames late, but not this work longer.
 */
export async function workDuring(browser: Browser, page: Page, act: () => Promise<void>): Promise<Work> {
  await browser.startTracing(page, { categories: ['toplevel', '__metadata'] })
  await act()
  const trace = JSON.parse((await browser.stopTracing()).toString()) as { traceEvents: TraceEvent[] }
  const threadOf = ({ pid, tid }: TraceEvent) => `${pid}:${tid}`
  const mains = trace.traceEvents.filter(
    ({ name, args }) => name === 'thread_name' && args.name === 'CrRendererMain',
  )
  const threads = new Map(mains.map((event) => [threadOf(event), [] as number[]]))
  for (const event of trace.traceEvents) {
    if (event.ph !== 'X' || event.tdur === undefined || !event.name.endsWith('::RunTask')) continue
    threads.get(threadOf(event))?.push(event.tdur / 1000)
  }
  const sum = (times: number[]) => times.reduce((total, time) => total + time, 0)
  const [busiest] = [...threads.values()].sort((a, b) => sum(b) - sum(a))
  // What follows an answer of the server runs in promises, after the task that took it in.
  const afterTasks = trace.traceEvents
    .filter(
      (event) =>
        event.name.endsWith('PerformMicrotaskCheckpoint') && threads.get(threadOf(event)) === busiest,
    )
    .reduce((longest, { tdur = 0 }) => Math.max(longest, tdur / 1000), 0)
  return { longest: Math.max(...busiest, afterTasks), total: sum(busiest) }
}
