/*
 * Exercises the running test server from outside, through HTTP requests and socket connections,
 * much as a client would. The tests sign in as people from the sample data and rely on its slugs,
 * roles and card counts. Plain fetch or node's request is used where headers, redirects or status
 * codes matter; otherwise the helpers of testServer.ts do the calling. Some tests steer the server
 * through its "/test/" routes to force failures, delays or events.
 */
import { request } from 'node:http'
import { expect, test } from 'vitest'
import { storeFile } from './files/files.ts'
import { missingRoutes } from './routes.ts'
import { as, connect, join, post, url } from './testServer.ts'

/**
 * Redirects are not followed, because the tests read the Location and Set-Cookie headers of the
 * redirect itself.
 */
const signIn = (next: string, flow = '') =>
  fetch(`${url}/login?${new URLSearchParams({ next, flow }).toString()}`, {
    method: 'POST',
    body: new URLSearchParams({ login: 'ada@example.com', password: 'morvane' }),
    redirect: 'manual',
  })

test('answers every route that the client uses', () => expect(missingRoutes()).toEqual([]))

test.each(['report', 'global-report', 'logs', 'forms'])('has the video of an empty "%s"', async (name) => {
  for (const format of ['mp4', 'webm']) {
    const video = await (await fetch(`${url}/static/tour/placeholder-${name}.${format}`)).blob()
    // The type of a blob comes from the Content-Type header, so this checks what the server
    // declares.
    expect(video.type).toBe(`video/${format}`)
  }
})

test('signs in with a token for the phone, and with a cookie for browsers', async () => {
  const phone = await signIn(`${url}/static/popup-callback.html`, 'web_access_token')
  // The token travels in the fragment, so splitting there gives the page's address and the bare
  // token.
  const [page, token] = phone.headers.get('location')!.split('#access_token=')
  expect(page).toBe(`${url}/static/popup-callback.html`)
  const me = await fetch(`${url}/api/1.0/me`, { headers: { Authorization: `Bearer ${token}` } })
  expect(await me.json()).toMatchObject({ username: 'ada' })

  const browser = await signIn(`${url}/#/dashboard`)
  expect(browser.headers.get('location')).toBe(`${url}/#/dashboard`)
  // Only name=value goes back in a Cookie header; attributes such as the path follow the first
  // semicolon.
  const cookie = browser.headers.get('set-cookie')!.split(';')[0]
  expect((await fetch(`${url}/api/1.0/me`, { headers: { cookie } })).status).toBe(200)
  await fetch(`${url}/logout`, { headers: { cookie }, redirect: 'manual' })
  // The old cookie is sent once more on purpose: logging out has to end the session on the server,
  // not just clear the browser's cookie.
  expect((await fetch(`${url}/api/1.0/me`, { headers: { cookie } })).status).toBe(401)
})

test('hands tokens to addresses on this machine only', async () => {
  const { headers } = await signIn('https://elsewhere.example/', 'web_access_token')
  expect(headers.get('location')).not.toContain('elsewhere')
})

test('runs no script of an uploaded page, however its address is written', async () => {
  const data = Buffer.from('<script>fetch("/api/1.0/me")</script>')
  const file = storeFile({ name: 'x.html', mimetype: 'text/html', data }, null)
  // %66 is an encoded "f", so both addresses lead to the same file. A check on the undecoded path
  // would miss the second.
  for (const path of [file.url, file.url.replace('/files/', '/%66iles/')]) {
    const { status, headers } = await fetch(new URL(path, url))
    // The page is still delivered with 200; the header only keeps its scripts from running.
    expect([status, headers.get('Content-Security-Policy')]).toEqual([200, "script-src 'none'"])
  }
})

/** `fetch` would not send these headers. */
const statusOf = (path: string, headers: Record<string, string>) =>
  new Promise((resolve, reject) => {
    // Each request gets a connection of its own. resume() discards the body, which would otherwise
    // stay unread and hold the connection.
    request(url + path, { headers, agent: false }, (response) => resolve(response.resume().statusCode))
      .on('upgrade', ({ statusCode }, socket) => {
        // Node reports a 101 through 'upgrade' and not as a response, and hands over the open
        // socket, which has to be closed here.
        socket.destroy()
        resolve(statusCode)
      })
      .on('error', reject)
      .end()
  })

/**
 * What a WebSocket handshake needs; the key must be 16 bytes in base64.
 */
const upgrade = {
  Connection: 'Upgrade',
  Upgrade: 'websocket',
  'Sec-WebSocket-Version': '13',
  'Sec-WebSocket-Key': Buffer.alloc(16).toString('base64'),
}

// The last value is the status for a welcome caller: 101 where the connection switches to a
// WebSocket, 200 elsewhere.
test.each([
  ['/api/1.0/config', {}, 200],
  ['/login', {}, 200],
  ['/socket.io/?EIO=4&transport=polling', {}, 200],
  ['/socket.io/?EIO=4&transport=websocket', upgrade, 101],
])('%s answers pages on this machine only', async (path, headers, welcome) => {
  const from = (more: Record<string, string>) => statusOf(path, { ...headers, ...more })
  expect(await from({ Origin: 'capacitor://localhost' })).toBe(welcome)
  // Begins with "localhost" but is another host, so comparing only the start of the name would let
  // it in.
  expect(await from({ Origin: 'https://localhost.elsewhere.example' })).toBe(403)
  // Browsers send the text "null" for pages without an origin of their own, such as sandboxed
  // frames.
  expect(await from({ Origin: 'null' })).toBe(403)
  // No Origin here: the Host alone must lead to a refusal, as when a foreign name resolves to this
  // machine.
  expect(await from({ Host: 'elsewhere.example' })).toBe(403)
})

test('is no kinder than a real server: no long addresses, no authors of cards', async () => {
  const ada = await as('ada')
  // The repeated ids alone make 8400 characters, enough for 414, "URI Too Long".
  expect((await ada(`/projects/1/cards?card_ids=[${'1,'.repeat(4200)}1]`)).status).toBe(414)
  const { data } = await ada('/projects/1/cards/1')
  expect(data).toHaveProperty('ref', 1)
  expect(data).not.toHaveProperty('created_by')
})

test('refuses who has no right, with a text', async () => {
  const [ada, kim, jonas] = [await as('ada'), await as('kim'), await as('jonas')]
  const change = { method: 'PUT', body: { color: '#112233' } }
  expect((await kim('/projects/spring-launch/board')).status).toBe(200)
  expect(await kim('/projects/spring-launch', change)).toMatchObject({
    status: 403,
    data: { error: 'You are not allowed to do this' },
  })
  expect((await jonas('/projects/spring-launch/board')).status).toBe(403)
  // The very same change succeeds for ada, so kim's 403 came from her role and not from the
  // request.
  expect(await ada('/projects/spring-launch', change)).toMatchObject({
    status: 200,
    data: { color: '#112233' },
  })
})

test('names the next page until the last one', async () => {
  const ada = await as('ada')
  const seen = new Set<number>()
  let pages = 0
  // Follows the header from page to page; it is missing on the last one, so get() gives null and
  // the loop ends.
  for (let page: string | null = '1'; page; pages++) {
    const { data, headers } = await ada(`/projects/parts-catalogue/cards?per_page=1000&page=${page}`)
    for (const { id } of data as { id: number }[]) seen.add(id)
    page = headers.get('X-Morvane-NextPage')
  }
  // Five pages of 1000 and one with a single card. The Set counts different ids, so a card
  // repeated in place of another would show.
  expect([seen.size, pages]).toEqual([5001, 6])
})

test('tells the others in a project of a change, but not the connection that made it', async () => {
  const [ada, ben] = [await join('ada', 'spring-launch'), await join('ben', 'spring-launch')]
  const heard: string[] = []
  ada.socket.onAny((event: string) => heard.push(event))

  // Starts listening before the request is sent, so the event cannot slip by unnoticed.
  const told = ben.next('project_guide_updated')
  const call = await as('ada')
  // The sid tells the server which connection makes the change, and so which one to leave out.
  await call('/projects/spring-launch/guide', {
    method: 'POST',
    body: { content: 'New' },
    sid: ada.socket.id,
  })
  await told
  // Events arrive in order: an echo would have come before this one.
  const last = ada.next('project_updated')
  await post('/test/push', { project: 'spring-launch', event: 'project_updated' })
  await last
  expect(heard.filter((event) => event.endsWith(':project_guide_updated'))).toEqual([])
})

test('keeps strangers out of a project room', async () => {
  const { push_id } = (await (await as('ada'))('/projects/spring-launch')).data as { push_id: string }
  const visitor = await connect()
  // Knowing the room's push_id is not enough: the join is answered with null.
  expect(await visitor.emitWithAck('join', { room: push_id })).toBeNull()
})

test('fails and answers late when a test wants it to', async () => {
  const ada = await as('ada')
  // With times at 1 the first matching request uses the rule up, so the second gets its normal
  // answer.
  await post('/test/rules', { path: '/projects/grouped', times: 1, status: 409, error: 'Not now' })
  expect(await ada('/projects/grouped')).toMatchObject({ status: 409, data: { error: 'Not now' } })
  expect((await ada('/projects/grouped')).status).toBe(200)

  await post('/test/rules', { path: '/me', delay: 80, times: 1 })
  const began = performance.now()
  await ada('/me')
  // Slightly less than the 80 milliseconds asked for, as timers and clocks may differ by a little.
  expect(performance.now() - began).toBeGreaterThan(75)
})

test('copies a workspace so that nothing of the copy hangs on the original', async () => {
  const ada = await as('ada')
  // Without an organization the copy belongs to the user who makes it, and its slug gets a number
  // because the original's is taken.
  const { data } = await ada('/projects/spring-launch/copy', { method: 'POST', body: { org_id: null } })
  const copy = data as { id: number; slug: string; owner: object }
  expect(copy).toMatchObject({ slug: 'spring-launch-2', owner: { type: 'user' } })

  const board = (await ada(`/projects/${copy.id}/board`)).data as Record<
    string,
    { id: number; type_id?: number }[]
  >
  const cards = (await ada(`/projects/${copy.id}/cards`)).data as {
    groups: { id: number }[]
    project_id: number
  }[]
  const original = (await ada('/projects/spring-launch/board')).data as typeof board
  const ids = (list: { id: number }[]) => new Set(list.map(({ id }) => id))
  for (const part of ['board_groups', 'group_types', 'models', 'views']) {
    // Lists the ids that copy and original share; there must be none, or a change to one would
    // reach the other.
    expect([...ids(board[part])].filter((id) => ids(original[part]).has(id))).toEqual([])
  }
  const groups = ids(board.board_groups)
  // Groups have new ids in the copy, so its cards must point to those and not to the groups of the
  // original.
  expect(cards.flatMap((card) => card.groups).every(({ id }) => groups.has(id))).toBe(true)
})
