import { expect, test } from 'vitest'
import type { StoredOrg } from '@/app/org/orgStore'
import { signIn } from '@/app/project/fixtures'
import { replaceService, services, start } from '@/app/registry'
import { as } from '../../../server/testServer'
import '.'
import { mayAdminister, mayEditTypes } from './panelRights'
import withCards from './withCards'

const connectivity = { offline: false }
const currentUser = { is_morvane_admin: false }
replaceService('connectivity', connectivity)
replaceService('currentUser', currentUser)
start([withCards])

const forAll = 'roles templates models contexts integrations'
const attempts = {
  types: [
    ['POST', '/models', { name: 'Bug', org_id: 1 }],
    ['POST', '/group-types', { name: 'Year', org_id: 1 }],
    ['PUT', '/organizations/attributes', { attributes: [], org_id: 1 }],
  ],
  administer: [
    ['POST', '/roles', { name: 'Visitor', org_id: 1 }],
    ['POST', '/organizations/acme/integrations', { name: 'relay' }],
  ],
  pii: [['GET', '/organizations/acme/pii/data']],
  rename: [['PUT', '/organizations/acme', { name: 'Apex' }]],
  export: [['POST', '/organizations/acme/export', {}]],
  admin: [['PUT', '/admin/organizations/acme', { max_allowed_users: 50 }]],
} as const

const panelsOf = (org: StoredOrg) =>
  services.orgSettingsPanels
    .get()
    .filter(({ enabled }) => enabled?.(org))
    .map(({ name }) => name)

async function openAcme(user: string) {
  await signIn(user)
  currentUser.is_morvane_admin = user === 'grace'
  // The other test leaves the connection off, so it is restored before anything is loaded.
  connectivity.offline = false
  return services.orgStore.loader().loadBySlug('acme')
}

test.each([
  ['farid', 0, false, forAll, ''],
  ['chiara', 1, false, forAll, ''],
  ['ben', 2, false, forAll, 'types'],
  ['ben', 3, false, `${forAll} pii`, 'types administer pii'],
  ['ada', 4, false, `options ${forAll} pii`, 'types administer pii rename export'],
  ['ada', 4, true, `options ${forAll} pii`, 'pii export'],
  ['grace', null, true, `options ${forAll} pii admin`, 'types administer pii rename export admin'],
])(
  '%s at level %s (locked: %s) is offered what the server allows',
  async (user, level, locked, panels, may) => {
    const grace = await as('grace')
    const { members } = (await grace('/organizations/acme')).data as {
      members: { id: number; user?: { username: string } }[]
    }
    const member = members.find((one) => one.user?.username === user)
    // A user who is not among the members keeps no level to change, which is why a row may give
    // null.
    if (member)
      await grace(`/organizations/acme/members/${member.id}`, { method: 'PUT', body: { perm: level } })
    await grace('/admin/organizations/acme', { method: 'PUT', body: { locked } })

    // The level and the lock must be written before this load, because the rights are worked out
    // from the loaded record.
    const org = await openAcme(user)
    expect(panelsOf(org).join(' ')).toBe(panels)
    expect([mayEditTypes(org), mayAdminister(org)]).toEqual([
      may.includes('types'),
      may.includes('administer'),
    ])

    const call = await as(user)
    for (const [right, requests] of Object.entries(attempts)) {
      for (const [method, path, body] of requests) {
        const { status } = await call(path, { method, body })
        // Whole words are compared here, since 'administer' contains 'admin': with 'types
        // administer pii' a plain text search would wrongly expect the admin request to succeed.
        // For ada at level 4 with the lock on, 'pii export' means that those two requests answer
        // 200 and the other rights 403.
        expect(status, `${method} ${path}`).toBe(may.split(' ').includes(right) ? 200 : 403)
      }
    }
  },
)

test('without a connection only the panels that can do with stored records are listed', async () => {
  const org = await openAcme('grace')
  // The connection goes after the load but before the list is asked for, as the panels read the
  // flag when they are built.
  connectivity.offline = true
  expect(panelsOf(org)).toEqual(['templates', 'models', 'contexts', 'integrations'])
})
