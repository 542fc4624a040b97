import { expect, test } from 'vitest'
import { signIn } from '@/app/project/fixtures'
import { replaceService, services } from '@/app/registry'
import { as } from '../../../server/testServer'
import { peopleOf } from './members/peopleOf'
import { mayCreateProjects, mayCustomize, mayManage, mayManageTeam } from './orgRights'

const all = 'create createInTeam team manage customize'
const attempts = {
  create: [['POST', '/projects', { title: 'Kiln' }]],
  createInTeam: [['POST', '/projects', { title: 'Glaze', team_id: 1 }]],
  team: [['PUT', '/teams/design', { name: 'Form' }]],
  manage: [
    ['POST', '/invites', { email_or_usernames: 'new@example.com' }],
    ['POST', '/teams', { name: 'Sales' }],
  ],
  customize: [['PUT', '', { cover_color: '#000000' }]],
} as const

// Chiara administers the team Design, which Elif is not in. Grace administers the product and is no member.
test.each([
  ['elif_92', 0, false, ''],
  ['elif_92', 1, false, ''],
  ['elif_92', 2, false, 'create'],
  ['elif_92', 3, false, 'create createInTeam team manage'],
  ['elif_92', 4, false, all],
  ['elif_92', 4, true, ''],
  ['chiara', 1, false, 'createInTeam team'],
  ['chiara', 1, true, ''],
  ['grace', null, true, 'create createInTeam team'],
])(
  'the pages offer %s at level %s (locked: %s) what the server allows',
  async (name, perm, locked, offered) => {
    const { orgStore, teamStore } = services
    replaceService('currentUser', { is_morvane_admin: name === 'grace' })
    await signIn('grace')
    const acme = await orgStore.loader().loadBySlug('acme')
    const member = peopleOf(acme).find(({ user }) => user.username === name)
    const grace = await as('grace')
    if (member) await grace(`/organizations/acme/members/${member.id}`, { method: 'PUT', body: { perm } })
    await grace('/admin/organizations/acme', { method: 'PUT', body: { locked } })

    await signIn(name)
    const org = await orgStore.loader().loadBySlug('acme')
    const team = await teamStore.loader().get.load(org.id, 'design')
    const rights = {
      create: mayCreateProjects(org),
      createInTeam: mayCreateProjects(org, team),
      team: mayManageTeam(org, team),
      manage: mayManage(org),
      customize: mayCustomize(org),
    }
    expect(
      Object.entries(rights)
        .flatMap(([right, isOffered]) => (isOffered ? right : []))
        .join(' '),
    ).toBe(offered)

    const allowed = (name === 'grace' ? all : offered).split(' ')
    const call = await as(name)
    for (const [right, requests] of Object.entries(attempts)) {
      for (const [method, path, body] of requests) {
        const { status } = await call(`/organizations/acme${path}`, { method, body })
        expect(status, `${right}: ${method} ${path}`).toBe(allowed.includes(right) ? 200 : 403)
      }
    }
  },
)
