/*
 * Checks `loadForUser` against a test server with the stores really filled. One test prepares
 * stale state by hand (a workspace wrongly listed as shared, an organisation the answer lacks) and
 * expects the load to correct it. The other makes the server refuse one pinned workspace and looks
 * at what becomes of the pin.
 */
import { beforeEach, expect, it } from 'vitest'
import { services } from '@/app/registry'
import { as, post } from '../../../server/testServer'
import { signIn } from './fixtures'

const { cardStore, orgStore, projectStore, projectStoreLoader } = services

beforeEach(() => signIn('ada'))

it('lists the workspaces of the user afresh, with the pins and their workspaces', async () => {
  const { project: band, board: pinned } = await projectStoreLoader.loadBoard('band-rehearsals')
  await (
    await as('ada')
  )(`/cards/${pinned.id}/pin`, { method: 'POST' })
  const { project: foreign } = await projectStoreLoader.loadBoard('open-roadmap')
  projectStore.update(foreign, { dashboard_group: 'shared' })
  orgStore.insert({ id: 99, name: 'Left' })

  const lists = await projectStoreLoader.loadForUser(null)
  expect(lists).toMatchObject({ hasProjects: true, hasUserProjects: true })
  const [[acme, projects, teams]] = lists.organizations
  expect([acme.name, teams.count()]).toEqual(['Acme', 2])
  expect(projects.query({ slug: 'spring-launch' }).length).toBe(1)
  // `foreign` is null only for a moment: `loadForUser` starts `confirm` without waiting, and that
  // sets undefined once the workspace has loaded. No await may come between the load and this
  // line.
  expect([band, foreign].map(({ dashboard_group }) => dashboard_group)).toEqual(['shared', null])
  expect(projectStore.scopedForUser().exists(foreign.id)).toBe(false)
  expect(cardStore.query({ is_pinned: true }).pluck('id')).toContain(pinned.id)
  expect(orgStore.exists(99)).toBe(false)
})

it.each([
  { status: 403, isKept: false },
  { status: 429, isKept: true },
])('keeps a pin unless its workspace is closed to the user: %o', async ({ status, isKept }) => {
  const roadmap = await (await as('nora'))('/projects/open-roadmap')
  const { id, top_level_card_id } = roadmap.data as { id: number; top_level_card_id: number }
  await (
    await as('ada')
  )(`/cards/${top_level_card_id}/pin`, { method: 'POST' })
  await post('/test/rules', { path: `/projects/${id}`, status })
  await projectStoreLoader.loadForUser(null)
  // 403 counts as closed, so `storePins` filters the pin out; 429 does not.
  expect(cardStore.exists(top_level_card_id)).toBe(isKept)
  expect(projectStore.exists(id)).toBe(false)
})
