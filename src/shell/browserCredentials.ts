import { del, get, set } from 'idb-keyval'
import { deviceDatabase } from '@/app/common/browser/deviceDatabase'
import { attempt } from '@/app/common/browser/localValue'
import type { Credentials } from './bridge'

interface Sealed {
  key: CryptoKey
  iv: Uint8Array<ArrayBuffer>
  data: ArrayBuffer
}

const database = deviceDatabase('Credentials')

async function seal(text: string): Promise<Sealed> {
  const key = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt'])
  const iv = crypto.getRandomValues(new Uint8Array(12))
  const data = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, new TextEncoder().encode(text))
  return { key, iv, data }
}

const unseal = async ({ key, iv, data }: Sealed): Promise<string> =>
  new TextDecoder().decode(await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, key, data))

const removeFromTab = (name: string) => void attempt(() => sessionStorage.removeItem(name))

/**
 * A browser has no protected storage. Secrets are kept for all tabs, encrypted under a key that scripts can use but
 * not export. Where there is no such key (on plain http) or no database for it, they stay with this tab and end with it.
 */
export const browserCredentials: Credentials = {
  async get(name) {
    const own = attempt(() => sessionStorage.getItem(name))
    if (own) return own
    const sealed = await database((store) => get<Sealed>(name, store))
    return sealed ? unseal(sealed) : null
  },

  async set(name, value) {
    try {
      const sealed = await seal(value)
      await database((store) => set(name, sealed, store))
      removeFromTab(name)
    } catch {
      sessionStorage.setItem(name, value)
    }
  },

  async remove(name) {
    removeFromTab(name)
    await database((store) => del(name, store))
  },

  removeFromTab,
}
