/*
 * Joins the tools of the board's bar into a single menu. The navigation component of the view mode
 * decides what stands in the middle: filter and grouping, activities, or logs. The mode itself
 * stands above this and the workspace members below. Submenus come from other factories, while the
 * rows read the current mode, query and grouping from the board context each time they are built;
 * watch names the changes after which they are out of date.
 */
import type { Component } from 'vue'
import { lazy } from '@/app/common/lazy'
import {
  combinedWatch,
  valueWatch,
  type MenuItemSpec,
  type MenuSpec,
  type MenuWatch,
} from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { BoardNavViewActivities } from '@/app/project-views/modes/journalViewMode'
import { BoardNavViewLogs } from '@/app/project-views/modes/logsViewMode'
import { exportItem } from '@/app/project-views/modes/sheet/csvExport'
import type { ViewModeDescriptor } from '@/app/project-views/projectViewModes'
import { Injectable } from '@/app/registry'
import { BoardNavView } from '../bar/cardTools'
import { modeItem, modesOf } from './modeItems'

declare module '@/app/registry' {
  interface Services {
    mobileMenuFactory: MobileMenuFactory
  }
}

const NavMembersMenu = lazy(() => import('@/app/project/presence/NavMembersMenuComponent.vue'))

/**
 * The options travel with the config, so that a submenu keeps its own title, classes and watch.
 */
const submenuOf = (label: string, { config, options }: MenuSpec) =>
  ({ label, submenu: config, options }) as MenuItemSpec

/** On a phone, one menu takes the place of the tools of the board's bar. */
export class MobileMenuFactory extends Injectable(
  'activitiesFiltersMenuFactory',
  'boardContext',
  'boardFilterMenuFactory',
  'embedService',
  'groupByMenuFactory',
  'logTypesMenuFactory',
  'membersListMenuFactory',
  'projectSettingsModal',
  'rolePermissions',
  'viewStore',
) {
  /** What stands for each mode's part of the bar. */
  private readonly sections = new Map<Component | undefined, (mode: ViewModeDescriptor) => MenuItemSpec[]>([
    [BoardNavView, (mode) => this.getBasicItems(mode)],
    [BoardNavViewActivities, () => this.getActivitiesItems()],
    [BoardNavViewLogs, () => this.getLogsItems()],
  ])

  get(): MenuSpec {
    return {
      config: () => () => this.getItems(),
      options: { classes: 'mobile-board-menu', watch: this.watch() },
    }
  }

  /**
   * Each entry stands for something that the rows display. If a section comes to show another
   * changing value, it needs a watch here too, or an open menu would go on showing the old one.
   */
  watch(): MenuWatch {
    const { boardContext, viewStore } = this
    return combinedWatch(
      viewStore,
      valueWatch(() => boardContext.getViewMode()?.name),
      valueWatch(() => boardContext.getSearch().query),
      valueWatch(() => boardContext.getFirstGroupBy()),
      this.activitiesFiltersMenuFactory.watch(),
      valueWatch(() => this.logTypesMenuFactory.getChosen()?.name),
    )
  }

  getItems(): MenuItemSpec[] {
    const mode = this.boardContext.getViewMode()
    // Without a mode, or with one whose component is not in the map, this is undefined and the
    // middle part is left out.
    const own = mode && this.sections.get(mode.navComponent)?.(mode)
    // A separator is added only together with the part above it, so an empty part, such as logs
    // without a chosen type, doesn't leave two in a row.
    return [
      ...(mode?.name ? [this.getModeItem(mode), '--' as const] : []),
      ...(own?.length ? [...own, '--' as const] : []),
      ...this.getNavMembersItems(),
    ]
  }

  private getModeItem({ title: label, icon, category }: ViewModeDescriptor): MenuItemSpec {
    // Without a category there are no sibling modes to switch to, so the row is a mere label.
    if (!category) return { label, icon }
    return {
      label,
      icon,
      title: _('Switch'),
      buttons: [{ label: _('Switch'), action: 'openSubmenu' }],
      submenu: modesOf(category)
        .filter(({ hidden }) => !hidden)
        .map((mode) => modeItem(mode, { big: true })),
    }
  }

  private getBasicItems({ title, menu, filterable, groupable }: ViewModeDescriptor): MenuItemSpec[] {
    const { boardContext, groupByMenuFactory } = this
    const items: MenuItemSpec[] = []
    if (filterable) items.push({ subheader: _('Filters') }, this.getFilterItem())
    if (groupable) {
      // Only the first grouping is named, as the simple form of the menu offers no swimlanes.
      const name = boardContext.getFirstGroupBy()?.getName() ?? _('Nothing')
      items.push(
        { subheader: _('Group by:') },
        submenuOf(name, groupByMenuFactory.get({ simpleGroupBy: true })),
      )
    }
    // A mode titled `List` gets a row labelled `List options`.
    if (menu) items.push('--', submenuOf(`${title} ${_('options')}`, menu()))
    return items
  }

  private getFilterItem(): MenuItemSpec {
    const { boardContext, boardFilterMenuFactory } = this
    return {
      input: true,
      icon: 'filter',
      placeholder: _('Add filter'),
      offline: false,
      defaultValue: boardContext.getSearch().query || null,
      submitOnBlur: true,
      allowEmptyValue: true,
      // This replaces the whole query, whereas the snippets in the submenu add to it. As an empty
      // value is allowed and leaving the field submits, emptying the field is enough to drop the
      // query.
      submit: (text: string) => boardContext.filter(text.trim()),
      reset: () => boardContext.resetFilters(),
      buttons: [{ icon: 'plus', tooltip: _('Filters'), action: 'openSubmenu' }],
      title: _('Filters'),
      // Takes the snippets alone, without the checkboxes for descendants and archive cards that
      // the full filter menu has below them.
      submenu: () => () => boardFilterMenuFactory.getSnippets(),
      options: { watch: boardFilterMenuFactory.watch() },
    }
  }

  private getActivitiesItems(): MenuItemSpec[] {
    // The opened submenu gets the function, so its title can follow the filters; the row gets the
    // label of the moment.
    const title = () => this.activitiesFiltersMenuFactory.getToggleLabel()
    const menu = this.activitiesFiltersMenuFactory.get()
    const titled = { ...menu, options: { ...menu.options, title } } as MenuSpec
    return [submenuOf(title(), titled), exportItem('boardViewActivitiesExport')]
  }

  private getLogsItems(): MenuItemSpec[] {
    // As long as no log type is chosen there is nothing to name or export, and the section stays
    // empty.
    const type = this.logTypesMenuFactory.getChosen()
    return type
      ? [submenuOf(type.name, this.logTypesMenuFactory.get()), exportItem('boardViewLogsExport')]
      : []
  }

  private getNavMembersItems(): MenuItemSpec[] {
    const project = this.boardContext.getProject()
    const { config, options } = this.membersListMenuFactory.get(project)
    const title = _('Workspace members')
    return [
      { subheader: title },
      { component: NavMembersMenu, title, submenu: config, options },
      {
        label: _('Invite new members'),
        icon: 'user-plus',
        // Even a user who may manage members gets no invitation row while the embed service is
        // enabled.
        enabled: () => this.rolePermissions.canManageMembers(project) && !this.embedService.enabled,
        action: () => void this.projectSettingsModal.open(project, 'access/invite'),
      },
    ]
  }
}
