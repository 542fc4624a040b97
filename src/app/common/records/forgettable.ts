import { ApiFailure } from '@/services/apiTypes'
import { StoreNotFoundError } from '@/store'
import { Dismissed } from '../modal'
import { excuse } from '../uncaught'

/** Answers a promise for which nobody has to wait: a refusal has been reported by then, and to cancel is no fault. */
export function forgettable<T>(promise: Promise<T>): Promise<T> {
  promise.catch((reason: unknown) => {
    if (reason instanceof ApiFailure || reason instanceof StoreNotFoundError) excuse(reason)
    else if (!(reason instanceof Dismissed)) console.error(reason)
  })
  return promise
}
