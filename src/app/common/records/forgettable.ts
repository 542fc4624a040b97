import { ApiFailure } from '@/services/apiTypes'
import { StoreNotFoundError } from '@/store'

/** Answers a promise for which nobody has to wait: a refused request has been reported by then. */
export function forgettable<T>(promise: Promise<T>): Promise<T> {
  promise.catch((reason: unknown) => {
    if (!(reason instanceof ApiFailure || reason instanceof StoreNotFoundError)) console.error(reason)
  })
  return promise
}
