/*
 * Builds the menu of saved views that are not tied to one workspace: a heading, an entry per view
 * and a way to a new dashboard. An entry opens its view on the search page and borrows its submenu
 * from `viewMenuFactory`. The list is a function, so it can be read again when the watched store
 * changes.
 */
import { combinedWatch, type MenuItemSpec, type MenuSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { View } from '@/services/records'
import type { NavSidebarItemTypes } from '../navSidebarConfig'
import { showsView } from '../showsView'

declare module '@/app/registry' {
  interface Services {
    navSidebarGlobalViewListMenuFactory: GlobalViewListMenuFactory
  }
}

/** The saved views across workspaces, each with its own menu. */
export class GlobalViewListMenuFactory extends Injectable(
  'connectivity',
  'globalSearchContext',
  'projectViewUtils',
  'router',
  'viewMenuFactory',
  'viewStore',
) {
  get({ label, icon, store, items }: NavSidebarItemTypes['global-view-list']): MenuSpec {
    // A store wins over `items` even when its query finds nothing, as an empty array is not
    // nullish. Views with a `from_view_id` are left out of the store's list; `items` are taken as
    // given.
    const views = () => store?.query((view) => !view.from_view_id).toArray() ?? items ?? []
    const entries = (): MenuItemSpec[] => [
      { label: label ?? _('Views'), icon },
      '--',
      ...views().map((view) => this.entry(view)),
      {
        label: _('New dashboard'),
        icon: 'plus',
        action: () => void this.router.push({ name: 'search', query: { mode: 'report' } }),
      },
    ]
    return { config: () => entries, options: { watch: combinedWatch(store ?? null) } }
  }

  private entry(view: View): MenuItemSpec {
    // The view's own menu becomes the submenu here, and its options have to go along with it. The
    // button below opens that same submenu.
    const { config, options } = this.viewMenuFactory.get(view)
    return {
      label: view.name,
      icon: view.icon || (view.mode ? this.projectViewUtils.getViewModeFromSpec(view.mode).icon : undefined),
      action: () => void this.router.push({ name: 'search', query: { v: view.id } }),
      selected: () => this.isShown(view),
      submenu: config,
      options,
      buttons: [
        {
          icon: 'ellipsis-v',
          tooltip: _('Edit {title}', { title: view.name }),
          action: 'openSubmenu',
          enabled: () => !this.connectivity.offline,
        },
      ],
    }
  }

  private isShown(view: View): boolean {
    // The search context counts only while the search page is the current route; elsewhere no
    // entry is marked.
    if (this.router.currentRoute.value.name !== 'search' || !this.viewStore.isGlobalView(view)) return false
    const active = this.globalSearchContext.getView()
    return !!active && showsView(active, view)
  }
}
