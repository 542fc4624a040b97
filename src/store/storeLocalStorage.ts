import { clear, createStore, get, set } from 'idb-keyval'
import { session } from './session'

type Records = readonly object[]

const WRITE_DELAY = 1000
/** A database that is silent for so long counts as missing: the application waits for it at start. */
const PATIENCE = 3000

/** Copying thousands of records takes longer than a frame: not while somebody scrolls or drags. */
const whenIdle = (task: () => void) =>
  typeof requestIdleCallback === 'function' ? requestIdleCallback(task, { timeout: 3000 }) : task()

const database = createStore('StoreV1', 'records')

/** One item of the offline database: the records that a store, or a snapshot of a view, keeps under its key. */
export class StoreLocalStorage {
  private static readonly items = new Map<string, StoreLocalStorage>()
  private static isBeingEmptied = false
  private static isMissing = false
  private static isReported = false

  private waiting?: () => Records
  private timer?: ReturnType<typeof setTimeout>
  private reading?: Promise<Records | undefined>
  private isWriting = false

  private constructor(readonly key: string) {}

  /** All who use a key share its item, so their writes merge into one. */
  static of(key: string): StoreLocalStorage {
    let item = this.items.get(key)
    if (!item) this.items.set(key, (item = new StoreLocalStorage(key)))
    return item
  }

  /**
   * Empties the database. Writes that wait are dropped, and none begins until `resume`: empty the stores between
   * the two, or their records would come back.
   */
  static async clear(): Promise<void> {
    this.isBeingEmptied = true
    for (const item of this.items.values()) item.cancel()
    const isEmpty = await this.attempt(() => clear(database).then(() => true))
    if (!isEmpty) this.isMissing = true
  }

  static resume(): void {
    this.isBeingEmptied = false
  }

  private static get isOpen(): boolean {
    return !this.isMissing && !this.isBeingEmptied
  }

  /** Answers nothing when the database fails. The application works without it; one line on the console will do. */
  private static async attempt<T>(action: () => Promise<T>): Promise<T | undefined> {
    let timer: ReturnType<typeof setTimeout> | undefined
    const silence = new Promise<never>((_, reject) => {
      timer = setTimeout(() => {
        this.isMissing = true
        reject(new Error('The offline database does not answer'))
      }, PATIENCE)
    })
    try {
      return await Promise.race([action(), silence])
    } catch (error) {
      if (!this.isReported) console.warn('Records cannot be kept on this device', error)
      this.isReported = true
      return undefined
    } finally {
      clearTimeout(timer)
    }
  }

  /** Writes the records a second after the last call, as they are then. */
  persist(records: () => Records): void {
    if (!StoreLocalStorage.isOpen) return
    this.waiting = records
    clearTimeout(this.timer)
    this.timer = setTimeout(
      session.guard(() => whenIdle(session.guard(() => void this.write()))),
      WRITE_DELAY,
    )
  }

  /** Drops the write that waits, or only if it is that of `records`. */
  cancel(records = this.waiting): void {
    if (records !== this.waiting) return
    this.waiting = undefined
    clearTimeout(this.timer)
  }

  /** The records that wait to be written. */
  pending(): Records | undefined {
    return this.waiting?.()
  }

  load(): Promise<Records | undefined> {
    this.reading ??= this.read().finally(() => (this.reading = undefined))
    return this.reading
  }

  private async write(): Promise<void> {
    const { waiting } = this
    if (!waiting) return
    if (this.isWriting || this.reading) return this.persist(waiting)
    this.waiting = undefined
    this.isWriting = true
    await StoreLocalStorage.attempt(() => set(this.key, waiting(), database))
    this.isWriting = false
  }

  private async read(): Promise<Records | undefined> {
    if (!StoreLocalStorage.isOpen) return undefined
    return StoreLocalStorage.attempt(() => get<Records>(this.key, database))
  }
}
