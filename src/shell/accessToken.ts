import { services } from '@/app/registry'
import { bridge } from './bridge'
import { serverChoice } from './serverChoice'

const key = 'accessToken'

interface Issued {
  /** Null: the cookie of the server's pages serves in its place. */
  token: string | null
  server: string
}

let held: Issued | null = null

/** A token goes with every request to the server that issued it, and to no other. */
function hold(issued: Issued | null): void {
  held = issued
  const token = issued?.server === serverChoice.url ? issued.token : undefined
  services.tarselServiceFactory.setDefaultHeader('Authorization', token ? `Bearer ${token}` : undefined)
  services.tarselServiceFactory.usesCookies = !bridge.openBrowser || token === null
}

/**
 * The proof of who is signed in. It lies in the protected storage of the device; without one, it is gone
 * when the application ends.
 */
export const accessToken = {
  /** A token that the device can't read any more is as good as none: the user signs in again. */
  async restore(): Promise<void> {
    const stored = await bridge.credentials
      ?.get(key)
      .then((text) => JSON.parse(text ?? 'null') as Issued | null)
      .catch(() => null)
    hold(stored ?? held)
  },

  /** A device that can't keep it has the user sign in again at the next start. */
  async set(token: string | null): Promise<void> {
    hold({ token, server: serverChoice.url })
    await bridge.credentials?.set(key, JSON.stringify(held)).catch(console.error)
  },

  /** The server switches users by its cookie and hands out no token then. Each tab follows from its next start. */
  async leaveToCookie(): Promise<void> {
    await bridge.credentials?.set(key, JSON.stringify({ token: null, server: serverChoice.url }))
  },

  isInUse: (): boolean => !!held?.token && held.server === serverChoice.url,

  followServer: (): void => hold(held),

  /** For this tab only: the device may hold the next person's already. */
  letGo(): void {
    hold(null)
    bridge.credentials?.removeFromTab?.(key)
  },

  async remove(): Promise<void> {
    hold(null)
    await bridge.credentials?.remove(key)
  },
}
