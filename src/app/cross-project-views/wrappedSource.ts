/*
 * Turns the props of a mode into the `CardSource` it draws from. What depends on the view is
 * computed from `props.view`, so a replaced view shows through the same source. Options are the
 * exception: they live in a ref of their own, which `setOption` writes and a new view overwrites.
 */
import { computed, shallowRef, watch } from 'vue'
import { isDynamic } from '@/app/card-groups/dynamicGroup'
import type { OrderBy } from '@/app/card/store/cardUtils'
import { services } from '@/app/registry'
import type { CardSource } from '@/app/view-modes/cardSource'
import { cardsByGroup } from '@/app/view-modes/groups/cardsByGroup'
import type { CardGroup } from '@/services/records'
import type { CardsViewModeProps } from './modes/cardsViewModes'

const isStored = (group?: CardGroup): boolean => !!group && !isDynamic(group)

/** A view that spans workspaces, as the modes draw it. It outlives the wrapped views that pass through the props. */
export function wrappedSource(props: CardsViewModeProps, { canOrderByHand = true } = {}): CardSource {
  const { cardsViewsGroupUtils } = services
  const cards = computed(() => props.view.getCardStore())
  const levels = computed(() => props.view.getGroupBy() ?? [])
  const withDescendants = computed(() => !!props.view.include_descendants)
  const cardsOfGroup = cardsByGroup(
    () => cards.value,
    (group) => props.view.getCardStore(group),
  )

  // The view that holds a change may come late: the next change builds on the last one told.
  const options = shallowRef(props.view.getModeOptions())
  // A new view has the last word: options told before but missing from it are dropped.
  watch(
    () => props.view,
    (view) => (options.value = view.getModeOptions()),
  )
  const option = (name: string) => (Object.hasOwn(options.value, name) ? options.value[name] : undefined)

  // The second level is read only once the view is known to have two; one that is `nothing` makes
  // no lanes.
  const hasLanes = computed(() => props.view.isGroupableTwice() && !levels.value[1].isNothing())
  // With lanes, the workspace is left out where a level names it already. Without them, a view of
  // one workspace shows neither, except parents once descendants are included.
  const tiles = computed(() => {
    const { view } = props
    if (hasLanes.value) {
      return { showProject: !levels.value.some((level) => level.isProjects()), showParents: true }
    }
    return { showProject: !view.project_id, showParents: !view.project_id || withDescendants.value }
  })

  return {
    get cards() {
      return cards.value
    },
    get levels() {
      return levels.value
    },
    // The first level that knows the group answers, even with an empty result, since only null and
    // undefined pass on.
    cardsIn: (group) =>
      levels.value[0]?.cardsIn?.(group) ?? levels.value[1]?.cardsIn?.(group) ?? cardsOfGroup(group),
    orderOf: (key, group, forced) =>
      cardsViewsGroupUtils.getOrderBy(
        option(`${key}_order`) as OrderBy | null,
        group,
        forced || withDescendants.value,
      ),
    canOrderByHand: (group) => canOrderByHand && isStored(group),
    option: (name) => (name === 'stretched' && hasLanes.value ? false : option(name)),
    // A new object is needed, as a shallow ref does not notice changes inside the old one.
    // Listeners get all options, not just this one.
    setOption(name, value) {
      options.value = { ...options.value, [name]: value }
      props.onChange?.(options.value)
    },
    loaded: true,
    get tiles() {
      return tiles.value
    },
    get hasBriefHeads() {
      return hasLanes.value
    },
    get canEditCards() {
      return !!props.cardsEditable
    },
    // A view without a workspace of its own has no project to ask for rights, so its groups cannot
    // be edited.
    canEditGroup(group) {
      const project = props.view.getProject()
      return !!props.groupsEditable && !!project && services.rolePermissions.canEditGroup(project, group.id)
    },
    canOpenSettings() {
      const goesByCards = hasLanes.value || props.view.mode === 'table'
      // Without an open board, the menu of a group has no entries.
      return (
        !!(props.groupsEditable || (goesByCards && props.cardsEditable)) && services.boardContext.isActive()
      )
    },
  }
}
