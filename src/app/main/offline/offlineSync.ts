import { until } from '@vueuse/core'
import { appEvents } from '@/app/common/appEvents'
import { madeHere } from '@/app/common/records/madeHere'
import { tryLater } from '@/app/common/records/tryLater'
import { isWriting } from '@/app/common/records/underWay'
import { hasRefusedText, hasUnsaved } from '@/app/common/text/composing/unsavedTexts'
import { touch } from '@/app/live'
import { Injectable } from '@/app/registry'
import { ApiFailure } from '@/services/apiTypes'
import type { Id } from '@/services/records'
import { delay } from '@/store/delay'
import { session } from '@/store/session'
import type { AnyStore } from '@/store/store'
import { Delivery, isUnjudged } from './Delivery'
import { reportRefused } from './reportRefused'
import type { WaitingWrite } from './waitingWrites'
import type { DataOf, Kind, RecordOf, WriteKind } from './writeKind'
import { WriteQueue } from './WriteQueue'

declare module '@/app/registry' {
  interface Services {
    offlineSync: OfflineSync
  }
}
declare module '@/app/common/appEvents' {
  interface AppEvents {
    offlineSyncNeeded: []
    offlineSyncStart: []
    /** True when everything was sent. */
    offlineSyncEnd: [complete: boolean]
  }
}
declare module '../session/otherTabs' {
  interface TabNews {
    /** A write is on its way. It is left to the others if its tab ends first. */
    writeBegun: []
    writeWaits: []
    writeSettled: [id: string, records: { id: Id }[]]
    /** Answered by the tab that holds the write. */
    writeSought: [id: string]
    writeHeld: [id: string]
    /** Answered by every tab that would lose something. */
    aboutToSignOut: []
    wouldLose: []
  }
}

type NewWrite<K extends Kind> = Pick<WaitingWrite<DataOf<K>>, 'label' | 'data' | 'target' | 'twins'> & {
  kind: K
}

/** Whoever makes a write hears one of these. Once it waits, the rest is up to its kind. */
interface Writer<Made> {
  done(records: Made[]): void
  /** The device keeps the write until `letGo`: then its text is kept elsewhere, sent anew or given up. */
  refused(failure: ApiFailure, letGo: () => void): void
  waits(syncId: string): void
}

type Outcome = 'sent' | 'refused' | 'later'

const replayDelay = 10_000
const retryDelay = 5000
/** How long a sign-out waits for the server. */
const lastChance = 8000
/** Other tabs answer within this time, or have ended. */
const tabsPatience = 300

const pause = (time: number) => session.during(delay(time))

const lineOf = ({ kind, target }: WaitingWrite) => `${kind} ${target}`

/**
 * Sends new cards and comments exactly once and in order: at once if it can, else when the connection is back for good.
 *
 *     new ──► sent at once ──┬─► made
 *      │          │          └─► refused: `returned` to its field, until it is sent anew or given up
 *      │          │ no answer: `inDoubt`   │ its tab has ended, also before the answer
 *      ▼          ▼                        ▼
 *     waits (`queue`) ◄────── no answer ──────┐
 *      │                                      │
 *      └─► claimed by one tab (`held`), ──────┼─► made
 *          looked for if in doubt, sent       └─► refused: waits on; when nothing else does, it is `setAside`
 *                                                 until the user tries again or gives it up
 */
export class OfflineSync extends Injectable(
  'connectivity',
  'deviceSession',
  'otherTabs',
  'swalService',
  'UUIDGenerator',
) {
  autoSync = true
  private readonly writes = new WriteQueue()
  private readonly kinds = new Map<string, WriteKind>()
  private readonly delivery = new Delivery(this.writes, (write) => this.kindOf(write))
  /** What is being sent without having waited: the last write of each line. */
  private readonly sentAtOnce = new Map<string, Promise<void>>()
  /** Refused, and the user knows: they are tried again when the user asks for it, and at the next start. */
  private readonly setAside = new Set<string>()
  private running = false
  private passing?: Promise<unknown>
  private stopping = false
  /** Rises with every write, so that their order survives a restart. */
  private lastMadeAt = 0
  private replayTimer?: ReturnType<typeof setTimeout>

  get queue(): readonly WaitingWrite[] {
    return this.writes.entries
  }

  /** What the server has refused, and the user has been told of. */
  get refused(): WaitingWrite[] {
    return this.queue.filter(({ id }) => this.setAside.has(id))
  }

  /** Done at start, for the writes that wait from before a restart. They show again after each change of `stores`. */
  register<K extends Kind>(
    kind: K,
    handling: WriteKind<DataOf<K>, RecordOf<K>>,
    ...stores: AnyStore[]
  ): void {
    this.kinds.set(kind, handling)
    const showAgain = () => {
      for (const write of this.queue) if (write.kind === kind) this.kindOf(write).show(write)
    }
    for (const store of stores) store.on('changed', showAgain)
  }

  /** Sends the write when those before it are answered. Answers its sync id if it had to be queued at once. */
  try<K extends Kind>(fresh: NewWrite<K>, writer: Writer<RecordOf<K>>): string | undefined {
    const write = this.complete(fresh)
    const line = lineOf(write)
    const before = this.sentAtOnce.get(line)
    if (!before && this.mustWait(write)) return this.keep(write, writer)

    this.writes.saveHeld(write)
    this.otherTabs.tell('writeBegun')
    const send = () => this.sendAtOnce(write, writer)
    const sending = (before ? before.then(send, send) : send()).finally(() => {
      if (this.sentAtOnce.get(line) === sending) this.sentAtOnce.delete(line)
    })
    this.sentAtOnce.set(line, sending)
    return undefined
  }

  push<K extends Kind>(fresh: NewWrite<K>): string {
    return this.keep(this.complete(fresh))
  }

  /** Takes up what waits from before a restart, or in other tabs. */
  async restore(): Promise<void> {
    const known = new Set(this.queue)
    const gone = await this.writes.refresh(this.deviceSession.person)
    for (const write of gone) this.confirm(write, [])
    for (const write of this.queue.filter((write) => !known.has(write))) {
      this.announce(write)
      if (write.inDoubt) this.lookFor(write)
    }
    if (this.writes.elsewhere.length) void this.adoptOrphans(this.writes.elsewhere)
  }

  followOtherTabs(): void {
    const { otherTabs } = this
    otherTabs.on('writeBegun', () => this.replaySoon())
    otherTabs.on('writeWaits', () => void this.restore())
    otherTabs.on('writeSettled', (id, records) => {
      const write = this.writes.find(id)
      if (write) this.confirm(write, records)
    })
    otherTabs.on('writeSought', (id) => {
      if (this.writes.holds(id)) otherTabs.tell('writeHeld', id)
    })
    otherTabs.on('aboutToSignOut', () => {
      if (this.wouldLose() || hasUnsaved()) otherTabs.tell('wouldLose')
    })
  }

  needsSync(): boolean {
    return this.queue.length > 0
  }

  isSyncing(): boolean {
    return this.running
  }

  /** Whether something was written here that the server may not have. */
  wouldLose(): boolean {
    return this.needsSync() || this.writes.isSending || isWriting() || hasRefusedText()
  }

  stopSync(): void {
    this.stopping = true
  }

  replaySoon(): void {
    if (this.connectivity.offline || this.deviceSession.lapsed) return
    this.replayTimer ??= setTimeout(() => void this.replay(), replayDelay)
  }

  cancelReplay(): void {
    clearTimeout(this.replayTimer)
    this.replayTimer = undefined
  }

  /** Before a sign-out. Answers whether nothing is left to lose, in any tab. */
  async sendNow(): Promise<boolean> {
    const sendAll = async () => {
      await Promise.allSettled([...this.sentAtOnce.values(), this.passing])
      await this.restore()
      if (this.needsSync() && !this.connectivity.offline) await this.pass([...this.queue])
    }
    await Promise.race([Promise.all([sendAll(), until(isWriting).toBe(false)]), pause(lastChance)])
    let isLeftElsewhere = false
    const off = this.otherTabs.on('wouldLose', () => (isLeftElsewhere = true))
    this.otherTabs.tell('aboutToSignOut')
    await pause(tabsPatience)
    off()
    return !isLeftElsewhere && !this.wouldLose()
  }

  async sync(retry = false): Promise<void> {
    if (this.running) return
    this.setAside.clear()
    await this.synchronize(retry)
  }

  /** At the user's word, in all tabs and on the device. */
  discard(writes: WaitingWrite[]): void {
    for (const write of writes.filter((write) => this.refused.includes(write))) this.giveUp(write)
  }

  giveUp(write: WaitingWrite): void {
    this.finish(write, [])
  }

  /** Changes what waits, also for the next start. */
  amend<Data extends object>(write: WaitingWrite<Data>, changes: Partial<Data>): void {
    write.data = { ...write.data, ...changes }
    this.writes.note(write, { data: write.data })
  }

  /** When the answer was lost, the server is asked for it: at once or, if it can't be, when the connection is back. */
  private lookFor(write: WaitingWrite): void {
    const look = async () => {
      const claim = await this.writes.claim(write)
      if (typeof claim !== 'object') return
      const found = await this.delivery.find(claim).finally(() => this.writes.release(write))
      if (found && this.queue.includes(write)) this.finish(write, found)
    }
    this.passing = Promise.resolve(this.passing)
      .then(look)
      .catch(() => void tryLater(() => this.lookFor(write), true))
  }

  /** Forgets what waits, in this tab: the session has ended. */
  reset(): void {
    this.cancelReplay()
    this.writes.reset()
    this.sentAtOnce.clear()
    this.setAside.clear()
    this.running = false
    this.passing = undefined
    touch(this)
  }

  /** What was refused shows in its field. When the tab with the field has ended, it shows here. */
  private async adoptOrphans(ids: string[]): Promise<void> {
    const orphans = new Set(ids)
    const off = this.otherTabs.on('writeHeld', (id) => orphans.delete(id))
    for (const id of ids) this.otherTabs.tell('writeSought', id)
    await pause(tabsPatience)
    off()
    if (!orphans.size) return
    this.writes.adopt(orphans)
    await this.restore()
  }

  private complete<K extends Kind>(fresh: NewWrite<K>): WaitingWrite {
    this.lastMadeAt = Math.max(Date.now(), this.lastMadeAt + 1)
    const { person } = this.deviceSession
    return { ...fresh, id: this.UUIDGenerator.uuid4(), person, madeAt: this.lastMadeAt }
  }

  /** The entries that a replay would send. */
  private get due(): WaitingWrite[] {
    return this.queue.filter(({ id }) => !this.setAside.has(id))
  }

  private mustWait(write: WaitingWrite): boolean {
    if (this.connectivity.offline || !this.connectivity.online || this.deviceSession.lapsed) return true
    return this.autoSync && this.due.some((other) => lineOf(other) === lineOf(write))
  }

  private keep(write: WaitingWrite, writer?: Pick<Writer<never>, 'waits'>): string {
    void this.writes.save(write).then(() => this.otherTabs.tell('writeWaits'))
    this.writes.release(write)
    this.writes.add(write)
    writer?.waits(write.id)
    this.announce(write)
    return write.id
  }

  private announce(write: WaitingWrite): void {
    this.kinds.get(write.kind)?.show(write)
    touch(this)
    appEvents.emit('offlineSyncNeeded')
    this.replaySoon()
  }

  private async sendAtOnce(write: WaitingWrite, writer: Writer<{ id: Id }>): Promise<void> {
    // While this tab slept, another one may have taken it over.
    if (this.mustWait(write) || madeHere.hasSettled(write.id)) return void this.keep(write, writer)
    const [sent] = await Promise.allSettled([this.delivery.send(write)])
    if (sent.status === 'fulfilled') {
      this.settle(write, sent.value)
      return writer.done(sent.value)
    }
    const failure = sent.reason as ApiFailure
    if (isUnjudged(failure)) {
      const inDoubt = { ...write, inDoubt: true }
      this.keep(inDoubt, writer)
      return this.lookFor(inDoubt)
    }
    this.writes.note(write, { returned: true })
    writer.refused(failure, () => this.settle(write, []))
  }

  private finish(write: WaitingWrite, records: { id: Id }[]): void {
    this.settle(write, records)
    this.confirm(write, records)
  }

  /** It has come to its end, in these records or in none: the device and the other tabs hear of it. */
  private settle(write: WaitingWrite, records: { id: Id }[]): void {
    const ids = records.map(({ id }) => id)
    madeHere.add(this.kinds.get(write.kind)?.makes ?? write.kind, ids, write.id)
    this.otherTabs.tell('writeSettled', write.id, records)
    this.writes.settle(write)
  }

  /** It has come to its end, here or in another tab, and waits here no longer. */
  private confirm(write: WaitingWrite, records: { id: Id }[]): void {
    this.writes.forget(write)
    this.kinds.get(write.kind)?.confirm(write, records)
    touch(this)
  }

  private async replay(): Promise<void> {
    this.replayTimer = undefined
    if (!this.autoSync) return
    await this.restore()
    if (this.due.length && !this.running && !this.connectivity.offline) await this.synchronize(false)
  }

  private async synchronize(retry: boolean): Promise<void> {
    this.running = true
    const refused = await this.pass()
    if (refused.length && refused.length === this.due.length && this.connectivity.online) {
      for (const { id } of refused) this.setAside.add(id)
      touch(this)
      if (await session.during(reportRefused(this, refused, !retry))) {
        await pause(retryDelay)
        for (const { id } of refused) this.setAside.delete(id)
        return this.synchronize(true)
      }
    }
    this.running = false
    if (this.due.length) this.replaySoon()
  }

  /** Sends entries one after the other, until one has to wait. Answers those that the server refused. */
  private pass(entries?: WaitingWrite[]): Promise<WaitingWrite[]> {
    const refused: WaitingWrite[] = []
    const next = () =>
      (entries ?? this.due).find((write) => this.queue.includes(write) && !refused.includes(write))
    const sendAll = async () => {
      this.stopping = false
      appEvents.emit('offlineSyncStart')
      for (let write = next(); write && !this.stopping && this.connectivity.online; write = next()) {
        const outcome = await this.sendLate(write)
        if (outcome === 'later') break
        if (outcome === 'refused') refused.push(write)
      }
      appEvents.emit('offlineSyncEnd', !this.needsSync())
      return refused.filter((write) => this.queue.includes(write))
    }
    const passing = Promise.resolve(this.passing).then(sendAll)
    this.passing = passing.catch(() => {})
    return passing
  }

  private async sendLate(write: WaitingWrite): Promise<Outcome> {
    // It would go out in the name of a guest.
    if (this.deviceSession.lapsed) return 'later'
    const claim = await this.writes.claim(write)
    if (claim === 'held') return 'later'
    if (claim === 'gone') {
      if (this.queue.includes(write)) this.confirm(write, [])
      return 'sent'
    }
    let records: { id: Id }[]
    try {
      records = await this.delivery.sendUnlessFound(claim)
    } catch (failure) {
      this.writes.release(write)
      if (isUnjudged(failure)) return 'later'
      if (!(failure instanceof ApiFailure)) console.error(failure)
      write.inDoubt = false
      await this.kinds.get(write.kind)?.refuse?.(write, failure as ApiFailure)
      return 'refused'
    }
    this.finish(write, records)
    return 'sent'
  }

  private kindOf({ kind }: WaitingWrite): WriteKind {
    const handling = this.kinds.get(kind)
    if (!handling) throw new Error(`Nobody sends writes of the kind "${kind}"`)
    return handling
  }
}
