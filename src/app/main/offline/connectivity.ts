import { shallowRef } from 'vue'
import { appEvents } from '@/app/common/appEvents'
import type { Screen } from '@/app/screen'
import type { Off } from '@/store/emitter'

declare module '@/app/registry' {
  interface Services {
    connectivity: Connectivity
  }
}
declare module '@/app/common/appEvents' {
  interface AppEvents {
    connectivityChanged: [connected: boolean]
  }
}

/** A network that comes back within this time never shows the application as disconnected. */
const lossDelay = 3000

/**
 * Whether the server can be reached: `online` is what the device says about its network, `connected` what
 * requests and the push connection have found. Both can be read in templates.
 */
export class Connectivity {
  /** Set by screens that work without a session; nothing is reported meanwhile. */
  disabled = false
  private readonly onlineState = shallowRef(navigator.onLine ?? true)
  private readonly connectedState = shallowRef(this.onlineState.value)
  private lossTimer?: ReturnType<typeof setTimeout>

  constructor() {
    addEventListener('offline', () => {
      this.online = false
      clearTimeout(this.lossTimer)
      this.lossTimer = setTimeout(() => this.notifyConnectionLost(), lossDelay)
    })
    addEventListener('online', () => {
      this.online = true
      clearTimeout(this.lossTimer)
      this.notifyConnectionRecovered()
    })
  }

  get online(): boolean {
    return this.onlineState.value
  }

  set online(online: boolean) {
    this.onlineState.value = online
  }

  get connected(): boolean {
    return this.connectedState.value
  }

  /** The one test for everything that needs the server. */
  get offline(): boolean {
    return !this.connected && !this.disabled
  }

  notifyConnectionLost(): void {
    if (this.disabled || (!this.connected && !this.online)) return
    this.change(false)
  }

  notifyConnectionRecovered(): void {
    if (this.disabled || (this.connected && this.online)) return
    this.change(true)
  }

  /**
   * Calls back at every change for as long as the screen lives, and at once with the present state unless
   * `immediate` is false. With true in place of `onLost`, `onConnected` hears both states.
   */
  watch(
    screen: Screen,
    onConnected?: (connected: boolean) => void,
    onLost?: (() => void) | true,
    immediate = true,
  ): Off {
    const tell = (connected: boolean) => {
      if (connected || onLost === true) onConnected?.(connected)
      else onLost?.()
    }
    const off = appEvents.on('connectivityChanged', tell)
    const forget = screen.whenEnded(off)
    if (immediate) tell(this.connected)
    return () => {
      forget()
      off()
    }
  }

  /** Calls back once, as soon as the application is connected. */
  once(screen: Screen, callback: () => void): Off {
    if (this.connected) {
      callback()
      return () => {}
    }
    const off = this.watch(
      screen,
      () => {
        off()
        callback()
      },
      undefined,
      false,
    )
    return off
  }

  private change(connected: boolean): void {
    this.connectedState.value = connected
    appEvents.emit('connectivityChanged', connected)
  }
}
