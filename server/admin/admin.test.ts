/*
 * Drives the administrators' routes over HTTP against the test server and looks at the answers,
 * the stored data and the log. The tests share one database and build on its sample users: grace
 * is an administrator, hugo a super administrator. Changes stay in place for later tests, so the
 * order matters: a filter finds kim before a file deletes that account, and hugo's rank is
 * restored before other tests rely on it.
 */
import { expect, test } from 'vitest'
import { resources } from '../../src/services/resources/index.ts'
import type { Action } from '../../src/services/resources/resource.ts'
import { db } from '../db.ts'
import { readTable } from '../files/readTable.ts'
import { createOrg } from '../organizations/organizations.ts'
import { Level } from '../rights.ts'
import { openSession, sessionCookie } from '../sessions.ts'
import { as, url } from '../testServer.ts'
import { findLogin } from '../user/users.ts'

interface Page {
  results: { id: number; username: string; name: string; role: string; is_disabled: boolean }[]
  total: number
}

const idOf = (login: string) => findLogin(login)!.id

/** As the browser itself asks: by its cookie. */
const browse = (login: string, path: string, init: RequestInit = {}) =>
  fetch(url + path, {
    ...init,
    redirect: 'manual',
    headers: { cookie: `${sessionCookie}=${openSession(findLogin(login)!)}` },
  })

/**
 * With a `FormData` body, `fetch` writes the multipart header and its boundary itself.
 */
function upload(path: string, name: string, content: string) {
  const body = new FormData()
  body.append('file', new Blob([content]), name)
  return browse('grace', `/api/1.0/admin/${path}`, { method: 'POST', body })
}

async function list(query: Record<string, string>, table = 'users') {
  const grace = await as('grace')
  return (await grace(`/admin/${table}?${String(new URLSearchParams(query))}`)).data as Page
}

test('nobody but an administrator is answered, whatever they own', async () => {
  const answers = new Set<string>()
  // Goes through the actions the client knows, so a new administrators' route is covered without a
  // new test.
  for (const { path, sentAs } of Object.values<Action>(resources.admin)) {
    // `PAGE` marks an address that the browser opens by itself, which arrives as a GET.
    for (const method of sentAs.map((name) => (name === 'PAGE' ? 'GET' : name))) {
      // Puts 1 for each parameter: `/admin/users/:user_id/logout` becomes `/admin/users/1/logout`.
      // The rank is asked before the user is looked up, so the id needn't fit.
      const address = `/api/1.0${path.replace(/:\w+/g, '1')}`
      const [owner, visitor] = [
        await browse('ada', address, { method }),
        await fetch(url + address, { method }),
      ]
      answers.add(`${owner.status} ${visitor.status}`)
    }
  }
  // A set keeps equal pairs once, so a single entry means that each address answered alike: 403
  // for the signed-in owner, 401 for the visitor.
  expect([...answers]).toEqual(['403 401'])

  // Asking for HTML, as for a page, leads to the login with the way back in `next`.
  const asPage = { redirect: 'manual', headers: { accept: 'text/html' } } as const
  const download = await fetch(`${url}/api/1.0/admin/users.xlsx`, asPage)
  expect(download.headers.get('location')).toBe('/login?next=%2Fapi%2F1.0%2Fadmin%2Fusers.xlsx')
})

test('only a super administrator acts as somebody else, and comes back as themselves', async () => {
  const asBen = `/admin/impersonate?user_id=${idOf('ben')}`
  expect((await browse('grace', asBen)).status).toBe(403)

  // Goes on with the cookie that the last answer set. What follows its first semicolon are
  // attributes, which a browser doesn't send back.
  const next = (last: Response, path: string) =>
    fetch(url + path, {
      redirect: 'manual',
      headers: { cookie: last.headers.get('set-cookie')!.split(';')[0] },
    })
  const ben = await browse('hugo', asBen)
  expect(await (await next(ben, '/api/1.0/config')).json()).toMatchObject({ impersonating_from: 'hugo' })
  // While acting as ben, hugo has ben's rights only.
  expect((await next(ben, '/api/1.0/admin/stats')).status).toBe(403)
  const back = await next(ben, '/admin/impersonate/cancel')
  expect(await (await next(back, '/api/1.0/me')).json()).toMatchObject({ username: 'hugo' })
  // Coming back ends the session as ben, so its old cookie no longer signs anybody in.
  expect((await next(ben, '/api/1.0/me')).status).toBe(401)

  // A session as somebody else also ends when the user behind it is signed out, and likewise when
  // that user loses the rank.
  const [signedOut, hugo] = [await browse('hugo', asBen), findLogin('hugo')!]
  await browse('hugo', `/api/1.0/admin/users/${hugo.id}/logout`, { method: 'POST' })
  expect((await next(signedOut, '/api/1.0/me')).status).toBe(401)
  const demoted = await browse('hugo', asBen)
  hugo.is_morvane_super_admin = false
  expect((await next(demoted, '/api/1.0/me')).status).toBe(401)
  // Later tests need hugo as a super administrator again.
  hugo.is_morvane_super_admin = true
})

test('every word of a filter must hold', async () => {
  // Filters run in lower case, quotes keep `harbour press` one word, and `constructor`, which
  // objects inherit, is no flag: it is looked for as text and found nowhere.
  const cases = {
    'ADA@example': ['ada'],
    '#2': ['ben'],
    'team="Harbour Press"': ['ada', 'chiara', 'elif_92', 'nora'],
    'team=acme +observer': ['kim'],
    '+admin !superadmin': ['grace'],
    'team=acme !approved': ['mo'],
    'workspace="Spring launch" farid': ['farid'],
    '+constructor': [],
  }
  for (const [filter, names] of Object.entries(cases)) {
    const { results } = await list({ filter })
    expect([filter, results.map(({ username }) => username)]).toEqual([filter, names])
  }
})

test('the export holds all pages of the listing, in its order', async () => {
  const query = { filter: '', sort_by: 'username', sort_asc: 'false' }
  // With 25 rows to a page, page 3 holds rows 50 to 74 counted from 0, the same slice as is cut
  // from the sheet below.
  const { results, total } = await list({ ...query, page: '3' })
  const file = await browse('grace', `/api/1.0/admin/users.xlsx?${String(new URLSearchParams(query))}`)
  // Leaves out the first line, which holds the names of the columns.
  const {
    rows: [, ...rows],
  } = readTable({ name: 'users.xlsx', data: Buffer.from(await file.arrayBuffer()) })
  expect(total).toBeGreaterThan(10_000)
  expect(rows).toHaveLength(total)
  expect(rows[0][1]).toMatch(/^zoe/)
  expect(rows.slice(50, 75).map(([id]) => Number(id))).toEqual(results.map(({ id }) => id))
})

test('a change of many users that is refused for one reaches none', async () => {
  const grace = await as('grace')
  // Ben comes first in each request. Grace may not disable their own account, demote a super admin
  // or make one, and deleting ada would leave a team without an owner.
  const refused = [
    ['PUT', 'grace', { is_disabled: true }],
    ['PUT', 'hugo', { role: 'observer' }],
    ['PUT', 'mo', { role: 'superadmin' }],
    ['DELETE', 'ada', {}],
  ] as const
  for (const [method, other, values] of refused) {
    const answer = await grace('/admin/users', {
      method,
      body: { ids: [idOf('ben'), idOf(other)], ...values },
    })
    expect(answer.status).toBe(400)
  }
  // Ben is user 2; had the changes been made one by one, this account would be disabled or an
  // observer by now.
  expect((await list({ filter: '#2' })).results).toMatchObject([{ role: 'user', is_disabled: false }])
})

test('who may not join teams is added to one by administrators alone', async () => {
  const [grace, nora] = [await as('grace'), await as('nora')]
  await grace(`/admin/users/${idOf('dieter')}`, { method: 'PUT', body: { can_join_organizations: false } })
  // Both send the same invitation. Nora belongs to the team but is no administrator, and asks
  // first, while dieter is still outside.
  const invitation = { method: 'POST', body: { email_or_usernames: ['dieter'] } }
  const invites = '/organizations/harbour-press/invites'
  expect([(await nora(invites, invitation)).status, (await grace(invites, invitation)).status]).toEqual([
    403, 200,
  ])
})

test('the owners of a team are not deleted together', async () => {
  const ids = [idOf('ben'), idOf('farid')]
  const { id: org_id } = createOrg(findLogin('ben')!, 'Duet')
  const member = { org_id, email: null, is_observer: false }
  // Ben owns the team as its maker, and farid now does too. Mo is a member without ownership, so
  // losing both owners would leave a team that nobody owns.
  db.orgMembers.insert({ ...member, user_id: idOf('farid'), permission: Level.owner })
  db.orgMembers.insert({ ...member, user_id: idOf('mo'), permission: Level.user })
  const grace = await as('grace')
  expect((await grace('/admin/users', { method: 'DELETE', body: { ids } })).status).toBe(400)
  // Either owner may go as long as the other stays.
  expect((await grace(`/admin/users/${ids[1]}`, { method: 'DELETE' })).status).toBe(200)
})

test('files create, change and delete users; a bad line is named in the log', async () => {
  const lines = 'Username;Email;Role\nsam;sam@example.org;observer\nbad;ada@example.com;\nmo;;admin'
  await upload('bulk/users/import', 'people.csv', lines)
  await upload('bulk/users/delete', 'gone.csv', 'email\nkim@example.com')
  expect(findLogin('sam')).toMatchObject({ is_observer: true })
  expect(findLogin('mo')).toMatchObject({ is_morvane_admin: true, email: 'mo@studio-lindqvist.example' })
  expect([findLogin('bad'), (await list({ filter: 'kim@' })).total]).toEqual([undefined, 0])
  expect(await (await browse('grace', '/api/1.0/admin/logs')).text()).toContain('Line 3 of a file of users')
})

test('a team comes back from its backup', async () => {
  expect((await upload('import-org-from-file', 'team.json', 'no backup')).status).toBe(400)
  const backup = { name: 'Lantern', members: ['ben', 'nobody'], workspaces: ['Plans'] }
  await upload('import-org-from-file', 'team.json', JSON.stringify(backup))
  const { results } = await list({ filter: 'lantern' }, 'organizations')
  // `nobody` is no user and is passed over; the two members are ben and grace, who imported the
  // team.
  expect(results).toMatchObject([{ nb_members: 2, nb_projects: 1 }])

  await (
    await as('grace')
  )('/admin/organizations', { method: 'DELETE', body: { ids: [results[0].id] } })
  // The workspaces of a team go with it.
  expect(db.projects.first(({ title }) => title === 'Plans')).toBeUndefined()
})
