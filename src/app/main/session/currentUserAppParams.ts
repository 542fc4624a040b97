import { makeTurns } from '@/app/common/records/makeTurns'
import { write } from '@/app/common/records/write'
import { Injectable } from '@/app/registry'

declare module '@/app/registry' {
  interface Services {
    currentUserAppParams: CurrentUserAppParams
  }
}

/** Preferences of the interface, which the server keeps so that they follow the user to every device. */
export class CurrentUserAppParams extends Injectable('currentUser', 'userService') {
  private readonly inTurn = makeTurns()

  /** `reset` drops all others. */
  update(params: Record<string, unknown>, reset = false): void {
    const { currentUser } = this
    const app_params = reset ? params : { ...currentUser.app_params, ...params }
    if (!currentUser.isAuthenticated()) {
      currentUser.app_params = app_params
      return
    }
    currentUser.set({ app_params })
    const send = this.userService.update_app_params(params, !reset).put
    // A preference that the server misses is not worth an alert.
    this.inTurn(() => write({ send, failed: () => {} })).catch(() => {})
  }

  set(key: string, value: unknown): void {
    this.update({ [key]: value })
  }

  /** The stored value; false, 0 and an empty text count as not stored. */
  get<T>(key: string): T | null
  get<T>(key: string, byDefault: T): T
  get(key: string, byDefault: unknown = null): unknown {
    return this.currentUser.app_params[key] || byDefault
  }
}
