import { computed } from 'vue'
import { live } from '@/app/live'
import type { Card, CardGroup, GroupBySpec, Id } from '@/services/records'
import { GroupBy, type Grouped } from './GroupBy'

export interface Seeding<Seed> {
  /** None while they are being fetched, or when that failed. */
  seeds: readonly Seed[] | null | undefined
  idPrefix: string
  groupOf(seed: Seed): { title: string; project_id?: number; org_id?: Id; team_id?: number }
  /** The one rule for groups, for the cards without one and for cells: so no card falls between them. */
  seedsOf(card: Card): readonly Seed[]
}

/** Its groups exist on this device only: one for each of the seeds that came with the search. */
export abstract class SeededGroupBy<Seed> extends GroupBy {
  private readonly seedOf = new Map<CardGroup, Seed>()
  private readonly cardsBySeed

  constructor(spec: GroupBySpec, view: Grouped, seeding: Seeding<Seed>) {
    super(spec, view)
    const store = this.getGroupStore()
    store.transaction(() => {
      for (const seed of seeding.seeds ?? []) {
        const group = store.createDynamicGroup(null, {
          ...seeding.groupOf(seed),
          id: seeding.idPrefix + this.seedOf.size,
          getCardStore: (withArchived) =>
            view.cards.scoped(
              (card) => (withArchived || !card.is_archived) && seeding.seedsOf(card).includes(seed),
            ),
        })
        this.seedOf.set(group, seed)
      }
    })
    this.ungroupedCardsStore = view.cards.scoped((card) => !seeding.seedsOf(card).length)

    // One pass for all lists: each of thirty would look at every card.
    this.cardsBySeed = computed(() => {
      const lists = new Map(seeding.seeds?.map((seed): [Seed, Card[]] => [seed, []]))
      for (const card of live(view.cards).query()) {
        for (const seed of seeding.seedsOf(card)) lists.get(seed)!.push(card)
      }
      return lists
    })
  }

  override cardsIn(group: CardGroup): readonly Card[] | undefined {
    const seed = this.seedOf.get(group)
    return seed && this.cardsBySeed.value.get(seed)
  }
}
