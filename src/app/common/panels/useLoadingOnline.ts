import { whenever } from '@vueuse/core'
import { useServices } from '@/app/registry'
import { useLoading, type Loading } from './useLoading'

/** For a list that shows what the stores hold, and is brought up to date when the connection returns. */
export function useLoadingOnline(fetch: () => Promise<unknown>): Loading {
  const { connectivity } = useServices()
  const loading = useLoading(fetch)
  whenever(
    () => !connectivity.offline,
    () => loading.state === 'loaded' && loading.load(),
  )
  return loading
}
