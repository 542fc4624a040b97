/*
 * Holds the rights that the pages offer against what the test server really allows. The first
 * table sets somebody's level and the lock, compares the offered rights with the expected words,
 * then tries matching requests. The second table does the same for finding and joining teams.
 */
import { expect, test } from 'vitest'
import { signIn } from '@/app/project/fixtures'
import { replaceService, services } from '@/app/registry'
import { as } from '../../../server/testServer'
import { peopleOf } from './members/peopleOf'
import { mayCreateProjects, mayCustomize, mayJoinTeam, mayManage, mayManageTeam } from './orgRights'

/**
 * The rights as words, in the order in which the test joins them.
 */
const all = 'create createInTeam team manage customize'
/**
 * Requests that need the right under whose name they stand. Their paths continue that of the
 * organisation Acme.
 */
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
    // Set before the organisation is loaded, because the store derives the flags and the lock from
    // it when it formats the record.
    replaceService('currentUser', { is_morvane_admin: name === 'grace' })
    // Grace prepares the case, as she may set levels and locks. The person in question signs in
    // afterwards and so loads the organisation with the new values.
    await signIn('grace')
    const acme = await orgStore.loader().loadBySlug('acme')
    // Finds nobody for Grace herself, so no level is set; her row has null for it.
    const member = peopleOf(acme).find(({ user }) => user.username === name)
    const grace = await as('grace')
    if (member) await grace(`/organizations/acme/members/${member.id}`, { method: 'PUT', body: { perm } })
    await grace('/admin/organizations/acme', { method: 'PUT', body: { locked } })

    await signIn(name)
    const org = await orgStore.loader().loadBySlug('acme')
    const teams = await teamStore.loader().loadAll(org)
    const team = teams.find(({ slug }) => slug === 'design')
    // The order of the keys matters, since the offered ones are joined and compared as one string.
    // A team that was not found offers nothing.
    const rights = {
      create: mayCreateProjects(org),
      createInTeam: team && mayCreateProjects(org, team),
      team: team && mayManageTeam(org, team),
      manage: mayManage(org),
      customize: mayCustomize(org),
    }
    expect(
      Object.entries(rights)
        .flatMap(([right, isOffered]) => (isOffered ? right : []))
        .join(' '),
    ).toBe(offered)

    // Grace is the one case where the server allows more than the pages offer: managing and
    // customizing go by the flags of a member, which she is not.
    const allowed = (name === 'grace' ? all : offered).split(' ')
    const call = await as(name)
    for (const [right, requests] of Object.entries(attempts)) {
      for (const [method, path, body] of requests) {
        const { status } = await call(`/organizations/acme${path}`, { method, body })
        // A refusal has to be a 403; another failure, such as a 404, does not pass.
        expect(status, `${right}: ${method} ${path}`).toBe(allowed.includes(right) ? 200 : 403)
      }
    }
  },
)

// Design is open and can be joined. Logistics is closed, whatever it says about joining.
test.each([
  ['farid', '', false],
  ['elif_92', 'design', true],
  ['dieter', 'design logistics', true],
  ['grace', 'design logistics', false],
])('%s finds the teams "%s"', async (name, found, mayJoin) => {
  // Switches on joining for the closed team too, so that the flag alone cannot explain who gets
  // in.
  const ada = await as('ada')
  await ada('/organizations/acme/teams/logistics', {
    method: 'PUT',
    body: { org_members_can_autojoin: true },
  })
  replaceService('currentUser', { is_morvane_admin: name === 'grace' })
  await signIn(name)
  const org = await services.orgStore.loader().loadBySlug('acme')
  const teams = await services.teamStore.loader().loadAll(org)
  expect(teams.map(({ slug }) => slug).join(' ')).toBe(found)
  // Asks whether at least one of the teams found can be joined.
  expect(teams.some((team) => mayJoinTeam(org, team))).toBe(mayJoin)

  const call = await as(name)
  for (const slug of ['design', 'logistics']) {
    const { status } = await call(`/organizations/acme/teams/${slug}/members`, { method: 'POST', body: {} })
    // Dieter gets into both teams and Elif only into design. Grace finds both but is no member of
    // the organisation, so she gets into neither.
    expect(status === 200, slug).toBe(mayJoin && found.includes(slug))
  }
})
