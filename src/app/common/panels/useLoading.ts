import { whenever } from '@vueuse/core'
import { shallowReactive } from 'vue'
import { services } from '@/app/registry'
import { latest } from '../latest'

export interface Loading {
  state: 'loading' | 'loaded' | 'failed'
  load(): Promise<void>
}

/**
 * Fetches what a panel lists, now and whenever it is asked to; after a failure also when the connection is back. Only
 * the newest answer is handed to `take`.
 */
export function useLoading<Answer>(fetch: () => Promise<Answer>, take?: (answer: Answer) => void): Loading {
  const newest = latest()
  const loading: Loading = shallowReactive({
    state: 'loading',
    async load() {
      if (loading.state === 'failed') loading.state = 'loading'
      const [result] = await newest(Promise.allSettled([fetch()]))
      if (result.status === 'fulfilled') take?.(result.value)
      loading.state = result.status === 'fulfilled' ? 'loaded' : 'failed'
    },
  })
  whenever(
    () => !services.connectivity.offline,
    () => loading.state === 'failed' && loading.load(),
  )
  void loading.load()
  return loading
}
