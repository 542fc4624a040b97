import { clear, createStore, type UseStore } from 'idb-keyval'
import { inTime, Silence } from './inTime'

const database = createStore('StoreV1', 'records')

/** The database on this device. The application works without it, so a call that fails or is late answers nothing. */
class OfflineDatabase {
  /** The last call is overdue. Reading would only keep screens waiting, until a call has been answered again. */
  private isStalled = false
  /** What it holds may be another person's. */
  private isToBeEmptied = false
  private isReported = false

  async read<T>(action: (database: UseStore) => Promise<T>): Promise<T | undefined> {
    return this.isStalled || this.isToBeEmptied ? undefined : this.attempt(action)
  }

  /** Answers whether it is known to be written. */
  async write(action: (database: UseStore) => Promise<unknown>): Promise<boolean> {
    return (await this.attempt((database) => action(database).then(() => true))) ?? false
  }

  async clear(): Promise<void> {
    this.isToBeEmptied = true
    await this.write((database) => clear(database).then(() => (this.isToBeEmptied = false)))
  }

  private async attempt<T>(action: (database: UseStore) => Promise<T>): Promise<T | undefined> {
    try {
      return await inTime(action(database).finally(() => (this.isStalled = false)))
    } catch (error) {
      if (error instanceof Silence) this.isStalled = true
      // One line on the console will do.
      if (!this.isReported) console.warn('Records cannot be kept on this device', error)
      this.isReported = true
      return undefined
    }
  }
}

export const offlineDatabase = new OfflineDatabase()
