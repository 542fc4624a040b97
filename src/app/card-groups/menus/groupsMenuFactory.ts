import { combinedWatch, type MenuItemSpec, type MenuPanelOptions, type MenuWatch } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { Card, CardGroup, CardGroupType } from '@/services/records'
import { changeGroup, iconAndColorItems } from './groupLook'
import { pickingForCaller, pickingForCard, type GroupPicking } from './groupPicking'

declare module '@/app/registry' {
  interface Services {
    groupsMenuFactory: GroupsMenuFactory
  }
}

export interface GroupsMenuOptions {
  groupType?: CardGroupType | null
  /** The board. */
  parent?: Card | null
  /** Listed in place of the board's groups of the type. */
  groups?: readonly CardGroup[]
  /** With a card, picks change its groups, and the four callbacks are not asked. */
  card?: Card | null
  isInGroup?: (group: CardGroup) => boolean
  /** Hears a group that joins or leaves the others of its type. */
  toggled?: (group: CardGroup) => void
  /** Hears a group that takes the place of all others of its type. */
  relocated?: (group: CardGroup) => void
  /** Hears "None". */
  removed?: (groupType: CardGroupType, groups?: readonly CardGroup[]) => void
  /** Whether a group may be picked; without one, whether any may. */
  canSelect?: (group?: CardGroup, options?: GroupsMenuOptions) => boolean
  canCreate?: boolean
  withTitle?: boolean
  withSettings?: boolean
  noCloseAfterToggle?: boolean
  backAfterToggle?: boolean
  resetAfterToggle?: boolean
  /** The store holds the groups already. */
  dataPrefetched?: boolean
  menuOpts?: MenuPanelOptions
}

export interface GroupsMenu {
  config: () => () => MenuItemSpec[]
  options: MenuPanelOptions
}

const afterPick = ({ noCloseAfterToggle = true, backAfterToggle, resetAfterToggle }: GroupsMenuOptions) => ({
  noCloseAfterAction: noCloseAfterToggle,
  backAfterAction: backAfterToggle,
  resetAfterAction: resetAfterToggle,
})

/** The groups of one type on one board, to pick from. */
export class GroupsMenuFactory extends Injectable(
  'cardGroupActions',
  'cardGroupStore',
  'cardGroupTypeGroupsModal',
  'swalService',
) {
  get(options: GroupsMenuOptions): GroupsMenu {
    const { groupType, parent, withTitle = true, withSettings = true, dataPrefetched } = options
    const hasSettings = withSettings && !!groupType && !!parent
    return {
      config: () => () => this.getItems(options),
      options: {
        title: withTitle && groupType ? () => groupType.name : undefined,
        settings: hasSettings ? () => this.cardGroupTypeGroupsModal.open(groupType, parent) : undefined,
        watch: this.watch(options),
        fetchData: (loaded) => this.fetchData(options).then(loaded, loaded),
        dataPrefetched,
        ...options.menuOpts,
      },
    }
  }

  getItems(options: GroupsMenuOptions): MenuItemSpec[] {
    const { card, groupType, parent, canCreate = true } = options
    const picking = card ? pickingForCard(card, options) : pickingForCaller(options)
    const groups = this.listedGroups(options)
    const items = groups.map((group) => this.groupItem(group, picking, options))
    if (picking.clear) {
      if (groups.length) items.push('--')
      items.push({ label: _('None'), action: picking.clear, ...afterPick(options) })
    }
    if (canCreate && picking.canCreate && groupType && parent)
      items.unshift({
        ...this.creationItem({ groupType, parent }, groups, picking),
        afterSubmit: afterPick(options),
      })
    return items
  }

  watch({ card, groupType }: GroupsMenuOptions): MenuWatch {
    return combinedWatch(this.cardGroupStore, groupType, card)
  }

  fetchData({ groupType, parent }: GroupsMenuOptions): Promise<unknown> {
    if (!groupType || !parent?.id) return Promise.resolve()
    return this.cardGroupStore.loader().loadAllOfType(groupType, parent)
  }

  private listedGroups({ groups, groupType, parent }: GroupsMenuOptions): readonly CardGroup[] {
    if (groups || !groupType || !parent) return groups ?? []
    return this.cardGroupStore.scopedByType(groupType, parent, false).query().sortBy('position').toArray()
  }

  private groupItem(group: CardGroup, picking: GroupPicking, options: GroupsMenuOptions): MenuItemSpec {
    const look = { icon: group.icon ?? undefined, color: group.color ?? undefined }
    const item = { label: group.title, selected: () => picking.isPicked(group) }
    if (!picking.canPick(group)) return { ...item, ...look, isDisabled: true }
    const choice = {
      ...item,
      ...afterPick(options),
      action: () => picking.pick(group),
      enableActionOnselected: !options.groupType?.one_group_per_card,
      filterable: true,
    }
    if (!picking.canEdit(group)) return { ...choice, ...look }
    return {
      ...choice,
      buttons: [
        {
          icon: look.icon,
          color: look.color ?? 'transparent',
          tooltip: _('Edit {title}', { title: group.title }),
          action: 'openIconAndColorPickerSubmenu',
        },
      ],
      submenuKey: 'iconAndColorPicker',
      submenu: () => () => [
        { subheader: _('Title') },
        {
          input: true,
          label: _('Title'),
          defaultValue: group.title,
          submitOnBlur: true,
          keptAs: `group-title-${group.id}`,
          submit: (title: string) => changeGroup(group, { title }),
        },
        ...iconAndColorItems(group),
      ],
      options: { title: _('Edit'), watch: combinedWatch(group) },
    }
  }

  /** Filters the groups, and makes one of a title that none has. */
  private creationItem(
    { groupType, parent }: { groupType: CardGroupType; parent: Card },
    groups: readonly CardGroup[],
    picking: GroupPicking,
  ) {
    // The keyboards of phones put a blank behind a word.
    const plain = (title: string) => title.trim().toLowerCase()
    const submit = async (title: string) => {
      const found = groups.filter(
        (group) => picking.canPick(group) && plain(group.title).includes(plain(title)),
      )
      const meant =
        groups.find((group) => plain(group.title) === plain(title)) ?? (found.length === 1 && found[0])
      if (meant) {
        if (!picking.canPick(meant)) return false
        // Who types the name of what is chosen already wants to have it.
        if (!picking.isPicked(meant)) picking.pick(meant)
        return
      }
      // Whoever sees choices may only have wanted to pick one.
      if (found.length) await this.swalService.ask({ title: _('Create “{title}” for everybody?', { title }) })
      picking.pick(await this.cardGroupActions.create(groupType, parent, title))
    }
    return {
      input: true,
      placeholder: _('Add new {grouptype}', { grouptype: groupType.singular_name || groupType.name }),
      useAsFilter: true,
      focusOnLoad: true,
      resetOnSubmit: true,
      submit,
    } as const
  }
}
