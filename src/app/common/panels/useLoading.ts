import { shallowReactive } from 'vue'
import { latest } from '../latest'

export interface Loading {
  state: 'loading' | 'loaded' | 'failed'
  load(): Promise<void>
}

/** Fetches what a panel lists, now and whenever it is asked to. */
export function useLoading(fetch: () => Promise<unknown>): Loading {
  const newest = latest()
  const loading: Loading = shallowReactive({
    state: 'loading',
    async load() {
      if (loading.state === 'failed') loading.state = 'loading'
      loading.state = await newest(
        fetch().then(
          () => 'loaded' as const,
          () => 'failed' as const,
        ),
      )
    },
  })
  void loading.load()
  return loading
}
