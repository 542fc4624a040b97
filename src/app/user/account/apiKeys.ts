/*
 * Reads the user's API key and requests a new one, with `readApiKey` passed to `sendOnce` as the
 * way to find a key that was already made.
 */
import { sendOnce } from '@/app/common/records/sendOnce'
import { quietly, write } from '@/app/common/records/write'
import { services } from '@/app/registry'

export interface ApiKey {
  key: string
}

/** People have one, which shows here. */
export const readApiKey = async (): Promise<ApiKey | undefined> =>
  (await quietly<ApiKey[]>(services.userService.list_api_keys().get)).at(0)

export const requestApiKey = (): Promise<ApiKey> =>
  write({
    send: sendOnce(services.userService.create_api_key().post, { makes: 'API key', find: readApiKey }),
  })
