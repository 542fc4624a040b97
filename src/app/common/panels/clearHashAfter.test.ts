/*
 * Checks which address is left once a dialog has ended, on a real router with its history in
 * memory. Each case ends the dialog in its own way.
 */
import { expect, test } from 'vitest'
import { createMemoryHistory, createRouter, type Router } from 'vue-router'
import { Deferred } from '@/app/common/deferred'
import { replaceService } from '@/app/registry'
import { clearHashAfter } from './clearHashAfter'

const component = { render: () => null }

test.each<[what: string, end: (router: Router) => boolean | void, address: string]>([
  ['is cleared', () => {}, '/here?view=1'],
  ['stays with a dialog that leads elsewhere', () => true, '/here?view=1#settings'],
  ['keeps nobody who is on the way elsewhere', (router) => void router.push('/there'), '/there'],
])('the hash that opened a dialog %s', async (_what, end, address) => {
  // Holds the page of /there back, so that the push is still under way when the hash is looked at.
  // Replacing the address then would cancel that push.
  const page = new Deferred()
  const routes = [
    { path: '/here', component },
    { path: '/there', component: () => page.promise.then(() => component) },
  ]
  const router = createRouter({ history: createMemoryHistory(), routes })
  replaceService('router', router)
  await router.push('/here?view=1#settings')

  await clearHashAfter(
    Promise.resolve().then(() => end(router)),
    '#settings',
  )
  page.settle()
  await expect.poll(() => router.currentRoute.value.fullPath).toBe(address)
})
