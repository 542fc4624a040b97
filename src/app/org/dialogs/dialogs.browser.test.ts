/*
 * Drives the organisation and team dialogs in a real browser, with the server's side replaced by
 * prepared answers. The first test follows a new organisation from a refused name through the
 * invitations to its hub; the second has each change to a team refused and looks at what the form
 * does next. The router, the connectivity and the app context are replaced once for the whole
 * file, so the calls recorded by push have to be cleared after each test.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import '@/app/common'
import '@/app/main'
import '@/app/org'
import { replaceService, services } from '@/app/registry'
import '@/services'
import { ApiFailure, type OnFailure, type OnSuccess } from '@/services/apiTypes'
import { session } from '@/store'
import '@/styles/tokens.css'
import '@/styles/base.css'
import type { StoredTeam } from '../teamStore'
import { orgCreatorModal, teamSettingsModal } from './modals'

const push = vi.fn()
replaceService('router', { push, afterEach: () => () => {} })
replaceService('connectivity', { offline: false })
replaceService('appContext', { refresh: () => Promise.resolve() })
services.tarselServiceFactory.registerGlobalErrorHandler(services.swalService.makeAutoHttpErrorHandler([400]))

afterEach(async () => {
  // The second test leaves its dialog open. Ending the session is expected to remove it, and
  // waiting for that keeps it from being found by a later test.
  await session.end()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  vi.clearAllMocks()
})

const button = (name: string) => page.getByRole('button', { name, exact: true })

/** A request that gets these answers in turn. */
function answering(...answers: unknown[]) {
  function post(done: OnSuccess<unknown>, failed: OnFailure): void {
    // Each post uses up one answer. Once they have run out, the answer is undefined, and that
    // still counts as a success.
    const answer = answers.shift()
    if (answer instanceof ApiFailure) failed(answer)
    else done(answer, undefined as never)
  }
  return { prepare: vi.fn((_values: object) => ({ post })) }
}

test('an organisation is made at the second try, and only what was typed is invited', async () => {
  const taken = new ApiFailure(400, { error: 'Taken' })
  const invite = answering([])
  Object.assign(services.organizationsService, { create_org: answering(taken, { id: 7, slug: 'kiln' }) })
  Object.assign(services.org_membersService, { invite })
  const replaced = orgCreatorModal.open()
  // Opening again dismisses the first dialog, so the first promise resolves here while the second
  // lasts until the invitations are sent.
  const closed = orgCreatorModal.open()
  await replaced

  await expect.element(button('Create')).toBeDisabled()
  await page.getByLabelText('Name:').fill('Kiln')
  // Escape must leave the dialog standing, or there would be no form for Enter to submit. That
  // submission takes the first answer, the refusal.
  await userEvent.keyboard('{Escape}{Enter}')
  await expect.element(page.getByRole('alertdialog', { name: 'Taken' })).toBeVisible()
  await page.getByRole('alertdialog').getByRole('button').last().click()
  await button('Create').click()

  const inputs = page.getByPlaceholder('email or Morvane username')
  await expect.element(inputs.first()).toHaveFocus()
  await inputs.nth(0).fill('a@example.com')
  await inputs.nth(2).fill('ben')
  expect(inputs.elements()).toHaveLength(4)
  await button('Send invites').click()
  await closed
  expect(invite.prepare.mock.calls).toEqual([
    [{ org_id: 7, email_or_usernames: 'a@example.com, ben', message: null }],
  ])
  // The id 7 comes from the second answer to create_org, as does the slug in the route below.
  expect(services.currentUser.orgs).toContain(7)
  expect(push).toHaveBeenCalledWith({ name: 'org.hub', params: { slug: 'kiln' } })
})

test("a team's settings can be sent again after a refusal, and a refused access option goes back", async () => {
  const update = vi.fn((_team: unknown, _changes: object) => Promise.reject(new Error('No')))
  replaceService('teamActions', { update })
  const team = { id: 1, owner: { id: 7 }, name: 'Glaze', icon: 'truck', org_members_can_observe: true }
  replaceService('teamStore', { loader: () => ({ get: { load: () => Promise.resolve(team) } }) as never })
  // The promise can reject when the dialog goes without a deletion; unhandled, that would make the
  // test run fail.
  teamSettingsModal.open(team as StoredTeam).catch(() => {})

  await page.getByRole('textbox', { name: 'Name' }).fill('Glazes')
  await button('Save').click()
  // The button coming back is the proof that the refused change can be sent again.
  await expect.element(button('Save')).toBeEnabled()
  const mayAccess = page.getByRole('checkbox', { name: 'can access this team' })
  await mayAccess.click()
  // The team starts with the option on, so the click asks for false; after the refusal the box has
  // to be ticked again. The recorded calls below prove that the request was really made.
  await expect.element(mayAccess).toBeChecked()
  expect(update.mock.calls.map(([, changes]) => changes)).toEqual([
    { name: 'Glazes' },
    { org_members_can_observe: false },
  ])
})
