import { computed } from 'vue'
import type { OrderBy } from '@/app/card/store/cardUtils'
import { live } from '@/app/live'
import { useServices, type Services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Card, CardGroup } from '@/services/records'
import { isEqual } from '@/store'
import { sameList } from './sameList'

declare module '@/app/screen' {
  interface ScreenEvents {
    /** To all lists of a board, from its menus. */
    minimizeAllGroups: []
    maximizeAllGroups: []
  }
}

export interface GroupListProps {
  /** Absent for the list of the cards that have no group. */
  group?: CardGroup
  /** The cards of a list without a group. */
  store?: Services['cardStore']
  /** In place of the group's title. */
  customTitle?: string
}

/** One list of a grouped board: its cards in their order, what it counts, and how the view has it shown. */
export function useGroupList(props: GroupListProps, prefix: string, screen: Screen) {
  const { boardContext, projectViewsGroupUtils: utils } = useServices()
  const options = computed(() => boardContext.getViewModeOptions())
  const title = computed(() => props.customTitle || (live(props.group)?.title ?? ''))

  // The settings of a list go by its title. A rename shows at once, and leaves them alone until the board opens again.
  const key = `${prefix}_${title.value}`
  const own = <Value>(name: string) => options.value.get(`${key}_${name}`) as Value | undefined
  const set = (name: string, value: unknown) => void options.value.update(`${key}_${name}`, value)

  const orderBy = computed<OrderBy | null>((former) => {
    const next = utils.getOrderBy(props.group ?? null, key)
    return former && isEqual(former, next) ? former : next
  })
  const cards = computed<readonly Card[]>((former) => {
    const held = props.group
      ? utils.cardsIn(props.group)
      : ((props.store && live(props.store).query().toArray()) ?? [])
    return sameList(former, utils.inOrder(held, props.group ?? null, orderBy.value))
  })

  const collapsed = computed(() => !!own<boolean>('collapsed'))
  const toggleCollapse = (value: boolean) => set('collapsed', value)
  screen.on('minimizeAllGroups', () => collapsed.value || toggleCollapse(true))
  screen.on('maximizeAllGroups', () => collapsed.value && toggleCollapse(false))

  const showStats = computed(() => !!props.group && !!own<boolean>('stats'))
  const stats = computed(() => {
    // Values change without a card joining or leaving.
    if (showStats.value) cards.value.forEach(live)
    return showStats.value ? utils.getStats(cards.value) : []
  })

  const finished = computed(() => {
    live(props.store ?? boardContext.getCardStore())
    return utils.getFinishedCardsCount(cards.value)
  })
  const matching = computed(() =>
    boardContext.isFiltering() ? cards.value.filter((card) => boardContext.matchCard(card)).length : null,
  )
  /** A filter can leave out lists: those without a match, or those that it names no group of. */
  const isHidden = computed(() => {
    const { group } = props
    if (group && !boardContext.matchGroup(group)) return true
    if (!boardContext.isFilteringGroups()) return false
    return options.value.get('hideEmptyGroups') ? !matching.value : !group
  })

  return {
    title,
    key,
    orderBy,
    cards,
    collapsed,
    toggleCollapse,
    showStats,
    toggleStats: (value: boolean) => set('stats', value),
    stats,
    finished,
    matching,
    isHidden,
  }
}
