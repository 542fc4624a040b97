import { shallowRef, watch } from 'vue'
import { latest } from '@/app/common/latest'
import { useServices } from '@/app/registry'

/**
 * Runs `load` now, whenever `key` changes and when the connection is back. A shared link has brought along all that
 * its guests may see.
 */
export function useModeLoad(key: () => unknown, load: () => Promise<unknown>) {
  const { boardContext, connectivity } = useServices()
  const state = shallowRef<'loading' | 'failed' | 'idle'>('idle')
  const newest = latest()

  async function run(): Promise<void> {
    newest.cancel()
    state.value = 'idle'
    if (boardContext.isShareMode() || connectivity.offline) return
    state.value = 'loading'
    state.value = await newest(load()).then(
      () => 'idle' as const,
      () => 'failed' as const,
    )
  }
  watch([key, () => connectivity.offline], run, { immediate: true })
  return { state, retry: run }
}
