/*
 * Exercises accounts over HTTP: signing up, invitations, changes to the profile, two factors and
 * leaving. Sign-up and login are posted as forms through submit, while the rest goes through as,
 * which sends JSON with a bearer token. Importing testServer starts the server and resets its data
 * after each test, so several tests can sign up the same sam, and a changed configuration does not
 * reach the next one.
 */
import { expect, test } from 'vitest'
import { samplePassword } from '../sample/people.ts'
import { as, post, url } from '../testServer.ts'
import { codeAt } from './twoFactor.ts'

/**
 * With redirect set to manual the 302 itself can be checked; fetch would otherwise follow it and
 * report the status of the page behind it.
 */
const submit = (path: string, fields: Record<string, string>) =>
  fetch(url + path, { method: 'POST', body: new URLSearchParams(fields), redirect: 'manual' })
const sam = { username: 'sam', email: 'sam@example.org', password: 'long enough' }

test.each([
  [{ username: 'ADA' }, 'Somebody has this username already'],
  [{ email: 'nowhere' }, 'This is no e-mail address'],
  [{ password: 'short' }, 'A password has six characters or more'],
])('signing up with %o shows the form again, without the password', async (fault, problem) => {
  // A row replaces one field of a valid sign-up, so there is a single reason for the refusal. ADA
  // also shows that a name in capitals counts as taken.
  const typed = { ...sam, ...fault }
  const page = await (await submit('/signup', typed)).text()
  expect(page).toContain(problem)
  expect(page).toContain(`value="${typed.email}"`)
  expect(page).not.toContain(typed.password)
})

test.each([
  ['hiring', ['Hiring']],
  ['weekly-review', []],
])('signing up from "%s" copies it only if it is published', async (slug, titles) => {
  // Sign-up takes the number of the project, not its slug, so hugo looks it up first.
  const { id } = (await (await as('hugo'))(`/projects/${slug}`)).data as { id: number }
  await submit(`/signup?create_project_from=${id}`, sam)
  const projects = (await (await as('sam'))('/projects')).data as { title: string }[]
  // An unpublished project does not make the sign-up fail: sam exists afterwards, with an empty
  // list.
  expect(projects.map(({ title }) => title)).toEqual(titles)
})

test('who signs up with an invited address finds what they were invited to', async () => {
  const ada = await as('ada')
  const places = ['/organizations/acme', '/projects/notebook']
  // The invitation goes out in capitals and sam signs up in small letters, so this passes only
  // while addresses are compared without regard to case.
  for (const place of places)
    await ada(`${place}/invites`, { method: 'POST', body: { email_or_usernames: sam.email.toUpperCase() } })
  await submit('/signup', sam)
  const ask = await as('sam')
  expect((await ask('/me')).data).toMatchObject({ was_invited: true })
  for (const place of places) expect((await ask(place)).status).toBe(200)
})

// In the row that answers 200, jonas sends the username he already has: a read-only name is
// refused when it changes, not when it is sent, and the locale beside it may still change.
test.each([
  ['POST /password', { old_password: 'guessed', password: 'long enough' }, {}, 403],
  ['POST /password', { old_password: samplePassword, password: 'short' }, {}, 400],
  [
    'POST /password',
    { old_password: samplePassword, password: 'long enough' },
    { user_can_reset_password: false },
    403,
  ],
  ['POST /me', { email: 'ADA@example.com' }, {}, 400],
  ['POST /me', { username: 'two words' }, {}, 400],
  ['POST /me', { username: 'other' }, { readonly_username: true }, 403],
  ['POST /me', { email: 'other@example.com' }, { readonly_email: true }, 403],
  ['POST /me', { username: 'jonas', locale: 'fr' }, { readonly_username: true }, 200],
  ['POST /2fa', { code: null }, { enable_2fa: false }, 403],
  ['POST /api-keys', {}, { disable_user_api_keys: true }, 403],
  ['DELETE /me', { password: 'guessed' }, {}, 403],
  ['DELETE /me', { password: samplePassword }, { user_can_delete_account: false }, 403],
])('%s with %j under %j answers %i', async (action, body, config, status) => {
  const [method, path] = action.split(' ')
  // The configuration is set before the call, because the routes read it at each request.
  await post('/test/config', config)
  expect((await (await as('jonas'))(path, { method, body })).status).toBe(status)
})

test('codes are those of RFC 6238', () => {
  // The second argument counts steps of 30 seconds, not seconds: 37037036 steps are 1111111080
  // seconds.
  expect(codeAt('GEZDGNBVGY3TQOJQGEZDGNBVGY3TQOJQ', 37037036)).toBe('081804')
})

test('with two factors, signing in takes a code, or once the recovery password', async () => {
  const ada = await as('ada')
  // One route does both steps: null asks for a new secret, and a code made from that secret
  // confirms it.
  const enable = async (code: string | null) =>
    (await ada('/2fa', { method: 'POST', body: { code } })).data as Record<string, string>
  const secret = new URL((await enable(null)).otpauth_url).searchParams.get('secret')!
  const code = codeAt(secret, Math.floor(Date.now() / 30_000))
  // Step 1 lies in the first minute of 1970, so its code is well formed but long out of date.
  const staleCode = codeAt(secret, 1)
  // The refusal leaves the drafted secret in place, which is why the right code can still confirm
  // it on the next line.
  expect(await enable(staleCode)).toEqual({ error: 'This code is not right' })
  const { recovery_code } = await enable(code)

  const statuses = []
  // The order matters: the recovery password comes twice at the end, to show that its first use
  // spends it.
  for (const typed of ['', staleCode, code, recovery_code, recovery_code]) {
    statuses.push((await submit('/login', { login: 'ada', password: samplePassword, code: typed })).status)
  }
  expect(statuses).toEqual([401, 401, 302, 302, 401])
})

test('the only owner of a team can leave only when nobody else is in it', async () => {
  const leave = { method: 'DELETE', body: { password: samplePassword } }
  expect((await (await as('ada'))('/me', leave)).status).toBe(403)

  const jonas = await as('jonas')
  // Jonas is the only member of the new team, so nobody is left without an owner and the team goes
  // with him.
  await jonas('/organizations', { method: 'POST', body: { name: 'Alone' } })
  expect((await jonas('/me', leave)).status).toBe(200)
  expect((await (await as('hugo'))('/organizations/alone')).status).toBe(404)
})
