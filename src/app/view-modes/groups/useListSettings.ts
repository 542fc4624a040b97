import { computed } from 'vue'
import { isDynamic } from '@/app/card-groups/dynamicGroup'
import type { OrderBy } from '@/app/card/store/cardUtils'
import { live } from '@/app/live'
import type { Screen } from '@/app/screen'
import type { CardGroup } from '@/services/records'
import { isEqual } from '@/store'
import type { CardSource } from '../cardSource'
import { columnOrderOf } from './listCards'
import { ungroupedTitleOf } from './useLevel'

declare module '@/app/screen' {
  interface ScreenEvents {
    /** To all lists, from the menus of the modes. */
    minimizeAllGroups: []
    maximizeAllGroups: []
  }
}

export interface ListSpec {
  /** None for the list of the cards that have no group. */
  group: () => CardGroup | undefined
  /** Each mode keeps its own settings of a list: "groups", "lane", "lists", "table". */
  prefix: string
  /** The level that the group is of; absent: the first. */
  level?: number
  /** Nobody can drag its cards into an order. */
  isAlwaysSorted?: boolean
  /** The cells of swimlanes read its settings too: by its present title, and without those of the view. */
  isOfMatrix?: boolean
  /** The settings of a group go by its id instead. */
  keysById?: boolean
  /** What the names of its settings begin with, in place of prefix and title. */
  viewOptionsKey?: string
}

/** The settings of a list go by its title. */
export const listKey = (prefix: string, title: string): string => `${prefix}_${title}`

/** How the view has one list shown, and what the user may change about it. */
export function useListSettings(source: CardSource, spec: ListSpec, screen: Screen) {
  const group = computed(spec.group)
  const titleOf = (of?: CardGroup) => of?.title ?? ungroupedTitleOf(source.levels.at(spec.level ?? 0))
  const title = computed(() => titleOf(live(group.value)))

  // A rename shows at once, and leaves the settings alone until the view opens again.
  const key = computed(() => {
    if (spec.viewOptionsKey) return spec.viewOptionsKey
    if (spec.keysById && group.value) return listKey(spec.prefix, String(group.value.id))
    return listKey(spec.prefix, spec.isOfMatrix ? title.value : titleOf(group.value))
  })
  const own = (name: string) => source.option(`${key.value}_${name}`)
  const set = (name: string, value: unknown) => source.setOption(`${key.value}_${name}`, value)

  const orderBy = computed<OrderBy | null>((former) => {
    const next = spec.isOfMatrix
      ? columnOrderOf(source, key.value)
      : source.orderOf(key.value, group.value, spec.isAlwaysSorted)
    return former && isEqual(former, next) ? former : next
  })
  /** Without a value, cards stand as they are dragged. That must be said where another order would take its place. */
  const setOrderBy = (value?: OrderBy['value'] | null, reverse?: boolean) => {
    const oldKey = group.value && listKey(spec.prefix, String(group.value.id))
    const hasOther = !!source.option('order_by') || (!!oldKey && !!source.option(`${oldKey}_order`))
    set('order', value || hasOther ? { value: value ?? null, reverse: !!reverse } : null)
  }

  const collapsed = computed(() => !!own('collapsed'))
  const toggleCollapse = (value = !collapsed.value) => {
    if (value !== collapsed.value) set('collapsed', value)
  }
  screen.on('minimizeAllGroups', () => toggleCollapse(true))
  screen.on('maximizeAllGroups', () => toggleCollapse(false))

  const stored = computed(() => (group.value && !isDynamic(group.value) ? group.value : undefined))
  return {
    group,
    title,
    key,
    orderBy,
    setOrderBy,
    orderByMenuFactoryParams: computed(() => ({
      enableCustomPosition: !spec.isAlwaysSorted && source.canOrderByHand(group.value),
      orderByChanged: setOrderBy,
      orderBy: orderBy.value,
    })),
    collapsed,
    toggleCollapse,
    /** Absent until the user has chosen. */
    wantsStats: computed(() => own('stats') as boolean | undefined),
    setStats: (value: boolean) => set('stats', value),
    canEditTitle: computed(() => !!stored.value && source.canEditGroup(stored.value)),
    canOpenSettings: computed(() => !!stored.value && source.canOpenSettings(stored.value)),
  }
}
