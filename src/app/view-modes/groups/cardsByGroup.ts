import { computed, type ComputedRef } from 'vue'
import { isDynamic, type DynamicGroup } from '@/app/card-groups/dynamicGroup'
import { live } from '@/app/live'
import type { Card, Id } from '@/services/records'
import type { CardSource } from '../cardSource'

type CardStore = CardSource['cards']

/** The `cardsIn` of a source with these cards. `storeOf` asks a dynamic group for its own. */
export function cardsByGroup(
  cards: () => CardStore,
  storeOf: (group: DynamicGroup) => CardStore | undefined,
): CardSource['cardsIn'] {
  /** One pass for all lists: each of thirty would look at every card. */
  const members = computed(() => {
    const lists = new Map<Id, Card[]>()
    for (const card of live(cards()).query()) {
      for (const { id } of card.groups) {
        const list = lists.get(id)
        if (list) list.push(card)
        else lists.set(id, [card])
      }
    }
    return lists
  })

  const dynamic = new WeakMap<DynamicGroup, ComputedRef<Card[]>>()
  /** A dynamic group may know more cards than the view shows. */
  function find(group: DynamicGroup): Card[] {
    const shown = live(cards())
    const held = live(storeOf(group))?.query().toArray() ?? []
    return held.filter((card) => shown.match(card))
  }

  return (group) => {
    if (!isDynamic(group)) return members.value.get(group.id) ?? []
    let list = dynamic.get(group)
    if (!list) dynamic.set(group, (list = computed(() => find(group))))
    return list.value
  }
}
