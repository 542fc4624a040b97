import { Injectable } from '@/app/registry'
import { StoreLocalStorage, StoreRegistry } from '@/store'

declare module '@/app/registry' {
  interface Services {
    clearLocalStorage: ClearLocalStorage
  }
}

/** Removes the records of the user from memory and from the offline database. Writes that wait are kept elsewhere. */
export class ClearLocalStorage extends Injectable('projectOfflineAvailability') {
  async clearAll(): Promise<void> {
    await StoreLocalStorage.clear()
    StoreRegistry.clearAll()
    this.projectOfflineAvailability.clearAll()
  }
}
