/*
 * Runs several `OfflineSync` objects as the tabs of one browser. They share the real write store
 * on a fake IndexedDB, the plain `connectivity` object and a server that is no more than the list
 * `saved`. A test writes texts through `write`, lets the server stall or fail by an entry in
 * `before`, moves the fake clock and then compares `saved` with what still waits. What counts is
 * that a text arrives once and in order, whichever tab ends, sleeps or loses its copy. The shared
 * state is put back after each test.
 */
import 'fake-indexeddb/auto'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { appEvents } from '@/app/common/appEvents'
import { clearLocal } from '@/app/common/browser/localValue'
import { UUIDGenerator } from '@/app/common/browser/UUIDGenerator'
import { countAsWriting } from '@/app/common/records/underWay'
import { ApiFailure } from '@/services/apiTypes'
import { Emitter } from '@/store/emitter'
import type { TabNews } from '../session/otherTabs'
import { OfflineSync } from './offlineSync'
import { waitingWrites } from './waitingWrites'

declare module './writeKind' {
  interface OfflineWrites {
    note: { data: string; record: { id: number } }
  }
}

/** Tabs hear only who shows a refused text: all else has to work without. */
const heard = new Emitter<Pick<TabNews, 'writeSought' | 'writeHeld'>>()
const news = {
  on: heard.on.bind(heard),
  tell(name: keyof TabNews, id: string) {
    if (name === 'writeSought' || name === 'writeHeld') heard.emit(name, id)
  },
}

/**
 * Tabs read this object whenever they need it, but a change here fires no event. `offline` holds
 * back new writes and replays; a direct `sync()` looks at `online` alone and so sends even while
 * `offline` is true.
 */
const connectivity = { offline: true, online: true }
/** The token has run out. */
let lapsed = false
const alert = vi.fn<() => Promise<boolean>>()
const tabs: OfflineSync[] = []
/** What the server has, in its order. */
let saved: string[] = []
/** What the server does before it takes a text. */
let before: Record<string, () => Promise<unknown>> = {}

const failing = (status: number) => () => Promise.reject(new ApiFailure(status))

/** The queue as a tab has it after its start. */
async function startUp(person = 'ada'): Promise<OfflineSync> {
  const tab = new OfflineSync({
    connectivity,
    deviceSession: {
      person,
      // A getter, so that a tab that has started already sees a later change of `lapsed`.
      get lapsed() {
        return lapsed
          ? { person, author: { id: 1, username: person, display_name: person, avatar: '' } }
          : undefined
      },
    },
    otherTabs: news as never,
    swalService: { _: alert },
    UUIDGenerator,
  })
  tab.register('note', {
    makes: 'note',
    async send(text) {
      // A hook that rejects keeps the text out of `saved`; one that stays pending holds up the
      // answer.
      await before[text]?.()
      return [{ id: saved.push(text) }]
    },
    // Finds by text and gives the same id as `send`: the first text saved has index 0 and id 1.
    // Texts must therefore differ within a test.
    findSent: ({ data }) =>
      Promise.resolve(saved.includes(data) ? [{ id: saved.indexOf(data) + 1 }] : undefined),
    show: () => {},
    confirm: () => {},
  })
  tab.followOtherTabs()
  tabs.push(tab)
  // Waits for the entries from the database, but not for the search for orphans, which takes
  // another 300 ms of fake time.
  await tab.restore()
  return tab
}

const writer = {
  done: vi.fn(),
  refused: vi.fn<(failure: ApiFailure, letGo: () => void) => void>(),
  waits: vi.fn(),
}

function write(tab: OfflineSync, ...texts: string[]): void {
  // The same kind and target put every write on the one line `note 1`, so a later text has to wait
  // for the earlier ones.
  for (const data of texts)
    tab.try({ kind: 'note', label: `Note: ${data}`, data, target: 1, twins: [] }, writer)
}

const waitingIn = (tab: OfflineSync) => tab.queue.map(({ data }) => data)

/** Time goes by, and the database keeps up with it. */
async function pass(seconds: number): Promise<void> {
  for (let second = 0; second < seconds; second++) {
    await vi.advanceTimersByTimeAsync(1000)
    // `setImmediate` is not faked, so these turns give pending database work real time to finish
    // before the next second's timers fire.
    for (let turn = 0; turn < 10; turn++) await new Promise((resolve) => setImmediate(resolve))
  }
}

/** A promise that the test settles. */
function gate() {
  let open = () => {}
  // The executor runs at once, so `open` is already the resolver when `gate` returns. A gate that
  // nobody opens is a server that never answers.
  const opened = new Promise<void>((resolve) => (open = resolve))
  return { open, pass: vi.fn(() => opened) }
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  saved = []
  before = {}
  connectivity.offline = true
  lapsed = false
})

afterEach(async () => {
  // Resetting comes first: it cancels replays and drops the held ids, which ends the renewal of
  // marks. Mocks go before the store is cleared, since a database still mocked to throw could not
  // be cleared.
  for (const tab of tabs.splice(0)) tab.reset()
  vi.restoreAllMocks()
  vi.resetAllMocks()
  await waitingWrites.clear()
  clearLocal()
  vi.useRealTimers()
})

it('sends what was written without a connection once, in order, also after a restart', async () => {
  // The clock may stand still between the two writes. Their order then rests on `madeAt`, which
  // goes up by at least 1 from write to write.
  write(await startUp(), 'one', 'two')
  expect((await startUp('ben')).needsSync()).toBe(false)

  await (await startUp()).sync()
  expect(saved).toEqual(['one', 'two'])
  expect((await startUp()).needsSync()).toBe(false)
})

it('lets one tab send at a time, however long the server takes', async () => {
  const first = await startUp()
  write(first, 'slow', 'two')
  const second = await startUp()
  const slow = gate()
  before = { slow: slow.pass }
  const sending = first.sync()
  await vi.waitFor(() => expect(slow.pass).toHaveBeenCalled())
  // 20 s is well beyond the 8 s after which a mark runs out. The second tab is kept off only
  // because the first renews its mark every 2 s.
  for (let seconds = 0; seconds < 20; seconds++) {
    await vi.advanceTimersByTimeAsync(1000)
    await second.sync()
  }
  slow.open()
  await sending
  // The second tab still lists both texts from its start. Their copies are gone, so its claims
  // answer `gone` and it drops them without sending.
  await second.sync()
  expect(saved).toEqual(['slow', 'two'])
  expect(second.needsSync()).toBe(false)
})

// With 0 and 40 the first request reaches the server after its tab has ended, and the next tab
// must find it rather than send again. With Infinity it never arrives, and the next tab must send
// it. The loop covers 17 steps of 5 s, 85 s in all.
it.each([0, 40, Infinity])(
  'takes over from a tab that ended before the answer (the server took %s s)',
  async (arrival) => {
    connectivity.offline = false
    const closed = await startUp()
    before = { one: gate().pass }
    write(closed, 'one')
    // The write is not in the queue: it counts because this tab holds it while sending.
    expect(closed.wouldLose()).toBe(true)
    closed.reset()
    before = {}

    const next = await startUp()
    for (let seconds = 0; seconds <= 80; seconds += 5) {
      if (seconds === arrival) saved.push('one')
      await pass(5)
    }
    expect(next.wouldLose()).toBe(false)
    expect(saved).toEqual(['one'])
  },
)

it('goes on with what it is sending when the device has lost its copy', async () => {
  const tab = await startUp()
  write(tab, 'slow')
  const slow = gate()
  before = { slow: slow.pass }
  const sending = tab.sync()
  await vi.waitFor(() => expect(slow.pass).toHaveBeenCalled())
  await waitingWrites.clear()
  // A missing copy normally means that another tab has finished the write. `refresh` makes an
  // exception for what this tab holds, or the entry would vanish while its request is still
  // running.
  await tab.restore()
  expect(waitingIn(tab)).toEqual(['slow'])
  slow.open()
  await sending
  expect([saved, waitingIn(tab)]).toEqual([['slow'], []])
})

it('lets a sign-out wait for a change that is on its way, but not for ever', async () => {
  const tab = await startUp()
  // A sign-out waits 8 s at most. An answer after 20 s comes too late, and `isWriting` still
  // speaks against leaving; one after 2 s is in time, and the extra second covers the 300 ms for
  // other tabs.
  for (const [patience, isSent] of [
    [20, false],
    [2, true],
  ] as const) {
    const { open, pass: answer } = gate()
    countAsWriting(answer())
    const sending = tab.sendNow()
    await pass(patience)
    open()
    await pass(1)
    expect(await sending).toBe(isSent)
  }
})

it('keeps the order when an earlier request is slower', async () => {
  connectivity.offline = false
  const tab = await startUp()
  const slow = gate()
  before = { slow: slow.pass }
  write(tab, 'slow', 'quick')
  // Had `quick` gone out by itself, it would be in `saved` by now, ahead of `slow`.
  await vi.advanceTimersByTimeAsync(500)
  slow.open()
  await vi.waitFor(() => expect(saved).toEqual(['slow', 'quick']))
  expect(tab.wouldLose()).toBe(false)
})

it.each([
  [0, 10],
  [401, 10],
  [502, 10],
  [504, 60],
])('queues a write that ends in %i, and those behind it, for %i s', async (status, time) => {
  connectivity.offline = false
  const tab = await startUp()
  before = { one: failing(status) }
  write(tab, 'one', 'two')
  // `two` never reaches the server here: when its turn comes, `one` waits on the same line, so it
  // is queued behind it.
  await vi.waitFor(() => expect(waitingIn(tab)).toEqual(['one', 'two']))
  before = {}
  // The server would take both texts by now, so only the tab's own delay holds them back. For 10 s
  // nothing may be saved after 5 s, and both must be after 20 s; for 60 s the bounds are 55 s and
  // 70 s.
  await pass(time - 5)
  expect(saved).toEqual([])
  await pass(15)
  expect(saved).toEqual(['one', 'two'])
  expect(writer.refused).not.toHaveBeenCalled()
})

it.each([
  { end: 'lets go', left: ['good'] },
  { end: 'crashes', left: ['good', 'bad'] },
])('keeps what was refused for its writer alone, until that $end', async ({ end, left }) => {
  connectivity.offline = false
  before = { bad: failing(403) }
  const tab = await startUp()
  write(tab, 'bad', 'good')
  await vi.waitFor(() => expect(saved).toEqual(['good']))
  before = {}
  // Long enough for an unrenewed mark to run out. As the server would now accept `bad`, a
  // premature sending would show in `saved`.
  await pass(20)
  const other = await startUp()
  expect([tab.wouldLose(), other.needsSync()]).toEqual([true, false])

  // After the reset the tab no longer answers `writeSought`, so the other one adopts the text once
  // 300 ms have passed. Letting go instead settles the write and removes its copy.
  if (end === 'crashes') tab.reset()
  else writer.refused.mock.calls[0][1]()
  await other.restore()
  await pass(1)
  expect(waitingIn(other)).toEqual(end === 'crashes' ? ['bad'] : [])
  await pass(10)
  other.replaySoon()
  await pass(30)
  expect(saved).toEqual(left)
  expect([tab.wouldLose(), other.wouldLose()]).toEqual([false, false])
})

it('sends on in another tab while the first one shows what was refused', async () => {
  connectivity.offline = false
  const first = await startUp()
  const slow = gate()
  before = { slow: () => slow.pass().then(failing(403)) }
  write(first, 'slow')
  const second = await startUp()
  second.replaySoon()
  await pass(12)
  expect(waitingIn(second)).toEqual(['slow'])
  slow.open()
  await vi.waitFor(() => expect(writer.refused).toHaveBeenCalledOnce())

  // `two` has to wait, as `slow` is still in this tab's queue. The next replay reads that `slow`
  // was returned to its writer in the first tab, drops it here and sends `two`.
  write(second, 'two')
  await pass(30)
  expect(saved).toEqual(['two'])
  expect(second.needsSync()).toBe(false)
})

it('sends nothing as a guest, and goes on after the sign-in', async () => {
  const passed = vi.fn()
  onTestFinished(appEvents.on('offlineSyncEnd', passed))
  connectivity.offline = false
  lapsed = true
  const tab = await startUp()
  write(tab, 'one')
  // Longer than the replay delay of 10 s: no replay was even planned. The direct `sync()` below
  // does start a pass, but stops before it claims the write.
  await pass(12)
  expect(passed).not.toHaveBeenCalled()
  await tab.sync()
  expect(saved).toEqual([])
  lapsed = false
  await tab.sync()
  expect(saved).toEqual(['one'])
})

it('sends once when the device could not forget what another tab has sent', async () => {
  const first = await startUp()
  write(first, 'one')
  const second = await startUp()
  vi.spyOn(waitingWrites, 'remove').mockRejectedValue(new Error('Broken'))
  await first.sync()
  // The server has forgotten it, too: somebody has deleted it.
  saved = []
  // The copy is still there and the server finds nothing. What tells the second tab is `madeHere`,
  // which `claim` asks after reading the copy.
  await second.sync()
  expect(saved).toEqual([])
  expect(second.needsSync()).toBe(false)
})

it('looks whether a server that fails has saved', async () => {
  connectivity.offline = false
  const fail = failing(500)
  // `arrived` is saved before the failure and so ends as done with id 1; `lost` is not found and
  // goes back to its writer as refused.
  before = { arrived: () => (saved.push('arrived'), fail()), lost: fail }
  write(await startUp(), 'arrived', 'lost')
  await vi.waitFor(() => expect(writer.refused).toHaveBeenCalledOnce())
  expect(writer.done.mock.calls).toEqual([[[{ id: 1 }]]])
  expect(saved).toEqual(['arrived'])
})

it.each([
  { retry: 'declined', answer: false, alerts: 1 },
  { retry: 'failed', answer: true, alerts: 2 },
])('keeps what the server refuses after a $retry retry, for the next start', async ({ answer, alerts }) => {
  const tab = await startUp()
  write(tab, 'bad', 'good')
  before = { bad: failing(400) }
  alert.mockResolvedValue(answer)
  connectivity.offline = false

  const done = tab.sync()
  await vi.waitFor(() => expect(alert).toHaveBeenCalledOnce())
  expect(alert).toHaveBeenCalledWith(
    expect.objectContaining({
      text: 'The following items failed to synchronized:\n• Note: bad',
      confirmButtonText: 'Try again',
    }),
  )
  // The pause before a retry. If the user agreed, `bad` fails once more and is reported a second
  // time, and that ends the sync.
  await vi.advanceTimersByTimeAsync(5000)
  await done
  expect(alert).toHaveBeenCalledTimes(alerts)

  before = {}
  // Which writes are set aside is known only in memory, so the next start tries `bad` again, after
  // the replay delay.
  tab.reset()
  await startUp()
  await vi.advanceTimersByTimeAsync(10_000)
  await vi.waitFor(() => expect(saved).toEqual(['good', 'bad']))
})

it('discards only what the server has refused, and for good', async () => {
  const tab = await startUp()
  write(tab, 'bad')
  before = { bad: failing(403) }
  alert.mockResolvedValue(false)
  await tab.sync()
  write(tab, 'later')

  // The whole queue is handed over, but `discard` takes only what was refused and reported.
  // `later` was never sent and stays.
  tab.discard([...tab.queue])
  expect(waitingIn(tab)).toEqual(['later'])
  expect(waitingIn(await startUp())).toEqual(['later'])
})

it('sends once when the database fails, before or after it took the write', async () => {
  const tab = await startUp()
  write(tab, 'kept')
  // Reading the store after the write makes sure that the copy of `kept` is there before the
  // database breaks.
  await tab.restore()
  const broken = vi.spyOn(IDBDatabase.prototype, 'transaction').mockImplementation(() => {
    throw new Error('Broken')
  })
  write(tab, 'not kept')
  // No claim can be read or marked now. `kept` counts as in doubt, since another tab could have
  // read its copy; `not kept` is known here alone and needs no such doubt.
  await tab.sync()
  expect(saved).toEqual(['kept', 'not kept'])

  broken.mockRestore()
  // The copy of `kept` could not be removed while the database was broken. The new tab finds it,
  // learns from `madeHere` that it is settled, and removes it instead of queueing it.
  expect((await startUp()).needsSync()).toBe(false)
})
