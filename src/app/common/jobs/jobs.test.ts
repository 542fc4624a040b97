/*
 * Runs `waitForDownload` on fake timers against a mocked job service, so that many seconds of
 * polling take no time. `ask` plays the request for a job's state; the tests set its answers, move
 * the clock and look at the alerts, the download and the callback.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { session } from '@/store/session'
import { Jobs, type AsyncJob } from './jobs'

const swalService = {
  showProcessingMessage: vi.fn(),
  hideProcessingMessage: vi.fn(),
  error: vi.fn(),
  info: vi.fn(),
}
const ask = vi.fn<() => Promise<{ data: AsyncJob }>>()
const get = vi.fn((_id: number) => ({ get: ask }))
const assign = vi.fn()
const callback = vi.fn()
let jobs: Jobs

const running = { data: { done: false } }
const file = 'https://server.test/files/export.csv'

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  vi.stubGlobal('window', { location: { assign } })
  // Clearing the mocks forgets only their calls; the reset also drops answers left by the test
  // before. Unless told otherwise, the job never ends.
  ask.mockReset().mockResolvedValue(running)
  jobs = new Jobs({ async_jobService: { get } as never, swalService })
})
afterEach(() => vi.useRealTimers())

it('downloads the file of a finished export', async () => {
  ask.mockResolvedValueOnce(running).mockResolvedValueOnce({ data: { done: true, data: file } })
  void jobs.waitForDownload({ async_id: 7 }, 'Exporting', callback)
  // The wait is 1000 ms before each request, so the first answer, still running, came at 1000 and
  // the second is due at 2000.
  await vi.advanceTimersByTimeAsync(1999)
  expect(swalService.showProcessingMessage).toHaveBeenCalledWith('Exporting', 'async')
  expect(callback).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(get.mock.calls).toEqual([[7], [7]])
  expect(assign).toHaveBeenCalledExactlyOnceWith(file)
  expect(swalService.hideProcessingMessage).toHaveBeenCalledWith('async')
  expect(callback).toHaveBeenCalledExactlyOnceWith(file)
})

it.each([
  ['that fails', () => ask.mockResolvedValue({ data: { done: true, failed: true } }), 1, 'error'],
  ['that never ends', () => {}, 11, 'info'],
  ['whose state is refused', () => ask.mockRejectedValue(new Error('500')), 1, undefined],
] as const)('gives up an export %s', async (_what, answer, requests, report) => {
  answer()
  void jobs.waitForDownload(7, callback)
  // Eleven requests, one a second, are over after 11 seconds; the rest of the minute shows that no
  // twelfth follows.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(ask).toHaveBeenCalledTimes(requests)
  expect([swalService.error.mock.calls.length, swalService.info.mock.calls.length]).toEqual([
    report === 'error' ? 1 : 0,
    report === 'info' ? 1 : 0,
  ])
  expect(callback).toHaveBeenCalledExactlyOnceWith(false)
})

it('asks no more after the sign-out', async () => {
  void jobs.waitForDownload(7, callback)
  // `poll` compares the session's number with the one at its start and ends in a promise that
  // never settles, so the callback isn't even given false.
  await session.end()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(ask).not.toHaveBeenCalled()
  expect(callback).not.toHaveBeenCalled()
})
