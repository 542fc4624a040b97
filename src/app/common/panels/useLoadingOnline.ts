import { whenever } from '@vueuse/core'
import { useServices } from '@/app/registry'
import { useLoading, type Loading } from './useLoading'

/** For a panel that makes do with what the stores hold while there is no connection, and loads when it returns. */
export function useLoadingOnline(fetch: () => Promise<unknown>): Loading {
  const { connectivity } = useServices()
  const loading = useLoading(async () => connectivity.offline || fetch())
  whenever(
    () => !connectivity.offline,
    () => loading.state === 'loaded' && loading.load(),
  )
  return loading
}
