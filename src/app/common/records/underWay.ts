import { shallowReactive } from 'vue'
import { session } from '@/store/session'

/** Changes that the server may not have yet. */
export const underWay = shallowReactive(new Set<object>())
session.onEnd(() => underWay.clear())

/** Whether a page that ends now may take a change with it. */
export const isWriting = (): boolean => underWay.size > 0

/** For what comes before a write, such as a look at what it would replace. */
export function countAsWriting(work: Promise<unknown>): void {
  underWay.add(work)
  const end = () => underWay.delete(work)
  work.then(end, end)
}
