import { isTextField } from '@/app/common/layers/focus'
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

/** Makes the content of the global sidebar from the focus of the user. Every call makes all items anew. */
export class NavSidebarSystemFactory extends Injectable(
  'appContext',
  'config',
  'connectivity',
  'currentUser',
  'offlineSync',
  'router',
  'searchModal',
  'syncMenuFactory',
  'userMenuFactory',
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
    return [
      { type: 'logo', options: { logo: this.config.navbar_logo_url, href: this.workspaceLinks.toHome() } },
    ]
  }

  getFixedContentItems(): NavSidebarItem[] {
    const { appContext } = this
    return [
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
        enabled: () => live(appContext).projectsCount > fewWorkspaces,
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
          itemsActivable: true,
        },
      },
    ]
    const shownTeams = teams.filter(({ team }) => focus === 'org' || !team)
    return [
      ...(focus !== 'org' && this.currentUser.can_create_projects ? personal : []),
      ...shownTeams.map((entry) => this.teamItem(entry)),
      ...(teams.some(({ canCreate }) => canCreate) ? [this.addItem()] : []),
    ]
  }

  getFooterItems(): NavSidebarItem[] {
    const { connectivity, currentUser, offlineSync, router, syncMenuFactory, userMenuFactory } = this
    return [
      {
        type: 'drop-menu-button',
        options: { label: _('Synchronization needed'), icon: 'refresh', menu: syncMenuFactory.get() },
        enabled: () => live(offlineSync).needsSync(),
      },
      this.searchItem(),
      {
        type: 'drop-menu-button',
        options: {
          label: currentUser.display_name,
          image: currentUser.avatar,
          menu: userMenuFactory.get(),
          dot: () => true,
          dotColor: () => (!connectivity.offline ? 'rgb(68, 202, 104)' : '#e42f28'),
        },
        enabled: () => live(currentUser).isAuthenticated(),
        active: () => router.currentRoute.value.name === 'account',
      },
    ]
  }

  private addItem(): NavSidebarItem {
    const workspace = {
      label: _('Add new workspace'),
      icon: 'bi-columns-gap',
      action: () => void this.router.push({ name: 'templates' }),
    }
    return {
      type: 'drop-menu-button',
      options: { label: _('Add'), icon: 'bi-plus-lg', menu: { config: () => [workspace] } },
    }
  }

  private searchItem(): NavSidebarItem {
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

  private teamItem({ org, team, store, allProjectStore }: AppContextTeam): NavSidebarItem {
    const isFocused = this.appContext.focus === 'org'
    return {
      type: 'team',
      options: { org, team, store: (!isFocused && allProjectStore) || store },
      active: () => this.isAt(team ? 'org.team' : 'org', { slug: org.slug, teamSlug: team?.slug }),
    }
  }

  /** Whether the present page is the named one, or one of those below it. */
  private isAt(name: string, params: Record<string, string | undefined> = {}): boolean {
    const route = this.router.currentRoute.value
    const at = String(route.name)
    return (
      (at === name || at.startsWith(`${name}.`)) &&
      Object.entries(params).every(([key, value]) => (route.params[key] || undefined) === value)
    )
  }
}
