import { shallowRef, watch } from 'vue'
import { latest } from '@/app/common/latest'
import { useServices } from '@/app/registry'
import type { Card } from '@/services/records'

/** The whole cards behind the entries of a value: first those at hand, without those that cannot be loaded. */
export function useLinkedCards(entries: () => readonly Pick<Card, 'id'>[]) {
  const loader = useServices().cardStore.loader()
  const cards = shallowRef<Card[]>([])
  const isLoading = shallowRef(false)
  const newest = latest()

  async function load(): Promise<void> {
    const arrived: Card[] = []
    const fetch = async ({ id }: Pick<Card, 'id'>) => arrived.push(await loader.get(id))
    isLoading.value = true
    await newest(Promise.allSettled(entries().map(fetch)))
    cards.value = arrived
    isLoading.value = false
  }

  const ids = () => entries().map(({ id }) => id)
  watch(() => ids().join(), load, { immediate: true })
  return { cards, isLoading }
}
