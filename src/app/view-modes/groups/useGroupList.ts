/*
 * Gathers the cards that one list holds and derives their order, counts and sums.
 * `useListSettings` supplies the group, the order and the stored choices; `held` takes the cards
 * from the source, and the rest is computed from it. Only `cards` is sorted, and it stays the same
 * array while members and order do. Counts and sums read `held` instead, so they also follow a
 * change within a card.
 */
import { computed, proxyRefs } from 'vue'
import { live } from '@/app/live'
import type { Screen } from '@/app/screen'
import type { Card } from '@/services/records'
import type { ListPage } from '../card-list/useSelectorPage'
import { useCardSource } from '../cardSource'
import { getFinishedCardsCount, getStats, inOrder } from './listCards'
import { sameList } from './sameList'
import { useListSettings, type ListSpec } from './useListSettings'

export interface GroupListSpec extends ListSpec {
  /** It has no room for sums. */
  withoutStats?: boolean
  /** Other cards are neither listed nor counted. */
  only?: (card: Card) => boolean
}

/** One list of a grouped view: its settings, its cards in their order, and what it counts. */
export function useGroupList(spec: GroupListSpec, screen: Screen) {
  const source = useCardSource()
  const { level = 0 } = spec
  const settings = useListSettings(source, spec, screen)
  const { group, orderBy, collapsed, wantsStats } = settings

  /** Counting needs no order. It is another list after every change of a card. */
  const held = computed(() => {
    // Cards without a group come from the store of their level; a level that does not exist gives
    // an empty list.
    const all = group.value
      ? source.cardsIn(group.value)
      : (live(source.levels.at(level)?.ungroupedCardsStore)?.query().toArray() ?? [])
    return spec.only ? all.filter(spec.only) : all
  })
  // Null means that no filter is active, 0 that it matches nothing; `isGroupHidden` hands on false
  // for both.
  const matchingCardsCount = computed(() => {
    const { filter } = source
    return filter?.isActive ? held.value.filter((card) => filter.matches(card)).length : null
  })

  const hasStats = computed(() => !!group.value && !spec.withoutStats && !source.hasBriefHeads)
  // A choice not yet made counts as no here.
  const showStats = computed(() => hasStats.value && !!wantsStats.value)
  function toggleStats(): void {
    // Taken before the list opens, because it depends on `collapsed`: a collapsed list whose sums
    // were on keeps them, as true || !true is true.
    const isWanted = collapsed.value || !showStats.value
    settings.toggleCollapse(false)
    // Where sums cannot show, as in the list without a group, the call only opens the list and
    // stores no choice about them.
    if (hasStats.value) settings.setStats(isWanted)
  }

  return proxyRefs({
    ...settings,
    page: computed<ListPage>(() => (group.value ? { group: group.value } : { ungrouped: true })),
    cards: computed<readonly Card[]>((former) =>
      sameList(former, inOrder(held.value, orderBy.value, group.value)),
    ),
    totalCardsCount: computed(() => held.value.length),
    finishedCardsCount: computed(() => getFinishedCardsCount(held.value)),
    matchingCardsCount,
    isGroupHidden: computed(
      () => !!source.filter?.hides(group.value, level, () => !!matchingCardsCount.value),
    ),
    showProgress: computed(() => !!source.option('showProgress') && !source.hasBriefHeads),
    showStats,
    toggleStats,
    stats: computed(() => (showStats.value ? getStats(held.value, source.project) : [])),
  })
}

export type GroupList = ReturnType<typeof useGroupList>
