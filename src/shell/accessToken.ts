import { services } from '@/app/registry'
import { bridge } from './bridge'

const key = 'accessToken'

/** Sends the token with every request to the server, or none. */
function send(token: string | null): void {
  services.tarselServiceFactory.setDefaultHeader('Authorization', token ? `Bearer ${token}` : undefined)
}

/**
 * The proof of who is signed in. It lies in the protected storage of the device; without one, it is gone
 * when the application ends.
 */
export const accessToken = {
  /** A token that the device can't read any more is as good as none: the user signs in again. */
  async restore(): Promise<void> {
    send((await bridge.credentials?.get(key).catch(() => null)) ?? null)
  },

  /** A device that can't keep it has the user sign in again at the next start. */
  async set(token: string): Promise<void> {
    send(token)
    await bridge.credentials?.set(key, token).catch(console.error)
  },

  async remove(): Promise<void> {
    send(null)
    await bridge.credentials?.remove(key)
  },
}
