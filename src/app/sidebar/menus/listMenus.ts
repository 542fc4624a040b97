/*
 * Builds the sidebar's menus for lists of boards, lists of workspaces and teams. Each `get` hands
 * a function for its items to `listMenu`, which adds the watching, so the records are queried when
 * the menu is read and not when it is made. `TeamMenuFactory` takes its workspace entries and its
 * creation item from `ProjectListMenuFactory`, so a change to those shows in both menus.
 */
import { appEvents } from '@/app/common/appEvents'
import { safeColor } from '@/app/common/colors'
import type { MenuItemSpec, MenuSpec, MenuWatch } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { toHub, toProjects } from '@/app/org/orgLinks'
import { Injectable } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Project } from '@/services/records'
import type { NavSidebarItemTypes } from '../navSidebarConfig'
import { teamIcon, teamLabel } from '../teamFace'

/**
 * Tells the compiler of the names; the module `railMenus` registers the classes under them.
 */
declare module '@/app/registry' {
  interface Services {
    navSidebarBoardListMenuFactory: BoardListMenuFactory
    navSidebarProjectListMenuFactory: ProjectListMenuFactory
    navSidebarTeamMenuFactory: TeamMenuFactory
  }
}

interface FollowedStore {
  watchAllForScreen(screen: Screen, listener: () => void, immediate?: boolean): () => void
}

/** A menu that is read again whenever its records, or the colours that they borrow, change. */
function listMenu(items: () => MenuItemSpec[], store?: FollowedStore): MenuSpec {
  // The store is told not to call at once, as nothing has changed yet. Without a store its entry
  // is undefined, which the optional call in the cleanup passes over.
  const watch: MenuWatch = (changed, screen) => {
    const offs = [
      store?.watchAllForScreen(screen, changed, false),
      appEvents.on('interfaceThemeUpdated', changed),
    ]
    return () => offs.forEach((off) => off?.())
  }
  return { config: () => items, options: { watch } }
}

export class BoardListMenuFactory extends Injectable('projectStore', 'workspaceLinks') {
  get(options: NavSidebarItemTypes['board-list']): MenuSpec {
    const { projectStore, workspaceLinks } = this
    // `items` are used just where there is no store, and keep the order in which they were given.
    const boards = () => options.store?.query().sortBy('title').toArray() ?? options.items ?? []
    const items = (): MenuItemSpec[] => [
      { label: options.label ?? _('Boards'), icon: options.icon },
      '--',
      ...boards().map((board): MenuItemSpec => {
        // A board has no colour of its own here: colour and access both come from its project,
        // which the store may not have.
        const project = projectStore.tryGetForCard(board)
        return {
          label: board.title,
          color: workspaceLinks.colorOf(project),
          action: () => workspaceLinks.openCard(board),
          // Boards are marked as open only if `itemsActivable` is set, unlike workspaces, where
          // leaving it out marks them.
          selected: () => !!options.itemsActivable && workspaceLinks.isOpenBoard(board),
          disabled: () => !workspaceLinks.isAccessible(project),
        }
      }),
    ]
    return listMenu(items, options.store)
  }
}

export class ProjectListMenuFactory extends Injectable('boardContext', 'router', 'workspaceLinks') {
  get(options: NavSidebarItemTypes['project-list']): MenuSpec {
    const items = (): MenuItemSpec[] => [
      { label: options.label ?? _('Workspaces'), icon: options.icon },
      '--',
      ...this.entries(
        options.store,
        (project) => this.workspaceLinks.colorOf(project),
        options.itemsActivable,
      ),
      ...(options.canCreateProjects ? [this.creationItem()] : []),
    ]
    return listMenu(items, options.store)
  }

  /**
   * The query tells the templates page which organisation and team the workspace is for; the plain
   * workspace list gives none.
   */
  creationItem(query?: { org: number; team?: number }): MenuItemSpec {
    return {
      label: _('New workspace'),
      icon: 'plus',
      offline: false,
      action: () => void this.router.push({ name: 'templates', query }),
    }
  }

  /**
   * Shared with the team menu, which brings its own colours. An undefined `marksOpenOne` falls
   * back to true, so only an explicit false stops the open workspace from being marked. Without a
   * store there are no entries.
   */
  entries(
    store: NavSidebarItemTypes['project-list']['store'],
    colorOf: (project: Project) => string,
    marksOpenOne = true,
  ): MenuItemSpec[] {
    const { boardContext, workspaceLinks } = this
    const projects = store?.query().sortBy('title').toArray() ?? []
    return projects.map((project) => ({
      label: project.title,
      color: colorOf(project),
      action: () => workspaceLinks.openProject(project),
      selected: () => marksOpenOne && boardContext.isActiveProject(project.id),
      disabled: () => !workspaceLinks.isAccessible(project),
    }))
  }
}

export class TeamMenuFactory extends Injectable(
  'appContext',
  'navSidebarProjectListMenuFactory',
  'router',
  'workspaceLinks',
) {
  get({ org, team, store }: NavSidebarItemTypes['team']): MenuSpec {
    const { appContext, navSidebarProjectListMenuFactory, router, workspaceLinks } = this
    // The team's permission goes before that of the organisation, even when it is 0: a team with 0
    // in an organisation with 2 gives 0, and its label then has no action.
    const level = team?.permission ?? org.permission ?? 0
    const openHub = () => router.push(toHub(org, team))
    // The project's colour goes first, then its owner's, then the general one that `colorOf` gives
    // without a project.
    const colorOf = (project: Project) =>
      safeColor(project.color) ?? safeColor(project.owner.color) ?? workspaceLinks.colorOf(null, false)
    const focus = () => {
      appContext.setFocusAsOrg(org)
      void router.push(toHub(org))
    }
    // The line sets the new workspace apart from those listed above it. It is left out for a team,
    // and where the list is empty and the line under the label is enough.
    const creation = (): MenuItemSpec[] => [
      ...(!team && store.count() ? ['--' as const] : []),
      navSidebarProjectListMenuFactory.creationItem({ org: org.id, team: team?.id }),
    ]
    const items = (): MenuItemSpec[] => [
      {
        label: teamLabel(org, team),
        icon: teamIcon(team),
        color: safeColor(team?.color),
        action: level > 0 ? openHub : undefined,
      },
      '--',
      ...navSidebarProjectListMenuFactory.entries(store, colorOf),
      ...(level > 1 && !org.locked ? creation() : []),
      {
        label: _('Explore all workspaces'),
        icon: 'search',
        // Asked of the whole organisation, so the menu of a single team does not offer it.
        enabled: () => !team && level > 0,
        action: () => void router.push(toProjects(org)),
      },
      {
        label: _('Focus on this org.'),
        icon: 'bullseye',
        offline: false,
        // Offered only while nothing is in focus, neither an organisation nor the private
        // workspaces.
        enabled: () => !appContext.focus && level > 0,
        action: focus,
      },
    ]
    return listMenu(items, store)
  }
}
