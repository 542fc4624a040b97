import { shallowRef, watch, type ShallowRef, type WatchSource } from 'vue'
import { ApiFailure } from '@/services/apiTypes'
import { latest } from '../latest'
import type { OptionChoice } from './widget'

type Choices = OptionChoice[] | undefined

/**
 * The choices of a widget, listed anew when a source changes; only the last listing counts. One that answers nothing,
 * or whose request fails, leaves them as they are.
 */
export function useChoices(
  list: () => Choices | Promise<Choices>,
  sources: WatchSource[] = [],
): ShallowRef<OptionChoice[]> {
  const choices = shallowRef<OptionChoice[]>([])
  const newest = latest()

  async function refresh(): Promise<void> {
    try {
      choices.value = (await newest(Promise.resolve(list()))) ?? choices.value
    } catch (error) {
      if (!(error instanceof ApiFailure)) throw error
    }
  }
  watch(sources, refresh, { immediate: true })
  return choices
}
