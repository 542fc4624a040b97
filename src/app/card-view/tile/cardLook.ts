import { computed } from 'vue'
import { live } from '@/app/live'
import { services } from '@/app/registry'
import type { Attribute, Card, CardModel } from '@/services/records'

/** What a card's type gives to its tile. */
export interface CardLook {
  model: CardModel | null
  indicator: string | null
  /** The fields to show, in their order. */
  fields: Attribute[]
}

/** Thousands of tiles share a few types. Any change of a type starts afresh, and draws the tiles again. */
const looks = computed(() => {
  live(services.cardModelStore)
  return new Map<string, CardLook>()
})

/** `shownNames` are the names of the fields to show, in order; without it, all fields show. */
export function lookOf(card: Card, shownNames?: readonly string[] | null): CardLook {
  const { cardModelStore, projectStore } = services
  const projectId = projectStore.tryGetForCard(card, true)?.id
  const key = `${card.model_id} ${projectId} ${shownNames?.join('\n')}`
  const known = looks.value.get(key)
  if (known) return known

  const { model, indicator, attributes } = cardModelStore.getCardCompositeModel(
    card,
    shownNames && { name: (name) => shownNames.includes(name!) },
  )
  const fields = attributes.toArray()
  if (shownNames) fields.sort((a, b) => shownNames.indexOf(a.name) - shownNames.indexOf(b.name))
  const look = { model, indicator, fields }
  looks.value.set(key, look)
  return look
}
