import { useTimeoutFn } from '@vueuse/core'
import { shallowReactive, watch, type Ref } from 'vue'
import type { Loading } from '@/app/common/panels/useLoading'
import { tryLater } from '@/app/common/records/tryLater'
import { useServices } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Card } from '@/services/records'
import { isPassing, type LoadFailure } from '@/store'

/** Changes count as one while they follow each other this closely, for some time at most. */
const QUIET = 600
const LONGEST = 5000

/** Fetches the stream of a card now, after its changes and when the connection is back. Answers how the first fetch goes. */
export function keepStreamFresh(card: Ref<Card | undefined>, screen: Screen): Loading {
  const { activityStore, cardStore, connectivity } = useServices()
  const loading: Loading = shallowReactive({ state: 'loaded', load })
  let hasCome = false
  let changedAt: number | undefined
  let stopTrying = () => {}

  async function load(): Promise<void> {
    timer.stop()
    stopTrying()
    changedAt = undefined
    if (!card.value || card.value._temp || connectivity.offline) return void (loading.state = 'loaded')
    if (loading.state === 'failed') loading.state = 'loading'
    const [result] = await Promise.allSettled([activityStore.loader().loadAllForCard(card.value)])
    if (result.status === 'rejected' && !screen.ended)
      stopTrying = tryLater(() => void load(), !isPassing(result.reason as LoadFailure))
    // After a later failure the list keeps what it has.
    hasCome ||= result.status === 'fulfilled'
    loading.state = hasCome ? 'loaded' : 'failed'
  }
  const timer = useTimeoutFn(() => void load(), QUIET, { immediate: false })

  watch(card, () => {
    hasCome = false
    loading.state = 'loading'
    void load()
  })
  const off = cardStore.on('updated', (changed) => {
    if (changed !== card.value) return
    changedAt ??= Date.now()
    if (Date.now() - changedAt < LONGEST) timer.start()
  })
  screen.whenEnded(off)
  screen.whenEnded(() => stopTrying())
  connectivity.watch(screen, () => void load(), undefined, false)
  return loading
}
