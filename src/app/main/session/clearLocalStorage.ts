import { Injectable } from '@/app/registry'
import { StoreLocalStorage, StoreRegistry } from '@/store'

declare module '@/app/registry' {
  interface Services {
    clearLocalStorage: ClearLocalStorage
  }
}

/** Empties the offline database. Nothing is written to it again before the callback has run. */
export async function clearOfflineStore(callback?: () => void): Promise<void> {
  console.info('Clearing local storage')
  await StoreLocalStorage.clear()
  try {
    callback?.()
  } finally {
    StoreLocalStorage.resume()
  }
}

/** Removes the records of the user from memory and from the offline database. Writes that wait are kept elsewhere. */
export class ClearLocalStorage extends Injectable('projectOfflineAvailability') {
  async clearAll(): Promise<void> {
    await clearOfflineStore(() => StoreRegistry.clearAll())
    this.projectOfflineAvailability.clearAll()
  }
}
