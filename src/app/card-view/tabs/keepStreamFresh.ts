import { useTimeoutFn } from '@vueuse/core'
import { ref, watch, type Ref } from 'vue'
import { useServices } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Card } from '@/services/records'

/** Changes count as one while they follow each other this closely, for some time at most. */
const QUIET = 600
const LONGEST = 5000

/** Fetches the stream of a card now, after its changes and when the connection is back. Answers whether the first fetch runs. */
export function keepStreamFresh(card: Ref<Card | undefined>, screen: Screen): Ref<boolean> {
  const { activityStore, cardStore, connectivity } = useServices()
  const isLoading = ref(false)
  let changedAt: number | undefined

  async function load(): Promise<void> {
    timer.stop()
    changedAt = undefined
    if (card.value && !card.value._temp && !connectivity.offline) {
      // The list keeps what it has.
      await activityStore
        .loader()
        .loadAllForCard(card.value)
        .catch(() => {})
    }
    isLoading.value = false
  }
  const timer = useTimeoutFn(() => void load(), QUIET, { immediate: false })

  watch(card, () => {
    isLoading.value = true
    void load()
  })
  const off = cardStore.on('updated', (changed) => {
    if (changed !== card.value) return
    changedAt ??= Date.now()
    if (Date.now() - changedAt < LONGEST) timer.start()
  })
  screen.whenEnded(off)
  connectivity.watch(screen, () => void load(), undefined, false)
  return isLoading
}
