import { onScopeDispose, shallowReactive } from 'vue'
import { services } from '@/app/registry'
import { ApiFailure } from '@/services/apiTypes'
import { isPassing } from '@/store'
import { latest } from '../latest'
import { tryLater } from '../records/tryLater'

export interface Loading {
  state: 'loading' | 'loaded' | 'failed'
  load(): Promise<void>
}

/**
 * Fetches what a panel lists, now and whenever it is asked to; after a failure also by itself. Only the newest answer
 * is handed to `take`.
 */
export function useLoading<Answer>(fetch: () => Promise<Answer>, take?: (answer: Answer) => void): Loading {
  const newest = latest()
  let stopTrying = () => {}
  const loading: Loading = shallowReactive({
    state: 'loading',
    load() {
      if (loading.state === 'failed') loading.state = 'loading'
      return ask()
    },
  })

  async function ask(): Promise<void> {
    stopTrying()
    // It would hang as long as the server does.
    const answer = services.connectivity.offline ? Promise.reject(new ApiFailure(0)) : fetch()
    const [result] = await newest(Promise.allSettled([answer]))
    if (result.status === 'fulfilled') take?.(result.value)
    else stopTrying = tryLater(() => void ask(), !isPassing(result.reason as ApiFailure))
    loading.state = result.status === 'fulfilled' ? 'loaded' : 'failed'
  }
  onScopeDispose(() => {
    newest.cancel()
    stopTrying()
  })
  void ask()
  return loading
}
