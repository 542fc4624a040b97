import { useDebounceFn } from '@vueuse/core'
import { onScopeDispose, shallowRef, watch } from 'vue'
import { latest } from '@/app/common/latest'
import { tryLater } from '@/app/common/records/tryLater'
import { useServices } from '@/app/registry'
import { useScreen } from '@/app/screen'
import { isPassing, type LoadFailure } from '@/store'

/**
 * Runs `load` now, whenever `key` changes, when the connection is back and again after a failure. A shared link has
 * brought along all that its guests may see.
 */
export function useModeLoad(key: () => unknown, load: () => Promise<unknown>) {
  const { boardContext, connectivity } = useServices()
  const state = shallowRef<'loading' | 'failed' | 'idle'>('idle')
  const newest = latest()
  let stopTrying = () => {}
  let hasEnded = false

  function stop(): void {
    newest.cancel()
    stopTrying()
  }
  async function run(): Promise<void> {
    // A delayed reload may come after the mode was left.
    if (hasEnded) return
    stop()
    state.value = 'idle'
    if (boardContext.isShareMode() || connectivity.offline) return
    state.value = 'loading'
    try {
      await newest(load())
      state.value = 'idle'
    } catch (failure) {
      state.value = 'failed'
      stopTrying = tryLater(() => void run(), !isPassing(failure as LoadFailure))
    }
  }
  onScopeDispose(() => {
    hasEnded = true
    stop()
  })
  watch([key, () => connectivity.offline], run, { immediate: true })
  return { state, retry: run }
}

/** Runs `load` when cards have changed: that is all that is told of what a colleague does with them. */
export function useCardChanges(load: () => Promise<void>): void {
  const { cardStore } = useServices()
  const loadSoon = useDebounceFn(load, 500, { maxWait: 5000 })
  useScreen().whenEnded(cardStore.on('changed', () => void loadSoon()))
}
