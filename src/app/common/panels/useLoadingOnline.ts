import { onScopeDispose } from 'vue'
import { whenever } from '@vueuse/core'
import { useServices } from '@/app/registry'
import { useLoading, type Loading } from './useLoading'

/** For a list that shows what the stores hold, and is brought up to date after each gap in the connection. */
export function useLoadingOnline(fetch: () => Promise<unknown>): Loading {
  const { connectivity, pushService } = useServices()
  const loading = useLoading(fetch)
  const catchUp = () => void (loading.state === 'loaded' && loading.load())
  whenever(() => !connectivity.offline, catchUp)
  onScopeDispose(pushService.onResumed(catchUp))
  return loading
}
