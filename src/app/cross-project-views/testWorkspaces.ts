/*
 * Starts the app's services for tests with a user of its own and fills the stores of organisations
 * and workspaces. The imports without names run for their effects; `workspaces` then holds the
 * stored records under short names.
 */
import attributes from '@/app/attributes'
import '@/app/card'
import '@/app/card-groups'
import '@/app/card-models'
import { makeProject } from '@/app/card/store/fixtures'
import '@/app/common'
import '@/app/org'
import '@/app/project'
import { replaceService, services, start } from '@/app/registry'
import '@/services'
import type { Project } from '@/services/records'
import '.'
import './withCards'

// This id decides what a `user` scope gives: `['user', 1]` spans the workspaces on offer,
// `['user', 2]` none.
replaceService('currentUser', { id: 1, username: 'ada' })
start([attributes])

const acme = { id: 5, type: 'org', name: 'Acme' } as const
const quoted = { id: 3, type: 'org', name: 'The "Press"' } as const
// `byOrigin` finds an organisation by a workspace's `dashboard_group`, so its id has to be in this
// store.
services.orgStore.upsertMany([acme, quoted].map((org) => ({ ...org, permission: 1 })))

/**
 * Given fields win over the defaults, as `is_archived` does for `past`.
 */
const workspace = (id: number, title: string, fields: Partial<Project>) =>
  services.projectStore.upsert(makeProject(id, { title, team: null, is_archived: false, ...fields }))

/** Ada's lists: two workspaces in each of two organisations and an archived one, her own, and two of other people's. */
export const workspaces = {
  launch: workspace(1, 'Launch', {
    owner: acme,
    dashboard_group: 5,
    team: { id: 8, name: 'Design', slug: 'design' },
  }),
  desk: workspace(2, 'Desk (old)', { owner: acme, dashboard_group: 5 }),
  past: workspace(8, 'Past', { owner: acme, dashboard_group: 5, is_archived: true }),
  news: workspace(3, 'News" or true', { owner: quoted, dashboard_group: 3 }),
  books: workspace(4, 'Books', { owner: quoted, dashboard_group: 3 }),
  notes: workspace(5, 'Notes', { owner: { id: 1, type: 'user', name: 'ada' }, dashboard_group: 'user' }),
  band: workspace(6, 'Band', { owner: { id: 2, type: 'user', name: 'ben' }, dashboard_group: 'shared' }),
  guest: workspace(7, 'Guest', { owner: { id: 9, type: 'org', name: 'Others' }, dashboard_group: 'shared' }),
}
