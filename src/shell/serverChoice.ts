import { shallowRef } from 'vue'
import { services } from '@/app/registry'

const key = 'morvaneBaseUrl'

/** The server that is used unless the user names another: a setting of the build. */
export const defaultServer = (import.meta.env.VITE_SERVER_URL as string | undefined) || location.origin

const custom = shallowRef<string | null>(null)

/** Which server the application talks to. */
export const serverChoice = {
  /** The user's own server, as typed. */
  get custom(): string | null {
    return custom.value
  },

  restore(): void {
    this.use(localStorage.getItem(key))
  },

  /** Takes another server, or the default one. It gets nothing that belongs to the one before it. */
  async change(url: string | null): Promise<void> {
    await services.authentification.clearStorageBeforeLogout()
    this.use(url)
  },

  use(url: string | null): void {
    custom.value = url || null
    this.keep()
    services.baseUrl.set(url || defaultServer)
  },

  /** Writes the choice to the local storage, which may have been cleared meanwhile. */
  keep(): void {
    if (custom.value) localStorage.setItem(key, custom.value)
    else localStorage.removeItem(key)
  },
}
