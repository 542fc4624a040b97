/*
 * Presents the open board as a `CardSource`, the form in which view modes read and edit cards.
 * `boardSource` takes the scope once and gives it to `boardFilter` and `boardEditing`, so that all
 * three speak of the same board. What can change is mostly behind getters and functions, which
 * read the scope when they are used.
 */
import { computed } from 'vue'
import { isDynamic } from '@/app/card-groups/dynamicGroup'
import { services } from '@/app/registry'
import type { CardEditing } from '@/app/view-modes/cardEditing'
import type { CardFilter, CardSource } from '@/app/view-modes/cardSource'
import { cardsByGroup } from '@/app/view-modes/groups/cardsByGroup'
import type { BoardScope } from '@/app/project/board/boardScope'
import { cardDragOptions } from './dragging/cardDrag'
import { groupDragOptions } from './dragging/groupDrag'
import { rowDragOptions } from './dragging/rowDrag'

function boardFilter(scope: BoardScope): CardFilter {
  const { boardContext } = services
  return {
    get isActive() {
      return boardContext.isFiltering()
    },
    matches: (card) => boardContext.matchCard(card),
    /** Those without a match, or those that the filter names no group of. */
    hides(group, level, hasMatch) {
      if (group && !boardContext.matchGroup(group)) return true
      // `hasMatch` is asked last, and only if the filter concerns groups at this level. The list
      // without a group is then hidden when nothing matches, even with `hideEmptyGroups` off; a
      // real group needs that option as well.
      if (!boardContext.isFilteringGroups(level)) return false
      // Cards of an archived group are in none that shows.
      return (!group || !!scope.viewModeOptions.hideEmptyGroups) && !hasMatch()
    },
  }
}

function boardEditing(scope: BoardScope): CardEditing {
  const { projectViewsGroupUtils: utils, rolePermissions } = services
  const { project } = scope
  return {
    parentId: scope.board.id,
    // Creating asks for `editable`, dragging below for `editableOnline`.
    canCreate: (groups) => scope.editable && utils.canCreateCard(project, groups),
    create: (groups, cards) => utils.createCard(groups, cards),
    createLink: (groups) => utils.openCreateLinkModal(groups),
    // One sortable level among the first `levels` is enough: with 2, `groupBy[0]` and `groupBy[1]`
    // are asked. Without grouping the answer is false.
    canDragCards: (levels) =>
      scope.editableOnline &&
      !!scope.groupBy?.slice(0, levels).some((level) => rolePermissions.canSortGroupBy(project, level)),
    cardDrag: (settings) => (settings.areRows ? rowDragOptions : cardDragOptions)(settings),
    drop: (groups, drop) => utils.handleCardDropped(groups, drop),
    // `level` must be an index within `groupBy`; only a missing `groupBy` is provided for.
    canDragGroups: (level) =>
      scope.editableOnline &&
      !!scope.groupBy?.[level].isGroupType(null, true) &&
      rolePermissions.isAllowedInProject(project, 'card_group', 'EDIT'),
    groupDrag: groupDragOptions,
  }
}

/** The open board, as the modes draw it. */
export function boardSource(): CardSource {
  const { boardContext, projectViewsGroupUtils: utils, rolePermissions } = services
  // Read once: the source stays with this scope even if another one comes to the top later.
  const scope = boardContext.top()
  // Shared by `cards` and `cardsIn`, so the cards are gathered again only after something they
  // depend on has changed.
  const cards = computed(() => boardContext.cardsOf(scope))
  return {
    get cards() {
      return cards.value
    },
    // A board without grouping has an empty list of levels.
    get levels() {
      return scope.groupBy ?? []
    },
    cardsIn: cardsByGroup(
      () => cards.value,
      (group) => group.getCardStore(scope.includeArchived, scope.includeAllDescendants),
    ),
    orderOf: (key, group, forced) => utils.getOrderBy(group, key, forced),
    // Ruled out when cards of all descendants are included, and within a dynamic group. Cards
    // without a group can be ordered.
    canOrderByHand: (group) => !scope.includeAllDescendants && !(group && isDynamic(group)),
    option: (name) => scope.viewModeOptions.get(name),
    // The result of the update is dropped, so callers can't wait for it.
    setOption: (name, value) => void scope.viewModeOptions.update(name, value),
    project: scope.project,
    get loaded() {
      return scope.loaded
    },
    get tiles() {
      return {
        showParents: scope.includeAllDescendants,
        showAttributes: scope.viewModeOptions.visible_attributes,
      }
    },
    get canEditCards() {
      return scope.editable
    },
    canEditGroup: (group) => scope.editable && rolePermissions.canEditGroup(scope.project, group.id),
    canOpenSettings: () => true,
    filter: boardFilter(scope),
    edit: boardEditing(scope),
  }
}
