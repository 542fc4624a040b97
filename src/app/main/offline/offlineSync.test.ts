import 'fake-indexeddb/auto'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { UUIDGenerator } from '@/app/common/browser/UUIDGenerator'
import { ApiFailure } from '@/services/apiTypes'
import { OfflineSync } from './offlineSync'

declare module './offlineSync' {
  interface OfflineWrites {
    comment: { text: string }
  }
}

const connectivity = { offline: true, online: true }
const alert = vi.fn<() => Promise<boolean>>()
const sent: string[] = []
/** For each attempt at a text that the server never answers, whether an earlier one is known. */
const doubts: boolean[] = []
/** How the server answers a text; it takes all others. */
let refusals: Record<string, ApiFailure> = {}

/** The queue as the application has it after a start. */
function startUp(userId = 1): OfflineSync {
  const queue = new OfflineSync({
    connectivity,
    currentUser: { id: userId },
    swalService: { _: alert },
    translation: { _: (text: string) => text },
    UUIDGenerator,
  })
  queue.register('comment', ({ text }, waiting, success, error) => {
    if (text === 'unanswered') return doubts.push(!!waiting?.inDoubt)
    const failure = refusals[text]
    if (failure) return error(failure)
    sent.push(text)
    success()
  })
  return queue
}

function write(queue: OfflineSync, ...texts: string[]): void {
  for (const text of texts) queue.try(`Comment: ${text}`, 'comment', { text })
}

const stored = (queue: OfflineSync) => vi.waitFor(() => expect(queue.wouldLose()).toBe(false))

beforeEach(() => {
  sent.length = 0
  refusals = {}
  connectivity.offline = true
})

afterEach(() => void vi.useRealTimers())

it('sends what was written without a connection once, in order, also after a restart', async () => {
  const before = startUp()
  write(before, 'one', 'two')
  await stored(before)

  const foreign = startUp(2)
  await foreign.restore()
  expect(foreign.needsSync()).toBe(false)

  const after = startUp()
  await after.restore()
  await after.sync()
  expect(sent).toEqual(['one', 'two'])

  const later = startUp()
  await later.restore()
  expect(later.needsSync()).toBe(false)
})

it('knows after a restart what may have arrived already', async () => {
  const before = startUp()
  write(before, 'unanswered')
  void before.sync()
  await vi.waitFor(() => expect(doubts).toEqual([false]))

  const after = startUp()
  await after.restore()
  void after.sync()
  await vi.waitFor(() => expect(doubts).toEqual([false, true]))
})

it('keeps everything while the server is out of reach', async () => {
  const queue = startUp()
  write(queue, 'one', 'two')
  refusals = { one: new ApiFailure(0) }
  expect(await queue.sendNow()).toBe(false)
  expect(queue.queue.map(({ data }) => data)).toEqual([{ text: 'one' }, { text: 'two' }])
  expect(alert).not.toHaveBeenCalled()

  refusals = {}
  void queue.sync()
  expect(await queue.sendNow()).toBe(true)
  expect(sent).toEqual(['one', 'two'])
  queue.cancelReplay()
})

it('reports what the server refuses, and tries it once more if the user wants', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const queue = startUp()
  write(queue, 'bad', 'good')
  refusals = { bad: new ApiFailure(400) }
  alert.mockResolvedValueOnce(true).mockResolvedValueOnce(true)

  const done = queue.sync()
  await vi.waitFor(() => expect(alert).toHaveBeenCalledOnce())
  expect(sent).toEqual(['good'])
  expect(alert).toHaveBeenCalledWith(
    expect.objectContaining({
      text: 'The following items failed to synchronized:\n• Comment: bad',
      confirmButtonText: 'Try again',
    }),
  )
  await vi.advanceTimersByTimeAsync(5000)
  await done
  expect(alert).toHaveBeenCalledTimes(2)
  expect(alert).toHaveBeenLastCalledWith(expect.not.objectContaining({ showCancelButton: true }))
  expect(queue.needsSync()).toBe(false)
  expect(queue.isSyncing()).toBe(false)
})
