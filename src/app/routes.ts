import { createRouter, createWebHashHistory, type RouteRecordRaw, type Router } from 'vue-router'
import { neededOffline, needing } from '@/app/common/lazy'
import { enter, resolved } from '@/app/main/routing/entries'
import { adminConfig, org, shared, team } from '@/app/main/routing/resolves'
import ScreenView from '@/app/main/routing/ScreenView.vue'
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

const placeholder = () => import('@/app/main/routing/PlaceholderScreen.vue')
const board = neededOffline(needing('cards', () => import('@/app/project/board/page/BoardPage.vue')))
const search = neededOffline(needing('cards', () => import('@/app/global-search/SearchPage.vue')))
const hub = neededOffline(() => import('@/app/dashboard/HubScreen.vue'))
const nothing = { render: () => null }

const open = { resolves: shared }
const signedIn = { authenticate: true, ensureOnboarded: true, resolves: shared }
const stays = { reloadOnSearch: false }

/** All screens that have an address. Other modules add theirs while the application is configured. */
export const routeTable: RouteRecordRaw[] = [
  {
    name: 'dashboard',
    path: '/dashboard',
    component: neededOffline(() => import('@/app/dashboard/DashboardScreen.vue')),
    meta: { ...signedIn, ...stays },
  },
  { name: 'inbox', path: '/inbox', component: placeholder, meta: { ...signedIn, offline: false } },
  { name: 'onboarding', path: '/onboarding', component: placeholder, meta: { ...open, authenticate: true } },
  { name: 'search', path: '/search', component: search, meta: { ...signedIn, ...stays } },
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
    component: ScreenView,
    meta: { resolves: { org, ...shared } },
    children: [
      {
        name: 'org.hub',
        path: '',
        component: hub,
        props: resolved('org'),
        meta: { colorized: true },
      },
      {
        name: 'org.projects',
        path: 'projects',
        component: placeholder,
        props: resolved('org'),
        meta: { colorized: true },
      },
      {
        name: 'org.members',
        path: 'members',
        component: placeholder,
        props: resolved('org'),
        meta: { colorized: true },
      },
      {
        path: ':teamSlug',
        component: ScreenView,
        meta: { resolves: { team } },
        children: [
          {
            name: 'org.team.hub',
            path: '',
            component: hub,
            props: resolved('org', 'team'),
            meta: { colorized: true },
          },
          {
            name: 'org.team.members',
            path: 'members',
            component: placeholder,
            props: resolved('org', 'team'),
            meta: { colorized: true },
          },
        ],
      },
    ],
  },
  { name: 'request_form', path: '/f/:formSlug', component: placeholder, meta: { ...open, ...stays } },
  {
    name: 'request',
    path: '/r/:requestToken',
    component: placeholder,
    meta: { ...open, ...stays, offline: false },
  },
  {
    name: 'account',
    path: '/account',
    component: placeholder,
    meta: {
      ...signedIn,
      ...stays,
      resolves: { ...shared, fullUser: () => services.currentUser.load(true, true) },
    },
  },
  {
    name: 'admin',
    path: '/admin',
    component: placeholder,
    props: resolved('adminConfig'),
    meta: { ...stays, authenticate: true, offline: false, resolves: { ...shared, adminConfig } },
  },
  { name: 'share', path: '/share/:token', component: placeholder, meta: { ...open, ...stays } },
  {
    name: 'templates',
    path: '/templates',
    component: needing('cards', () => import('@/app/templates/TemplateLibrary.vue')),
    meta: { ...open, offline: false },
  },
  {
    name: 'templates_tag',
    path: '/templates/:tag',
    component: placeholder,
    meta: { ...open, offline: false },
  },
  { name: 'logout', path: '/logout', component: nothing },
  {
    path: '/all',
    component: nothing,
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
  const router = createRouter({ history: createWebHashHistory(), routes: routeTable })
  let again = false
  router.beforeResolve((to, from) => enter(to, from, again))
  return Object.assign(router, {
    async reload() {
      again = true
      try {
        await router.replace({ ...router.currentRoute.value, force: true })
      } finally {
        again = false
      }
    },
  })
}

export default module('routes').factory('router', makeRouter)
