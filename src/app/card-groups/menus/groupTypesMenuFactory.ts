import { combinedWatch, type MenuItemSpec, type MenuWatch } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { CardGroupType, Project } from '@/services/records'
import type { GroupsMenu, GroupsMenuOptions } from './groupsMenuFactory'

declare module '@/app/registry' {
  interface Services {
    groupTypesMenuFactory: GroupTypesMenuFactory
  }
}

/** All that the menus of the groups take is handed on to them. The board is the card's parent unless it is given. */
export interface GroupTypesMenuOptions extends Omit<GroupsMenuOptions, 'groupType'> {
  /** Offered in place of the workspace's. */
  groupTypes?: readonly CardGroupType[]
  /** Also offers the types that hold the choices of fields. */
  includeAttrGroup?: boolean
  /** False: also offers the types in which the user may not move cards. */
  handleCardRelocate?: boolean
  title?: string
  setLabel?: (groupType: CardGroupType) => string | null | undefined
}

/** What the groups of a type are called, of which one card is in one or in several. */
export const groupsName = ({ one_group_per_card, singular_name, plural_name, name }: CardGroupType): string =>
  (one_group_per_card ? singular_name : plural_name) || name

/** Group types, each with the menu of its groups. */
export class GroupTypesMenuFactory extends Injectable(
  'cardGroupTypeStore',
  'cardStore',
  'groupsMenuFactory',
  'projectStore',
  'rolePermissions',
) {
  get(options: GroupTypesMenuOptions): GroupsMenu {
    const { title, dataPrefetched } = options
    return {
      config: () => () => this.getItems(options),
      options: {
        ...(title && { title }),
        watch: this.watch(options),
        fetchData: (loaded) => this.fetchData(options).then(loaded, loaded),
        dataPrefetched,
      },
    }
  }

  getItems(options: GroupTypesMenuOptions): MenuItemSpec[] {
    const { card, handleCardRelocate = true } = options
    const ofProject = card ?? options.parent
    const project = ofProject && this.projectStore.tryGetForCard(ofProject)
    if (!project) return []
    const parent = options.parent ?? this.cardStore.tryGet(card?.parent_id)
    return (options.groupTypes ?? this.typesOf(project, options))
      .filter((groupType) => !handleCardRelocate || this.mayMoveCards(project, groupType))
      .map((groupType) => this.groupTypeItem(groupType, { ...options, parent }))
  }

  watch({ groupTypes }: GroupTypesMenuOptions): MenuWatch {
    return combinedWatch(groupTypes ? null : this.cardGroupTypeStore)
  }

  /** Makes sure of the board. */
  fetchData({ card, parent }: GroupTypesMenuOptions): Promise<unknown> {
    const boardId = parent ? null : card?.parent_id
    if (boardId == null || this.cardStore.exists(boardId)) return Promise.resolve()
    return this.cardStore.loader().get(boardId)
  }

  private typesOf(project: Project, { card, includeAttrGroup }: GroupTypesMenuOptions): CardGroupType[] {
    const types = card
      ? this.cardGroupTypeStore.scopedByAvailableForCard(project, card, includeAttrGroup)
      : this.cardGroupTypeStore.scopedByEnabled(project, includeAttrGroup)
    return types.query().sortBy('name').toArray()
  }

  private mayMoveCards(project: Project, { id, attribute_id }: CardGroupType): boolean {
    const { rolePermissions } = this
    return (
      (!attribute_id || rolePermissions.isAllowedInProject(project, 'attribute', 'EDIT', attribute_id)) &&
      rolePermissions.canMoveCardsInThisGroupType(project, id)
    )
  }

  private groupTypeItem(groupType: CardGroupType, options: GroupTypesMenuOptions): MenuItemSpec {
    const { setLabel, noCloseAfterToggle = !groupType.one_group_per_card } = options
    const groups = this.groupsMenuFactory.get({ ...options, groupType, noCloseAfterToggle })
    return {
      label: setLabel?.(groupType) || _('Set {grouptype}', { grouptype: groupsName(groupType) }),
      submenu: groups.config,
      options: groups.options,
    }
  }
}
