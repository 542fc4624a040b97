import { Injectable } from '@/app/registry'
import { StoreLocalStorage, StoreRegistry } from '@/store'

declare module '@/app/registry' {
  interface Services {
    clearLocalStorage: ClearLocalStorage
  }
}

/** Removes the records of the user from memory and from the offline database. */
export class ClearLocalStorage extends Injectable('offlineSync') {
  async clearAll(): Promise<void> {
    await StoreLocalStorage.clear()
    StoreRegistry.clearAll()
    // Which workspaces can be opened without a connection: none, now.
    localStorage.removeItem('offlineProjects')
    this.offlineSync.saveAgain()
  }
}
