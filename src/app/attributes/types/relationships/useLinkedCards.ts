import { nextTick, onScopeDispose, shallowRef, watch } from 'vue'
import { latest } from '@/app/common/latest'
import { tryLater } from '@/app/common/records/tryLater'
import { useServices } from '@/app/registry'
import type { Card } from '@/services/records'
import { isPassing, type LoadFailure } from '@/store'

/** The whole cards behind the entries of a value: first those at hand, without those that the user may not see. */
export function useLinkedCards(entries: () => readonly Pick<Card, 'id'>[]) {
  const { cardStore, connectivity } = useServices()
  const cards = shallowRef<Card[]>([])
  const isLoading = shallowRef(false)
  const newest = latest()
  let stopTrying = () => {}

  async function load(): Promise<void> {
    stopTrying()
    const arrived: Card[] = []
    let isWhole = true
    const fetch = ({ id }: Pick<Card, 'id'>) =>
      cardStore
        .loader()
        .get(id)
        .then(
          (card) => arrived.push(card),
          (failure: LoadFailure) => (isWhole &&= !isPassing(failure)),
        )
    isLoading.value = true
    await newest(Promise.all(entries().map(fetch)))
    cards.value = arrived
    if (!isWhole) stopTrying = tryLater(() => void load())
    isLoading.value = !isWhole && !connectivity.offline
  }

  const ids = () => entries().map(({ id }) => id)
  watch(() => ids().join(), load, { immediate: true })
  // One that has gone to another workspace can still be found there.
  const off = cardStore.on('removed', (card) => cards.value.includes(card) && void nextTick(load))
  onScopeDispose(() => {
    off()
    newest.cancel()
    stopTrying()
  })
  return { cards, isLoading }
}
