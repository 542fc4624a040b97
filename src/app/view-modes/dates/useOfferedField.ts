import { computed } from 'vue'
import { live } from '@/app/live'
import { services } from '@/app/registry'
import type { Attribute, Card } from '@/services/records'
import { remembering } from './remembering'

/** The first of the fields that a card's type has. Thousands of cards share a few types, so each is asked once. */
export function useOfferedField(fields: () => readonly Attribute[]): (card: Card) => Attribute | undefined {
  const offered = computed(() => {
    const store = live(services.cardModelStore)
    const [wanted, once] = [fields(), remembering<Attribute | undefined>()]
    return (card: Card) =>
      once(`${card.project_id} ${card.model_id}`, () =>
        wanted.find((field) => store.isAttributeAvailableForCard(card, field)),
      )
  })
  return (card) => offered.value(card)
}
