import { shallowRef } from 'vue'
import { readLocalText, removeLocal, writeLocalText } from '@/app/common/browser/localValue'
import { services } from '@/app/registry'

const key = 'morvaneBaseUrl'

/** The server that is used unless the user names another: a setting of the build. */
export const defaultServer = (import.meta.env.VITE_SERVER_URL as string | undefined) || location.origin

const custom = shallowRef<string | null>(null)

function isServerAddress(text: string): boolean {
  try {
    return /^https?:$/.test(new URL(text).protocol)
  } catch {
    return false
  }
}

/** Which server the application talks to. */
export const serverChoice = {
  /** The user's own server, as typed. */
  get custom(): string | null {
    return custom.value
  },

  get url(): string {
    return custom.value ?? defaultServer
  },

  restore(): void {
    const stored = readLocalText(key)
    this.use(stored && isServerAddress(stored) ? stored : null)
  },

  /** Takes another server, or the default one, in all tabs. */
  change(url: string | null): Promise<void> {
    return services.deviceSession.changeServer(() => {
      this.use(url || null)
      this.keep()
    })
  },

  use(url: string | null): void {
    custom.value = url
    services.baseUrl.set(this.url, !!custom.value)
  },

  keep(): void {
    if (custom.value) writeLocalText(key, custom.value)
    else removeLocal(key)
  },
}
