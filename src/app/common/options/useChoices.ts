import { onScopeDispose, shallowRef, watch, type ShallowRef, type WatchSource } from 'vue'
import { ApiFailure } from '@/services/apiTypes'
import { isPassing } from '@/store'
import { latest } from '../latest'
import { tryLater } from '../records/tryLater'
import type { OptionChoice } from './widget'

type Choices = OptionChoice[] | undefined

/**
 * The choices of a widget, listed anew when a source changes; only the last listing counts. One that answers nothing
 * leaves them as they are, and so does a failed request, until another has brought them.
 */
export function useChoices(
  list: () => Choices | Promise<Choices>,
  sources: WatchSource[] = [],
): ShallowRef<OptionChoice[]> {
  const choices = shallowRef<OptionChoice[]>([])
  const newest = latest()
  let stopTrying = () => {}

  async function refresh(): Promise<void> {
    stopTrying()
    try {
      choices.value = (await newest(Promise.resolve(list()))) ?? choices.value
    } catch (error) {
      if (!(error instanceof ApiFailure)) throw error
      stopTrying = tryLater(() => void refresh(), !isPassing(error))
    }
  }
  watch(sources, refresh, { immediate: true })
  onScopeDispose(() => {
    newest.cancel()
    stopTrying()
  })
  return choices
}
