/*
 * Builds the card source that a view needs, straight from the app's stores. `levelOfType` turns
 * the groups of one type into a level, and `testSource` wraps such levels with permissive
 * defaults, which a test overrides through `more`.
 */
import { shallowReactive } from 'vue'
import type { OrderBy } from '@/app/card/store/cardUtils'
import { services } from '@/app/registry'
import type { CardSource, GroupLevel } from './cardSource'
import { cardsByGroup } from './groups/cardsByGroup'

/** The stored groups of one type. */
export function levelOfType(type_id: number, label: string): GroupLevel {
  const groups = services.cardGroupStore.scoped({ type_id })
  return {
    ungroupedCardsStore: services.cardStore.scoped(
      (card) => !card.groups.some(({ id }) => groups.exists(id)),
    ),
    getGroupStore: () => groups,
    getLabel: () => label,
    getAttribute: () => null,
    isNothing: () => false,
  }
}

/** All stored cards, without a board around them. */
export function testSource(levels: GroupLevel[], more: Partial<CardSource> = {}): CardSource {
  const options = shallowReactive<Record<string, unknown>>({})
  const cards = more.cards ?? services.cardStore
  return {
    cards,
    levels,
    cardsIn: cardsByGroup(
      () => cards,
      (group) => group.getCardStore(),
    ),
    // Reads what `setOption` stored: the order for key "a" is the option "a_order".
    orderOf: (key) => (options[`${key}_order`] as OrderBy | undefined) ?? null,
    canOrderByHand: () => true,
    option: (name) => options[name],
    setOption: (name, value) => (options[name] = value),
    loaded: true,
    tiles: {},
    canEditCards: false,
    canEditGroup: () => true,
    canOpenSettings: () => false,
    ...more,
  }
}
