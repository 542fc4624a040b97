/*
 * Runs the invitation dialog's logic against the test server, without a component. The helper
 * `open` signs somebody in, loads an organisation and hands back the dialog with an `invite` that
 * can be awaited.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { signIn } from '@/app/project/fixtures'
import { replaceService, services } from '@/app/registry'
import { useInvitations } from './useInvitations'

const report = vi.fn()
beforeEach(() => {
  report.mockClear()
  services.tarselServiceFactory.registerGlobalErrorHandler(report)
  replaceService('currentUser', { is_morvane_admin: false })
})

async function open(user: string, slug: string) {
  await signIn(user)
  const org = await services.orgStore.loader().loadBySlug(slug)
  const dialog = useInvitations(org)
  // Turns the form's two callbacks into one promise: true after success, false after an error.
  const invite = (people: string) =>
    new Promise((ended) =>
      dialog.invite(people, '', { success: () => ended(true), error: () => ended(false) }),
    )
  return { org, dialog, invite, emails: () => dialog.invites.value.map(({ email }) => email) }
}

test('only those who are new are counted, and an invitation is listed once', async () => {
  const { org, dialog, invite, emails } = await open('ada', 'acme')
  // The dialog asks for the list when it is made and has no promise for it, so the test waits
  // until it is there.
  await expect.poll(emails).toEqual(['sofia.reyes@example.com'])
  await invite('ben, nora, sofia.reyes@example.com, new@example.com')
  expect(dialog.newMembers.value.map(({ user }) => user.username)).toEqual(['nora'])
  expect(emails()).toEqual(['sofia.reyes@example.com', 'new@example.com'])
  expect(org).toMatchObject({ nb_members: 11, nb_invites: 2 })

  await dialog.updateInvitePerm(dialog.invites.value[0], 2)
  expect(dialog.invites.value.map(({ permission }) => permission)).toEqual([2, 1])
})

test('the cap refuses too many, closes the form when reached, and opens it when an invitation is cancelled', async () => {
  const { org, dialog, invite } = await open('nora', 'harbour-press')
  // Six people reach the cap below and five do not, so it lies at six. Three more addresses would
  // exceed it, and one still fits.
  expect(await invite('a@example.com, b@example.com, c@example.com')).toBe(false)
  expect(report).toHaveBeenCalledOnce()
  expect(await invite('a@example.com, ben')).toBe(true)
  expect([dialog.nbUsers.value, dialog.maxUserReached.value]).toEqual([6, true])

  await dialog.removeInvite(dialog.invites.value[0])
  expect([dialog.nbUsers.value, dialog.maxUserReached.value, org.nb_invites]).toEqual([5, false, 0])
})
