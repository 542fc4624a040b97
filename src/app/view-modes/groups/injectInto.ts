/*
 * Joins the settings, cards and counts of one list with what a user does to it: moving a selection
 * through it, editing its title, adding cards. The cards go from `useGroupList` through the filter
 * into `shown`, which feeds the list's page in the selector; the total and the sums start from the
 * list's own cards, so collapsing it leaves them alone. As it registers a mounted hook, it has to
 * be called synchronously during a component's setup.
 */
import { computed, onMounted, proxyRefs } from 'vue'
import { percentage } from '@/app/common/percentage'
import type { Selector } from '@/app/common/selector'
import { live } from '@/app/live'
import type { Screen } from '@/app/screen'
import type { Attribute, Card } from '@/services/records'
import { useCardCreator } from '../card-list/useCardCreator'
import { useGroupTitleEditor } from '../card-list/useGroupTitleEditor'
import { useSelectorPage } from '../card-list/useSelectorPage'
import { filtered, useCardSource } from '../cardSource'
import { countsAsWork, getStats } from './listCards'
import { sameList } from './sameList'
import { useGroupList, type GroupListSpec } from './useGroupList'

export interface WholeListSpec extends GroupListSpec {
  screen: Screen
  selector?: Selector<Card>
  /** In place of the view's options. */
  showStats?: boolean
  showProgress?: boolean
  /** It has no head by which it could be opened again. */
  isAlwaysOpen?: () => boolean
}

/**
 * A list with all its behaviour, for modes that draw head and rows themselves: `titleEditor.options` are for a
 * `TextComposer`, `creator` is for a `CardCreator`. `init` runs once, when the list shows.
 */
export function injectInto(spec: WholeListSpec, init?: () => void) {
  const { screen, selector } = spec
  const source = useCardSource()
  const list = useGroupList(spec, screen)
  const place = { selector, page: () => list.page, screen }
  // Creating takes an array of groups, in which null stands for having none.
  const groups = () => [list.group ?? null]
  const isCollapsed = computed(() => list.collapsed && !spec.isAlwaysOpen?.())
  function shownOf(all: readonly Card[]): readonly Card[] {
    return isCollapsed.value || list.isGroupHidden ? [] : filtered(source, all)
  }
  // A collapsed or hidden list yields a new empty array each time; `sameList` keeps the former
  // one, so its readers are not set off for nothing.
  const shown = computed<readonly Card[]>((former) => sameList(former, shownOf(list.cards)))
  useSelectorPage(place, () => shown.value)
  if (init) onMounted(init)

  // Cards change without one joining or leaving.
  const cards = () => (live(source.cards), list.cards)
  // Archived, dropped and closed cards are left out, but the filter has no say: of 8 cards with 2
  // dropped the total is 6, and 3 finished ones give `percentage(3, 6)`.
  const total = computed(() => cards().filter(countsAsWork).length)
  // Only null or undefined passes the question on, so a false from the spec or from the list's
  // stored choice wins over the view's option.
  const areStatsVisible = computed(() => spec.showStats ?? list.wantsStats ?? !!source.option('showStats'))
  const aggregations = computed(() => {
    if (!areStatsVisible.value) return []
    // Unlike the total, the sums follow the filter; without one, every card of the list goes in.
    const matching = cards().filter((card) => source.filter?.matches(card) ?? true)
    return getStats(matching, source.project)
  })
  const sumOf = (field: Pick<Attribute, 'id'>) => aggregations.value.find(({ attr }) => attr.id === field.id)
  const canCreateCard = () => !!source.edit?.canCreate(groups())

  return proxyRefs({
    list,
    isCollapsed,
    shownOf,
    total,
    progress: computed(() => percentage(list.finishedCardsCount, total.value)),
    isProgressVisible: computed(() => spec.showProgress ?? list.showProgress),
    areStatsVisible,
    toggleStats() {
      // A collapsed list always gets its sums, even if they were on already, so its state has to
      // be read before the next line opens it.
      list.setStats(list.collapsed || !areStatsVisible.value)
      list.toggleCollapse(false)
    },
    aggregations,
    // Tests for the entry and not its value, so a sum of 0 still counts as present.
    hasAggregation: (field: Pick<Attribute, 'id'>) => !!sumOf(field),
    getAggregatedValue: (field: Pick<Attribute, 'id'>) => sumOf(field)?.value,
    titleEditor: useGroupTitleEditor(list, place),
    canCreateCard,
    creator: useCardCreator(place, {
      canCreate: () => !isCollapsed.value && canCreateCard(),
      create: (typed) => source.edit?.create(groups(), typed),
    }),
    showAddLinkModal: () => source.edit?.createLink(groups()),
  })
}

export type WholeList = ReturnType<typeof injectInto>
