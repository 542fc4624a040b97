/*
 * Maps addresses to pages, with what each needs in `meta`, and builds the router from that table.
 * The table is read when `makeRouter` runs, so routes pushed to it later have no effect. Each
 * navigation passes `enter` before it is resolved, then a guard that matters only for the first
 * one. `reload` goes through the same guards and tells `enter` about it by the shared flag
 * `again`.
 */
import {
  createRouter,
  createWebHashHistory,
  type RouteComponent,
  type RouteRecordRaw,
  type Router,
  START_LOCATION,
} from 'vue-router'
import { neededOffline, needing } from '@/app/common/lazy'
import { enter, resolved } from '@/app/main/routing/entries'
import { adminConfig, charts, org, shared, team } from '@/app/main/routing/resolves'
import { module, services } from '@/app/registry'

declare module '@/app/registry' {
  interface Services {
    router: AppRouter
  }
}

export interface AppRouter extends Router {
  /** Enters the current route again, with everything that it waits for. */
  reload(): Promise<void>
}

const board = neededOffline(needing('cards', () => import('@/app/project/board/page/BoardPage.vue')))
const search = neededOffline(needing('cards', () => import('@/app/global-search/SearchPage.vue')))
const library = needing('cards', () => import('@/app/templates/TemplateLibraryPage.vue'))
/**
 * For routes that must have a component but show no page.
 */
const nothing = { render: () => null }

/**
 * A route that spreads one of these and gives its own `resolves` replaces the whole map, so it has
 * to spread `shared` into it again, as `search` and `account` do.
 */
const open = { resolves: shared }
const signedIn = { authenticate: true, ensureOnboarded: true, resolves: shared }
const stays = { reloadOnSearch: false }

/** The frames around it hand it its organisation and team. */
const orgPage = (name: string, path: string, load: () => Promise<RouteComponent>): RouteRecordRaw => ({
  name,
  path,
  component: neededOffline(load),
  meta: { ...stays, colorized: true },
})

/** All screens that have an address. Other modules add theirs while the application is configured. */
export const routeTable: RouteRecordRaw[] = [
  {
    name: 'dashboard',
    path: '/dashboard',
    component: neededOffline(() => import('@/app/dashboard/DashboardScreen.vue')),
    meta: { ...signedIn, ...stays },
  },
  {
    name: 'inbox',
    path: '/inbox',
    component: needing('cards', () => import('@/app/inbox/InboxPage.vue')),
    meta: { ...signedIn, offline: false },
  },
  {
    name: 'onboarding',
    path: '/onboarding',
    component: () => import('@/app/onboarding/OnboardingPage.vue'),
    meta: { ...open, authenticate: true },
  },
  {
    name: 'search',
    path: '/search',
    component: search,
    meta: { ...signedIn, ...stays, resolves: { ...shared, charts } },
  },
  { path: '/p', redirect: { name: 'templates' } },
  {
    name: 'project',
    path: '/p/:projectId',
    component: board,
    meta: { ...open, ...stays, colorized: true },
  },
  {
    name: 'project_board',
    path: '/p/:projectId/:cardRef',
    component: board,
    meta: { ...open, ...stays, colorized: true },
  },
  {
    path: '/o/:slug',
    component: neededOffline(() => import('@/app/org/frame/OrgFrame.vue')),
    // The name passed to `resolved` matches a key of `resolves` below; rename them together.
    props: (route) => ({ found: resolved('org')(route).org }),
    meta: { resolves: { org, ...shared } },
    children: [
      orgPage('org.hub', '', () => import('@/app/org/hub/OrganizationHub.vue')),
      orgPage('org.projects', 'projects', () => import('@/app/org/hub/OrganizationProjects.vue')),
      orgPage('org.members', 'members', () => import('@/app/org/members/OrganizationMembers.vue')),
      {
        path: ':teamSlug',
        component: neededOffline(() => import('@/app/org/frame/TeamFrame.vue')),
        // Vue Router merges `meta` one level deep, so on a team page the merged `resolves` holds
        // `team` alone. Those of the organisation remain on the parent's record in `matched`.
        props: (route) => ({ found: resolved('team')(route).team }),
        meta: { resolves: { team } },
        children: [
          orgPage('org.team.hub', '', () => import('@/app/org/hub/OrganizationTeamHub.vue')),
          orgPage(
            'org.team.members',
            'members',
            () => import('@/app/org/members/OrganizationTeamMembers.vue'),
          ),
        ],
      },
    ],
  },
  {
    name: 'request_form',
    path: '/f/:formSlug',
    component: needing('cards', () => import('@/app/requests/filling/RequestFormPage.vue')),
    meta: { ...open, ...stays },
  },
  {
    name: 'request',
    path: '/r/:requestToken',
    component: needing('cards', () => import('@/app/requests/tracking/RequestPage.vue')),
    meta: { ...open, ...stays, offline: false },
  },
  {
    name: 'account',
    path: '/account',
    component: neededOffline(() => import('@/app/user/account/AccountPage.vue')),
    meta: {
      ...signedIn,
      ...stays,
      resolves: { ...shared, fullUser: () => services.currentUser.load(true, true) },
    },
  },
  {
    name: 'admin',
    path: '/admin',
    component: () => import('@/app/admin/AdminPage.vue'),
    props: resolved('adminConfig'),
    meta: { ...stays, authenticate: true, offline: false, resolves: { ...shared, adminConfig } },
  },
  {
    name: 'share',
    path: '/share/:token',
    component: needing('cards', () => import('@/app/share/SharePage.vue')),
    meta: { ...open, ...stays },
  },
  {
    name: 'templates',
    path: '/templates',
    component: library,
    meta: { ...open, offline: false },
  },
  {
    name: 'templates_tag',
    path: '/templates/:tag',
    component: library,
    meta: { ...open, offline: false },
  },
  { name: 'logout', path: '/logout', component: nothing },
  {
    path: '/all',
    component: nothing,
    // Ends in a redirect, so the empty component isn't shown. If the user or the context fails to
    // load, the error stops the navigation before the focus is dropped.
    async beforeEnter() {
      await services.currentUser.load()
      await services.appContext.refresh()
      services.appContext.unfocus()
      return { name: 'dashboard' }
    },
  },
  {
    path: '/:unknown(.+)',
    component: neededOffline(() => import('@/app/main/routing/NotFoundScreen.vue')),
    meta: open,
  },
]

function makeRouter(): AppRouter {
  const history = createWebHashHistory()
  // Only the sign-out that asked for this empty screen leads on from it, and that ended with its page.
  if (history.location === '/logout') history.replace('/')
  // Created after the check for `/logout`, so that the first navigation starts from the corrected
  // address.
  const router = createRouter({ history, routes: routeTable })
  let again = false
  // Reads `again` at each navigation, not once at setup, so a change by `reload` reaches `enter`.
  router.beforeResolve((to, from) => enter(to, from, again))
  // The router hears of a new address only once its first screen stands, and would write that one's over it.
  let asked = history.location
  // Stands after `enter`, so it notices an address that changed while that was waiting. If the
  // start was at `/inbox` and the address is now `/search`, it redirects there. `asked` is updated
  // in the same step; otherwise the guard would find a difference again after the redirect and go
  // on without end.
  router.beforeResolve((_to, from) => {
    if (from !== START_LOCATION || history.location === asked) return true
    return (asked = history.location)
  })
  return Object.assign(router, {
    // Vue Router ignores a navigation to the address it is already at, hence `force`. `replace`
    // adds no entry to the history.
    async reload() {
      again = true
      try {
        await router.replace({ ...router.currentRoute.value, force: true })
      } finally {
        // Reset on failure too, or later navigations would reach `enter` as reloads.
        again = false
      }
    },
  })
}

export default module('routes').factory('router', makeRouter)
