/*
 * Runs `enter` in a real router with its history in memory, and tells by the numbers of the
 * entries whether a screen was kept or entered anew. The tests share the router and the mocks,
 * whose calls are not reset, so the counts in the first test rely on it running first.
 */
import { createMemoryHistory, createRouter } from 'vue-router'
import { expect, it, vi } from 'vitest'
import { enter, resolved } from './entries'

const org = vi.fn((route: { params: object }) => route.params)
/**
 * `org` belongs to the parent route, so `other` hands over the value already resolved there and
 * does not call `org` again.
 */
const team = vi.fn(async (_route: unknown, other: (name: string) => Promise<unknown>) => [
  await other('org'),
  'team',
])
const component = {}

const router = createRouter({
  history: createMemoryHistory(),
  routes: [
    {
      path: '/o/:slug',
      component,
      meta: { resolves: { org } },
      children: [
        { path: '', component },
        { path: ':team', component, meta: { resolves: { team } } },
      ],
    },
    { path: '/search', component, meta: { reloadOnSearch: false } },
    { path: '/failing', component, meta: { resolves: { broken: () => Promise.reject(new Error('no')) } } },
  ],
})
router.beforeResolve((to, from) => enter(to, from))
// With a handler registered, the router does not log the error itself; the push still rejects.
router.onError(() => {})

const stays = () => router.currentRoute.value.meta.entries?.map(({ number }) => number)

it('computes what a screen needs once for each stay, its parent first', async () => {
  await router.push('/o/acme')
  const [acme] = stays() ?? []
  await router.push('/o/acme/design')
  expect(stays()?.[0]).toBe(acme)
  expect(org).toHaveBeenCalledOnce()
  expect(resolved('org', 'team')(router.currentRoute.value)).toEqual({
    org: { slug: 'acme' },
    team: [{ slug: 'acme' }, 'team'],
  })

  await router.push('/o/other/design')
  expect(stays()?.[0]).not.toBe(acme)
  expect(org).toHaveBeenCalledTimes(2)
})

it('enters a screen again when its query changes, unless it reads the query itself', async () => {
  await router.push('/o/acme?a=1')
  const before = stays()
  await router.push('/o/acme?a=2')
  // Only the innermost screen has the query in its key, so the parent at index 0 stays.
  expect(stays()?.[0]).toBe(before?.[0])
  expect(stays()?.[1]).not.toBe(before?.[1])

  await router.push('/search?q=1')
  const search = stays()
  await router.push('/search?q=2')
  expect(stays()).toEqual(search)
})

it('stays where it is when something needed fails', async () => {
  await router.push('/search')
  // The rejection comes out of `enter` before the navigation is confirmed, which leaves the
  // current route in place.
  await expect(router.push('/failing')).rejects.toThrow('no')
  expect(router.currentRoute.value.path).toBe('/search')
})
