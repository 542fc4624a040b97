/*
 * Runs the logic of the sign-on panel against a test server, with connectivity, user and popup
 * replaced. `open` stores a metadata set-up, applies a test's own preparations, signs in and
 * creates the panel. The tests then change its form, save, and compare it with what `stored` reads
 * from the server separately. The flags and mocks are shared, and are put back after each test.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { appEvents } from '@/app/common/appEvents'
import '@/app/org-settings'
import type { StoredOrg } from '@/app/org/orgStore'
import { signIn } from '@/app/project/fixtures'
import { replaceService, services, start } from '@/app/registry'
import { as, post } from '../../../server/testServer'
import sso from '.'
import { useSso } from './useSso'

const connectivity = { offline: false }
const currentUser = { is_morvane_admin: false }
const openPopup = vi.fn<(url: string) => Promise<unknown>>()
const report = vi.fn()
replaceService('connectivity', connectivity)
replaceService('currentUser', currentUser)
replaceService('browserPopup', { open: openPopup })
services.tarselServiceFactory.registerGlobalErrorHandler(report)
start([sso])
afterEach(() => {
  vi.resetAllMocks()
  connectivity.offline = currentUser.is_morvane_admin = false
})

const path = '/organizations/1/sso'
const byMetadata = { provider: 'saml', idp_metadata_url: 'https://idp.example.com/metadata' }
const details = { entity_id: 'acme', login_url: 'https://idp.example.com/login', x509_cert: 'MIIC' }
const stored = async () => (await (await as('ada'))(path)).data
const refuse = (method: string) => post('/test/rules', { path: '/sso', method, times: 1, status: 403 })

async function open(before?: () => Promise<unknown>) {
  const ada = await as('ada')
  await ada(path, { method: 'POST', body: byMetadata })
  // Comes after the POST, which would otherwise use up one of the refusals that a test sets for
  // this path.
  await before?.()
  await signIn('ada')
  // `useSso` registers a clean-up with the current scope, so it needs one even without a
  // component.
  return effectScope().run(() => useSso(1))!
}

async function openLoaded(before?: () => Promise<unknown>) {
  const panel = await open(before)
  await expect.poll(() => panel.settings.value && panel.providers.value.length).toBeTruthy()
  return panel
}

async function save(panel: ReturnType<typeof useSso>, ends = 'saved') {
  panel.save()
  expect(panel.saving.state).toBe('updating')
  await expect.poll(() => panel.saving.state).toBe(ends)
}

// Grace has no level in the organisation and gets in through the flag on the user. Offline, the
// panel is withheld although ada's level suffices, so the server's answer is not compared there.
test.each([
  ['ben', 2, false, false],
  ['ada', 4, false, true],
  ['grace', null, false, true],
  ['ada', 4, true, false],
])('%s at level %s (offline: %s) is offered the panel: %s', async (user, permission, offline, isOffered) => {
  connectivity.offline = offline
  currentUser.is_morvane_admin = user === 'grace'
  const panel = services.orgSettingsPanels.get().find(({ name }) => name === 'sso')!
  expect(panel.enabled!({ permission } as StoredOrg)).toBe(isOffered)
  if (!offline) expect((await (await as(user))(path)).status).toBe(isOffered ? 200 : 403)
})

test('nothing is saved before the settings have been read, or when that failed', async () => {
  // Two refusals, one for each of the first reads: settings and providers. Both are spent by the
  // time the failed ones load again.
  const panel = await open(() => post('/test/rules', { path: '/sso', times: 2, status: 403 }))
  panel.save()
  await expect.poll(() => panel.failures.value).toHaveLength(2)
  panel.save()
  expect([panel.saving.state, panel.isBlocked.value]).toEqual(['init', true])

  await Promise.all(panel.failures.value.map((failed) => failed.load()))
  expect(panel.form).toMatchObject({ choice: 'metadata', idp_metadata_url: byMetadata.idp_metadata_url })
  expect(panel.canSave.value).toBe(true)
})

test('each choice is stored, and a failed save keeps both the form and what was stored', async () => {
  const panel = await openLoaded()
  // Without a scheme the login address is no URL, so `samlValues` yields nothing and saving is
  // off.
  Object.assign(panel.form, { ...details, choice: 'details', login_url: 'idp.example.com' })
  expect(panel.canSave.value).toBe(false)
  Object.assign(panel.form, details)

  await refuse('POST')
  await save(panel, 'init')
  expect(report).toHaveBeenCalledOnce()
  expect(await stored()).toMatchObject({ idp_metadata_url: byMetadata.idp_metadata_url })

  // Nothing has touched the form since the refusal, so this save also proves that its values were
  // kept.
  await save(panel)
  expect(await stored()).toMatchObject({ ...details, idp_metadata_url: null })
  expect(panel.form).toMatchObject({ ...details, choice: 'details' })

  panel.form.choice = 'provider:google'
  await save(panel)
  expect(await stored()).toMatchObject({ provider: { name: 'google' }, x509_cert: null })

  panel.form.choice = 'off'
  await save(panel)
  // The answer for google changed the choice alone and left 'acme' in the form; the one without a
  // provider clears the SAML fields too.
  expect([panel.settings.value!.provider, panel.form.entity_id]).toEqual([null, ''])
})

test('a provider with a set-up is saved in its window, and one that is no longer offered not at all', async () => {
  const panel = await openLoaded()
  expect(panel.providers.value.map(({ name }) => name)).toEqual(['google', 'directory'])
  panel.form.choice = 'provider:gone'
  expect(panel.canSave.value).toBe(false)

  panel.form.choice = 'provider:directory'
  // A promise that never settles acts as a window closed by hand: no save starts, and the panel is
  // free for another try.
  openPopup.mockReturnValueOnce(new Promise(() => {}))
  panel.save()
  expect(panel.canSave.value).toBe(true)

  const { token } = (await (await post('/test/token', { user: 'ada' })).json()) as { token: string }
  // Fetching the address does the window's part; the panel then reads the settings again and finds
  // the directory.
  openPopup.mockImplementation((url) => fetch(url, { headers: { Authorization: `Bearer ${token}` } }))
  panel.save()
  await expect.poll(() => panel.settings.value!.provider).toEqual({ name: 'directory' })
})

test('joining by domain is saved at once, keeps the sign-on, and goes back when it is refused', async () => {
  const panel = await openLoaded(() => post('/test/user', { user: 'ada', email_validated: false }))
  async function join(isOn: boolean) {
    panel.joinByDomain(isOn)
    // The mark changes at once, before the server has answered, so its value counts only after the
    // save has ended.
    await expect.poll(() => panel.isBlocked.value).toBe(false)
    return panel.joinsByDomain.value
  }
  expect(await join(true)).toBe(false)

  await post('/test/user', { user: 'ada', email_validated: true })
  appEvents.emit('userEmailValidated')
  expect(panel.settings.value!.domain_ownership_validated).toBe(true)
  expect(await join(true)).toBe(true)
  expect(await stored()).toMatchObject({ auto_join_from_domain: 'example.com', provider: { name: 'saml' } })
  expect(await join(false)).toBe(false)
})
