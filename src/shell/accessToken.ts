import { services } from '@/app/registry'
import { bridge } from './bridge'
import { serverChoice } from './serverChoice'

const key = 'accessToken'

interface Issued {
  token: string
  server: string
}

let held: Issued | null = null

/** A token goes with every request to the server that issued it, and to no other. */
function hold(issued: Issued | null): void {
  held = issued
  const isIssuer = issued?.server === serverChoice.url
  services.tarselServiceFactory.setDefaultHeader(
    'Authorization',
    isIssuer ? `Bearer ${issued.token}` : undefined,
  )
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
  async set(token: string): Promise<void> {
    hold({ token, server: serverChoice.url })
    await bridge.credentials?.set(key, JSON.stringify(held)).catch(console.error)
  },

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
