import { appEvents } from '@/app/common/appEvents'
import { makeTurns } from '@/app/common/records/makeTurns'
import { alerting, write, type OnRefused } from '@/app/common/records/write'
import { Injectable } from '@/app/registry'
import { isPassing } from '@/store'

declare module '@/app/registry' {
  interface Services {
    currentUserAppParams: CurrentUserAppParams
  }
}
declare module '@/app/common/appEvents' {
  interface AppEvents {
    /** The server has refused one: the former value counts again. */
    preferenceRefused: []
  }
}

type Params = Record<string, unknown>

/** Preferences of the interface, which the server keeps so that they follow the user to every device. */
export class CurrentUserAppParams extends Injectable('currentUser', 'userService') {
  private readonly inTurn = makeTurns()

  /** What the user has chosen. `reset` drops all others. */
  update(params: Params, reset = false): void {
    const { currentUser } = this
    const former = currentUser.app_params
    const chosen = { ...(!reset && former), ...params }
    this.keep(chosen, params, reset, (failure) => {
      // One that got lost on its way is not worth an alert.
      if (!failure || isPassing(failure)) return
      const shown = { ...former, ...currentUser.app_params }
      // A later choice that is refused, too, goes back to `chosen`.
      for (const held of [chosen, shown])
        for (const key in params) if (held[key] === params[key]) held[key] = former[key]
      currentUser.set({ app_params: shown })
      appEvents.emit('preferenceRefused')
      alerting()(failure)
    })
  }

  set(key: string, value: unknown): void {
    this.update({ [key]: value })
  }

  /** What the application remembers by itself: nobody hears when the server doesn't. */
  note(key: string, value: unknown): void {
    const params = { [key]: value }
    this.keep({ ...this.currentUser.app_params, ...params }, params, false, () => {})
  }

  /** The stored value; false, 0 and an empty text count as not stored. */
  get<T>(key: string): T | null
  get<T>(key: string, byDefault: T): T
  get(key: string, byDefault: unknown = null): unknown {
    return this.currentUser.app_params[key] || byDefault
  }

  private keep(app_params: Params, sent: Params, reset: boolean, failed: OnRefused): void {
    const { currentUser } = this
    if (!currentUser.isAuthenticated()) {
      currentUser.app_params = app_params
      return
    }
    currentUser.set({ app_params })
    const send = this.userService.update_app_params(sent, !reset).put
    this.inTurn(() => write({ send, failed })).catch(() => {})
  }
}
