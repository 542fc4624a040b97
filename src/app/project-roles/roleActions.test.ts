/*
 * Takes roles through creation, copying, resetting and deletion with a test client, then looks at
 * what the role store and the alerts hold. The steps share one role and build on each other, so
 * their order matters.
 */
import { expect, it, vi } from 'vitest'
import { openClient } from '@/app/card/cardActions/testClient'

it('writes roles, and keeps those that the server will not delete', async () => {
  const { services, project, alerts } = await openClient('ada', 'spring-launch')
  await import('./withCards')
  const { roleActions, roleStore } = services
  const roles = await roleStore.loader().loadAllForOrgOrUser(project.owner)

  const role = await roleActions.createInOrg({ name: 'Visitor' }, project.owner)
  await roleActions.addPermission(role, { objectType: 'card', actions: ['EDIT'], project })
  const copy = await roleActions.duplicate(role)
  await roleActions.resetRoleForProject(role, project)
  // The copy was made before the reset, so it keeps the one EDIT record that the reset takes from
  // the role.
  expect([role, copy].map(({ permissions }) => permissions.length)).toEqual([0, 1])
  expect(roleStore.scopedByOrg(project.owner).count()).toBe(roles.length + 2)
  expect(roleStore.scopedByOrgForGuest(project.owner, { is_public: false }).exists(role.id)).toBe(false)

  const used = roles.find(({ name }) => name.startsWith('Careful'))!
  const builtin = roles.find(({ is_builtin }) => is_builtin)!
  await Promise.allSettled([copy, used, builtin].map((one) => roleActions.delete(one)))
  expect([copy, used, builtin].map(({ id }) => roleStore.exists(id))).toEqual([false, true, true])
  // The message for status 412 is shown by a 500 ms timer, so the alerts have to be waited for.
  await vi.waitFor(() => expect(alerts).toHaveLength(2))
  expect(alerts).toContain('This role is being used. You cannot delete it.')
})
