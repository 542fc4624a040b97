import { ApiFailure } from '@/services/apiTypes'
import { StoreNotFoundError } from '@/store'
import { Dismissed } from '../modal'

/** Answers a promise for which nobody has to wait: a refusal has been reported by then, and to cancel is no fault. */
export function forgettable<T>(promise: Promise<T>): Promise<T> {
  promise.catch((reason: unknown) => {
    if (![ApiFailure, StoreNotFoundError, Dismissed].some((Known) => reason instanceof Known))
      console.error(reason)
  })
  return promise
}
