import { useEventListener } from '@vueuse/core'
import { attempt } from '@/app/common/browser/localValue'
import { UUIDGenerator } from '@/app/common/browser/UUIDGenerator'
import { madeHere } from '@/app/common/records/madeHere'
import { session } from '@/store/session'
import { waitingWrites, type WaitingWrite } from './waitingWrites'

/** A tab that is silent for so long has ended. Shorter than the pause before a replay, which a restart waits anyway. */
const holdTime = 8000
const renewalTime = 2000

/** A write as it is to be sent; or another tab sends it, or has sent it. */
export type Claim = WaitingWrite | 'held' | 'gone'

const ignore = () => {}

const nameKey = 'tabName'

/** A reload goes by the name of its page, and on with what that held. A duplicated tab gets a name of its own. */
function nameTab(): string {
  const name = attempt(() => sessionStorage.getItem(nameKey)) ?? UUIDGenerator.uuid4()
  const forget = () => attempt(() => sessionStorage.removeItem(nameKey))
  forget()
  useEventListener('pagehide', () => attempt(() => sessionStorage.setItem(nameKey, name)))
  useEventListener('pageshow', forget)
  return name
}

/**
 * The writes that wait, as this tab knows them, and their copies on the device. A tab holds the write that it sends
 * by a mark in its copy, which needs no secure context as Web Locks do. It all works on when the database doesn't.
 */
export class WriteQueue {
  entries: WaitingWrite[] = []
  /** The ids of refused writes whose texts other tabs show, unless these have ended. */
  elsewhere: string[] = []
  private readonly tab = nameTab()
  /** Writes of this tab that the device holds no copy of (yet): no other tab can know them. */
  private readonly unsaved = new Set<string>()
  /** Writes that this tab is sending, whether they waited or not. */
  private readonly held = new Set<string>()
  /** Refused writes whose tabs have ended. */
  private readonly orphans = new Set<string>()

  get isSending(): boolean {
    return this.held.size > 0
  }

  holds(id: string): boolean {
    return this.held.has(id)
  }

  adopt(orphans: Iterable<string>): void {
    for (const id of orphans) this.orphans.add(id)
  }

  add(write: WaitingWrite): void {
    this.entries.push(write)
    this.entries.sort((a, b) => a.madeAt - b.madeAt)
  }

  /** Makes the copy of a write that waits. */
  async save(write: WaitingWrite): Promise<void> {
    this.unsaved.add(write.id)
    const copy = write.inDoubt ? this.marked(write) : write
    // One that is being sent has its copy, which may tell more.
    const saving = this.held.has(write.id)
      ? waitingWrites.change(write.id, (stored) => ({ ...stored, ...copy }))
      : waitingWrites.add(copy)
    await saving.then(() => this.unsaved.delete(write.id), ignore)
  }

  /** Adds to the copy what the next run has to know. */
  note({ id }: WaitingWrite, news: Partial<WaitingWrite>): void {
    void waitingWrites.change(id, (stored) => stored && { ...stored, ...news }).catch(ignore)
  }

  /** Makes the copy of a new write that is sent at once, for the case that the tab ends before the answer. */
  saveHeld(write: WaitingWrite): void {
    void this.save({ ...write, inDoubt: true })
    this.hold(write.id)
  }

  /**
   * Takes up what other tabs and earlier runs have left. Answers the entries that are gone from the device, or back
   * with their writer in another tab.
   */
  async refresh(person: string): Promise<WaitingWrite[]> {
    const saved = this.entries.filter(({ id }) => !this.unsaved.has(id))
    const all = await session.during(waitingWrites.load().catch(ignore))
    if (!all) return []
    const isElsewhere = (write: WaitingWrite) =>
      !!write.returned && this.isHeldElsewhere(write) && !this.orphans.has(write.id)
    this.elsewhere = all.filter(isElsewhere).map(({ id }) => id)
    const stored = all.filter((write) => !isElsewhere(write))
    for (const write of stored) {
      if (madeHere.hasSettled(write.id)) void waitingWrites.remove(write.id).catch(ignore)
      else if (write.person !== person || this.held.has(write.id) || this.find(write.id)) continue
      else this.add(write)
    }
    return saved.filter(
      ({ id }) => this.find(id) && !this.held.has(id) && !stored.some((one) => one.id === id),
    )
  }

  /** Reads an entry again and holds it for this tab, until `release`. */
  async claim(write: WaitingWrite): Promise<Claim> {
    const { id, data } = write
    const isOnlyHere = this.unsaved.has(id)
    // Unless the device says otherwise, another tab may have sent what it could read.
    let claim: Claim = { ...write, inDoubt: write.inDoubt || !isOnlyHere }
    const reading = waitingWrites.change(id, (stored = isOnlyHere ? write : undefined) => {
      if (!stored) claim = 'gone'
      else if (this.isHeldElsewhere(stored)) claim = 'held'
      else {
        claim = { ...stored, inDoubt: stored.inDoubt || write.inDoubt }
        return this.marked({ ...stored, returned: false })
      }
    })
    await session.during(reading.then(() => this.unsaved.delete(id), ignore))
    if (madeHere.hasSettled(id)) return 'gone'
    if (typeof claim === 'object') {
      // What it is now, also if it was changed here meanwhile.
      if (write.data !== data) claim.data = write.data
      Object.assign(write, { inDoubt: true, data: claim.data })
      this.hold(id)
    }
    return claim
  }

  /** The mark runs out by itself: a server that gave no answer may still be at work. */
  release({ id }: WaitingWrite): void {
    this.held.delete(id)
  }

  /** The write has come to its end. */
  settle(write: WaitingWrite): void {
    this.forget(write)
    void waitingWrites.remove(write.id).catch(ignore)
  }

  /** In this tab only. */
  forget({ id }: WaitingWrite): void {
    this.entries = this.entries.filter((write) => write.id !== id)
    this.unsaved.delete(id)
    this.held.delete(id)
  }

  find(id: string): WaitingWrite | undefined {
    return this.entries.find((write) => write.id === id)
  }

  reset(): void {
    this.entries = []
    this.elsewhere = []
    this.unsaved.clear()
    this.held.clear()
    this.orphans.clear()
  }

  private marked(write: WaitingWrite): WaitingWrite {
    return { ...write, inDoubt: true, held: { by: this.tab, at: Date.now() } }
  }

  private isHeldElsewhere({ held }: WaitingWrite): boolean {
    return !!held && held.by !== this.tab && Math.abs(Date.now() - held.at) < holdTime
  }

  private hold(id: string): void {
    this.held.add(id)
    // Each timer starts from an answer of the database: browsers slow down chains of timers in hidden tabs.
    const renewSoon = () =>
      setTimeout(() => {
        if (!this.held.has(id)) return
        void waitingWrites.change(id, (stored) => stored && this.marked(stored)).then(renewSoon, renewSoon)
      }, renewalTime)
    renewSoon()
  }
}
