import { offlineDatabase } from './offlineDatabase'
import { savedAsList, SavedOneByOne, type Records, type SavedForm } from './savedForms'
import { session } from '../session'

const WRITE_DELAY = 1000
const URGENT_DELAY = 20

/** Not while somebody scrolls or drags. */
const whenIdle = (task: () => void) =>
  typeof requestIdleCallback === 'function' ? requestIdleCallback(task, { timeout: 3000 }) : task()

/** What a store, or a snapshot of a view, keeps under its key in the offline database. */
export class StoreLocalStorage {
  private static readonly items = new Map<string, StoreLocalStorage>()
  private static isBeingEmptied = false
  private static holds = 0

  /** Its writes wait neither for a pause nor for an idle page. */
  isUrgent = false
  private form!: SavedForm
  private waiting?: () => Records
  private writing?: Records
  private timer?: ReturnType<typeof setTimeout>
  private isJustTimed = false
  private reading?: Promise<Records | undefined>

  private constructor(private readonly makeForm: () => SavedForm) {
    this.reset()
  }

  /** All who use a key share its item, so their writes merge into one. One by one, only changes are written. */
  static of(key: string, isOneByOne = false): StoreLocalStorage {
    let item = this.items.get(key)
    if (!item) {
      item = new StoreLocalStorage(() => (isOneByOne ? new SavedOneByOne(key) : savedAsList(key)))
      this.items.set(key, item)
    }
    return item
  }

  /**
   * Empties the database. Writes that wait are dropped, and none begins until `resume`: empty the stores between
   * the two, or their records would come back.
   */
  static async clear(): Promise<void> {
    this.isBeingEmptied = true
    for (const item of this.items.values()) item.reset()
    await offlineDatabase.clear()
  }

  static resume(): void {
    this.isBeingEmptied = false
  }

  /** While the stores hold what must not stay on this device. Writes wait until the answered function is called. */
  static holdWrites(): () => void {
    this.holds++
    return () => {
      this.holds--
      for (const item of this.items.values()) if (item.waiting) item.persist(item.waiting)
    }
  }

  /** Writes the records a second after the last call, as they are then. */
  persist(records: () => Records): void {
    if (StoreLocalStorage.isBeingEmptied) return
    this.waiting = records
    // A long list calls this for each of its records. Timers cost more than storing them: one serves for all.
    if (this.isJustTimed) return
    this.isJustTimed = true
    queueMicrotask(() => (this.isJustTimed = false))
    clearTimeout(this.timer)
    const write = session.guard(() => void this.write())
    const writeWhenIdle = session.guard(() => whenIdle(write))
    this.timer = this.isUrgent ? setTimeout(write, URGENT_DELAY) : setTimeout(writeWhenIdle, WRITE_DELAY)
  }

  /** Drops the write that waits, or only if it is that of `records`. */
  cancel(records = this.waiting): void {
    if (records !== this.waiting) return
    this.waiting = undefined
    this.isJustTimed = false
    clearTimeout(this.timer)
  }

  /** The records that are not all written yet. */
  pending(): Records | undefined {
    return this.waiting?.() ?? this.writing
  }

  async load(): Promise<Records | undefined> {
    if (StoreLocalStorage.isBeingEmptied) return undefined
    return (this.reading ??= this.form.read().finally(() => (this.reading = undefined)))
  }

  private reset(): void {
    this.cancel()
    this.writing = this.reading = undefined
    this.form = this.makeForm()
  }

  private async write(): Promise<void> {
    const { waiting } = this
    if (!waiting || StoreLocalStorage.holds) return
    if (this.writing || this.reading) return this.persist(waiting)
    this.waiting = undefined
    const records = (this.writing = waiting())
    const { number } = session
    await this.form.write(records, () => this.writing === records && session.number === number)
    if (this.writing === records) this.writing = undefined
  }
}
