/*
 * Describes the global sidebar as data: get() gathers four lists of items from the focus, the
 * teams and the rights of the user. What is read while building, such as the focus, the teams and
 * most labels, stays as it was until the next call. The functions and getters inside the items are
 * worked out when somebody asks, so they can follow later changes without a new build. Three menus
 * are given as loaders, whose code is fetched on demand.
 */
import { unsentFiles } from '@/app/common/files/unsentFiles'
import { isTextField } from '@/app/common/layers/focus'
import { needQuietly } from '@/app/common/lazy'
import type { MenuItemSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { live } from '@/app/live'
import { Injectable } from '@/app/registry'
import type { AppContextTeam } from '@/app/main/session/appContext'
import type { NavSidebarConfig, NavSidebarItem } from './navSidebarConfig'

declare module '@/app/registry' {
  interface Services {
    navSidebarSystemFactory: NavSidebarSystemFactory
  }
}

/** With so few workspaces, the lists themselves are the shorter way. */
const fewWorkspaces = 5

async function syncMenu() {
  const { syncMenuFactory } = await needQuietly('rail')
  return () => syncMenuFactory.get()
}

async function supportMenu() {
  // The service is registered in withCards.ts, hence "cards" here where the other two menus wait
  // for "rail".
  const { supportMenuFactory } = await needQuietly('cards')
  return () => supportMenuFactory.get()
}

async function userMenu() {
  const { userMenuFactory } = await needQuietly('rail')
  return () => userMenuFactory.get()
}

/** Makes the content of the global sidebar from the focus of the user. Every call makes all items anew. */
export class NavSidebarSystemFactory extends Injectable(
  'appContext',
  'config',
  'connectivity',
  'currentUser',
  'notifications',
  'offlineSync',
  'orgCreatorModal',
  'router',
  'searchModal',
  'workspaceLinks',
) {
  get(): NavSidebarConfig {
    return {
      header: this.getHeaderItems(),
      fixedContent: this.getFixedContentItems(),
      content: this.getContentItems(),
      footer: this.getFooterItems(),
    }
  }

  getHeaderItems(): NavSidebarItem[] {
    const { config, workspaceLinks } = this
    const options = {
      logo: config.navbar_logo_url,
      // A getter, so that the address is worked out at each reading. It uses the local
      // workspaceLinks because "this" would be the options object here.
      get href() {
        return workspaceLinks.toHome()
      },
    }
    return [{ type: 'logo', options }]
  }

  getFixedContentItems(): NavSidebarItem[] {
    const { appContext } = this
    // Null outside the focus on an organisation, even if appContext holds one; the label of the
    // dashboards then falls back to "global".
    const org = appContext.focus === 'org' ? appContext.org : null
    return [
      this.inboxItem(),
      {
        type: 'board-list',
        options: {
          label: _('Favorites'),
          icon: 'bi-star-fill',
          storageKey: 'favorites',
          store: appContext.pinnedCardStore,
          hideWhenEmpty: true,
        },
      },
      {
        type: 'recently-opened-list',
        options: {},
        // Five workspaces still hide this list, the sixth brings it. The count is read at each
        // asking, not when the item is made.
        enabled: () => live(appContext).projectsCount > fewWorkspaces,
      },
      {
        type: 'global-view-list',
        options: {
          label: _('My {orgname} dashboards', { orgname: org?.name ?? _('global') }),
          icon: 'bi-speedometer2',
          store: appContext.globalViewStore,
        },
        enabled: () => live(appContext).projectsCount > 0,
      },
    ]
  }

  getContentItems(): NavSidebarItem[] {
    const { focus, sharedProjectStore, teams, userProjectStore } = this.appContext
    const personal: NavSidebarItem[] = [
      {
        type: 'project-list',
        options: {
          label: _('Personal workspaces'),
          icon: 'bi-person-circle',
          storageKey: 'my-projects',
          store: userProjectStore,
          canCreateProjects: this.currentUser.can_create_projects,
          itemsActivable: true,
        },
      },
      {
        type: 'project-list',
        options: {
          label: _('Shared workspaces'),
          icon: 'bi-share-fill',
          storageKey: 'shared-projects',
          store: sharedProjectStore,
          hideWhenEmpty: true,
        },
      },
    ]
    // Outside the focus on an organisation, only entries without a team remain. Given Acme and its
    // team Design, the list shows Acme alone, and both once the focus is "org".
    const shownTeams = teams.filter(({ team }) => focus === 'org' || !team)
    return [
      ...this.failureItems(),
      ...(focus !== 'org' && this.currentUser.can_create_projects ? personal : []),
      ...shownTeams.map((entry) => this.teamItem(entry)),
      ...this.addItems(),
    ]
  }

  getFooterItems(): NavSidebarItem[] {
    const { connectivity, currentUser, offlineSync, router } = this
    return [
      {
        type: 'drop-menu-button',
        options: { label: _('Synchronization needed'), icon: 'refresh', menu: syncMenu },
        // Two kinds of unfinished work count: changes that wait for synchronization, and files
        // whose sending failed. Either is enough.
        enabled: () => live(offlineSync).needsSync() || unsentFiles.failed().length > 0,
      },
      this.searchItem(),
      {
        type: 'drop-menu-button',
        options: { label: _('Help'), icon: 'bi-question-circle', menu: supportMenu },
      },
      {
        type: 'drop-menu-button',
        options: {
          // Name and picture are getters, so that a change of the profile reaches the item without
          // building it anew.
          get label() {
            return live(currentUser).display_name
          },
          get image() {
            return live(currentUser).avatar
          },
          menu: userMenu,
          // The dot is there at all times; its colour alone tells the state, green with a
          // connection and red when offline.
          dot: () => true,
          dotColor: () => (!connectivity.offline ? 'rgb(68, 202, 104)' : '#e42f28'),
        },
        enabled: () => live(currentUser).isAuthenticated(),
        active: () => router.currentRoute.value.name === 'account',
      },
    ]
  }

  private inboxItem(): NavSidebarItem {
    // A count that is missing is taken as 0, which gives no dot. With 3 unread, the dot shows as a
    // badge with the number 3.
    const unread = () => live(this.notifications).unread ?? 0
    return {
      type: 'link',
      options: {
        label: _('Inbox'),
        icon: 'bi-inbox-fill',
        href: { name: 'inbox' },
        dot: () => unread() > 0,
        dotLabel: unread,
        dotColor: () => 'var(--theme-notif-primary)',
        dotBadge: true,
      },
      enabled: () => live(this.currentUser).isAuthenticated(),
      active: () => this.isAt('inbox'),
    }
  }

  /** Without them, missing organisations would look like none. */
  private failureItems(): NavSidebarItem[] {
    const { appContext, connectivity } = this
    // Read once, while building: the button comes or goes only with the next call. Being offline
    // is asked afresh by "enabled", as trying again would be of no use then.
    if (!appContext.failed) return []
    const options = {
      label: `${_('This could not be loaded.')} ${_('Try again')}`,
      icon: 'bi-arrow-clockwise',
      action: () => void appContext.refresh(),
    }
    return [{ type: 'button', options, enabled: () => !connectivity.offline }]
  }

  /** No button when there is nothing that the user could add. */
  private addItems(): NavSidebarItem[] {
    const { appContext, currentUser, router } = this
    // Each condition yields either an entry or a falsy value, which the filter below drops. A new
    // organization is offered only once the context has loaded and while nothing is in focus.
    const additions = [
      appContext.teams.some(({ canCreate }) => canCreate) && {
        label: _('Add new workspace'),
        icon: 'bi-columns-gap',
        offline: false,
        action: () => void router.push({ name: 'templates' }),
      },
      appContext.projectsCount > 0 && {
        label: _('Add new dashboard'),
        icon: 'bi-speedometer2',
        action: () => void router.push({ name: 'search', query: { mode: 'report' } }),
      },
      currentUser.can_create_organizations &&
        appContext.loaded &&
        !appContext.focus && {
          label: _('Add new organization'),
          icon: 'bi-building',
          offline: false,
          action: () => void this.orgCreatorModal.open(),
        },
    ]
    const config: MenuItemSpec[] = additions.filter((item) => !!item)
    if (!config.length) return []
    // The entries are known already, so the menu is given directly instead of as a loader.
    return [{ type: 'drop-menu-button', options: { label: _('Add'), icon: 'bi-plus-lg', menu: { config } } }]
  }

  private searchItem(): NavSidebarItem {
    // Serves both the button and the hotkey. Without preventDefault, the browser would also do
    // what it does by itself for the pressed keys.
    const open = (event: Event) => {
      event.preventDefault()
      void this.searchModal.open()
    }
    return {
      type: 'button',
      options: { label: _('Search across all workspaces...'), icon: 'bi-search', action: open },
      hotkey: {
        combo: ['shift+s', 'mod+k'],
        description: () => _('Global search and quick workspace switch'),
        everywhere: true,
        allowIn: ['INPUT', 'SELECT', 'TEXTAREA'],
        // In a field, a capital S is a letter.
        when: ({ shiftKey, target }) => !shiftKey || !isTextField(target),
        callback: open,
      },
    }
  }

  private teamItem({ uuid, org, team, store, allProjectStore }: AppContextTeam): NavSidebarItem {
    const isFocused = this.appContext.focus === 'org'
    return {
      type: 'team',
      options: { storageKey: uuid, org, team, store: (!isFocused && allProjectStore) || store },
      // An entry without a team passes an undefined teamSlug, which demands that the route has
      // none. On the page of a team, the team's entry is therefore active and that of its
      // organisation is not, although "org.team" lies below "org".
      active: () => this.isAt(team ? 'org.team' : 'org', { slug: org.slug, teamSlug: team?.slug }),
    }
  }

  /** Whether the present page is the named one, or one of those below it. */
  private isAt(name: string, params: Record<string, string | undefined> = {}): boolean {
    const route = this.router.currentRoute.value
    const at = String(route.name)
    // The dot in the prefix keeps a route that merely begins with the same letters from matching:
    // "org" accepts "org.team" but would refuse "orgs". A parameter that is absent or empty counts
    // as undefined, and parameters that the caller does not name are ignored.
    return (
      (at === name || at.startsWith(`${name}.`)) &&
      Object.entries(params).every(([key, value]) => (route.params[key] || undefined) === value)
    )
  }
}
