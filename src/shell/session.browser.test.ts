/*
 * Runs the whole application in a real browser and checks what sign-in, sign-out and a change of
 * server leave behind. Three things are replaced: fetch by answer(), the push connection by a
 * class that records itself, and the phone's browser window by one that ends on lastPage. A
 * sign-in thus goes from lastPage through the popup handler to a token, which answer() looks up in
 * people. The application starts once for all tests, so they share its services and the browser's
 * storage; the sign-out after each test is what separates them.
 */
import { entries as savedItems, createStore } from 'idb-keyval'
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { effectScope } from 'vue'
import { readLocal, writeLocal } from '@/app/common/browser/localValue'
import { unsentFiles } from '@/app/common/files/unsentFiles'
import type { MenuItemButton } from '@/app/common/menu/types'
import { useEditedCopy } from '@/app/common/panels/useEditedCopy'
import { keepDraft, originKey, readDraft } from '@/app/common/text/composing/drafts'
import { SyncMenuFactory } from '@/app/main/offline/syncMenuFactory'
import { waitingWrites } from '@/app/main/offline/waitingWrites'
import { modules } from '@/app/modules'
import { services, start } from '@/app/registry'
import type { Card, Org, Project, User } from '@/services/records'
import { accessToken } from './accessToken'
import { bridge } from './bridge'
import { serverChoice } from './serverChoice'
import '@/styles/tokens.css'

interface FakeConnection {
  token: string
  isOpen: boolean
  events: Map<string, (data?: unknown) => void>
}
/**
 * Hoisted because vi.mock is moved above the imports, where an ordinary constant would not be
 * initialised yet.
 */
const connections = vi.hoisted(() => [] as FakeConnection[])

vi.mock('@/services/push/connection', () => ({
  TarselPushConnection: class {
    isOpen = true
    events = new Map<string, () => void>()
    constructor(
      readonly url: string,
      readonly token: string,
    ) {
      connections.push(this)
    }
    addEventListener() {}
    on(event: string, listener: () => void) {
      // Holds one listener per event, the latest. Tests fetch it from here and call it to play a
      // message from the server.
      this.events.set(event, listener)
      return () => this.events.delete(event)
    }
    close() {
      this.isOpen = false
    }
  },
}))

const server = location.origin
const org = { id: 7, slug: 'acme', name: 'Acme', type: 'org', color: null, permission: 1 } as Org
const project = (id: number, title: string) =>
  ({
    id,
    title,
    is_archived: false,
    owner: { id: 1, type: 'user' },
    top_level_card: { id: id * 10, project_id: id },
  }) as Project

const people: Record<string, { user: Partial<User>; lists: object }> = {
  'token-of-ada': {
    user: { id: 1, display_name: 'Ada', onboarded: ['user'], orgs: [7], socketio_token: 'push-ada' },
    lists: { user: [project(1, 'Secret plans')], orgs: [[org, [], []]] },
  },
  'token-of-ben': {
    user: { id: 2, display_name: 'Ben', onboarded: ['user'], orgs: [], socketio_token: 'push-ben' },
    lists: { user: [project(2, 'Garden')], orgs: [] },
  },
}
// Ada's saved focus is the org with id 7, so tests wait for the focus "org" as the sign that her
// data has loaded. Ben has none, and his focus must stay null.
people['token-of-ada'].user.app_params = { appContextFocus: ['org', 7] }
people['token-of-ben'].user.app_params = {}

/**
 * The two ids tell attributes apart: 70 is a file of the card, while 69 is only a user and must
 * not pass for an uploaded file.
 */
const cardWithFile = {
  id: 5,
  attributes: [
    { type: 'users', value: [{ id: 69 }] },
    { type: 'files', value: [{ id: 70 }] },
  ],
}
const requests: { url: string; authorization: string | null }[] = []
/** Answers wait for it, if it is set. */
let delay: Promise<void> | undefined

/**
 * The request is noted and its person looked up before the delay. An answer that is held back
 * therefore still carries the data of whoever asked, even if they have signed out by the time it
 * arrives. The config is served without a token; everything after it needs a known one, or gets a
 * 401.
 */
async function answer(input: RequestInfo | URL, init?: RequestInit): Promise<Response> {
  const url = input instanceof Request ? input.url : String(input)
  const authorization = new Headers(init?.headers).get('Authorization')
  requests.push({ url, authorization })
  const person = people[authorization?.replace('Bearer ', '') ?? '']
  await delay
  if (url.endsWith('/config')) return Response.json({ socketio_url: server })
  if (!person) return Response.json({ error: 'Please sign in' }, { status: 401 })
  if (url.endsWith('/me')) return Response.json(person.user)
  if (url.endsWith('/cards/5')) return Response.json(cardWithFile)
  return Response.json(url.includes('/projects/grouped') ? person.lists : [])
}

/** What the browser window of the phone ends on. */
let lastPage: string | undefined

async function signIn(token: string): Promise<void> {
  lastPage = `${server}/static/popup-callback.html#access_token=${token}`
  await services.authentification.login()
}

const titles = () => services.appContext.projectStore.query().pluck('title')

beforeAll(() => {
  vi.stubGlobal('fetch', answer)
  // The events come in a later task because PhoneBrowserPopup.open() closes the window with the
  // function returned here, which it does not have before this call returns. A callback page makes
  // it call that function, and "exit" then resolves with the address; without a page, "exit" comes
  // alone, as when the user closes the window.
  bridge.openBrowser = (_url, events) => {
    setTimeout(() => {
      if (lastPage) events.loadstart(lastPage)
      else events.exit()
    })
    return () => events.exit()
  }
  start(modules)
})

beforeEach(() => {
  // Emptied in place, since answer() and the fake connection keep pushing to these same arrays.
  requests.length = 0
  connections.length = 0
})

afterEach(async () => {
  // Dropped before the sign-out, so that a promise left pending by a failed test cannot hold up
  // later answers.
  delay = undefined
  await services.authentification.logout()
})

it('takes a token only from the server that was asked', async () => {
  // The loop assigns the shared lastPage itself. First the window closes without a page; then it
  // ends on another host whose path does match the callback pattern, so the popup returns that
  // address and the refusal has to come from the code that reads it.
  for (lastPage of [undefined, 'https://evil.example/static/popup-callback.html#access_token=token-of-ada']) {
    await services.authentification.login()
    expect(services.currentUser.isAuthenticated()).toBe(false)
  }
  // The foreign token must not even be tried: no request at all may have gone out.
  expect(requests).toEqual([])
})

it('offers another try when the server fails right after a sign-in', async () => {
  vi.stubGlobal('fetch', () => Promise.resolve(Response.json({}, { status: 500 })))
  // Not awaited yet, because the attempt stays open until "Try again" has been clicked. The
  // working fetch has to be back before that click.
  const attempt = signIn('token-of-ada')
  const again = page.getByRole('button', { name: 'Try again' })
  await expect.element(again).toBeVisible()
  vi.stubGlobal('fetch', answer)
  await again.click()
  await attempt
  expect(services.currentUser.display_name).toBe('Ada')
})

it.each([
  ['a sign-in', '/link', () => services.authentification.login()],
  ['a new account', '/dashboard', () => services.authentification.signup()],
  [
    "a sign-in that follows another tab's",
    '/dashboard',
    () => services.authentificationPhone.resume().then(() => services.authentification.login()),
  ],
])('after a cancelled sign-in at a link, %s leads to %s', async (_way, place, enter) => {
  const { authentification, router } = services
  router.addRoute({ name: 'link', path: '/link', component: { render: () => null } })
  await router.push('/link')
  // This sign-in is cancelled while the user is at the link. Only a plain sign-in afterwards may
  // return there, although the route has been replaced by then; the other two ways must have
  // forgotten the link and end at the dashboard.
  lastPage = undefined
  await authentification.login()
  await router.replace('/')
  lastPage = `${server}/static/popup-callback.html#access_token=token-of-ada`
  await enter()
  expect(router.currentRoute.value.path).toBe(place)
})

it('leaves nothing of a user who signs out, in memory, on the device or on its way', async () => {
  await signIn('token-of-ada')
  await vi.waitFor(() => expect(services.appContext.focus).toBe('org'))
  expect(services.projectStore.count()).toBe(1)
  // Offline, the comment stays on the device as a waiting write, which the sign-out then has to
  // remove.
  services.connectivity.notifyConnectionLost()
  services.cardActions.postComment({ id: 5, title: 'Secret plans' } as Card, 'Secret words')
  keepDraft('5-comment', 'Secret')

  let arrive = () => {}
  // Holds back the project lists that are asked for next. They are Ada's, and arrive() releases
  // them only after the sign-out, so the empty store below shows that late answers are dropped.
  delay = new Promise((resolve) => (arrive = resolve))
  void services.projectStoreLoader.loadForUser(null)
  await services.authentification.logout()
  arrive()
  // Longer than the delay of database writes.
  await new Promise((resolve) => setTimeout(resolve, 1200))

  expect(services.projectStore.count()).toBe(0)
  expect(services.currentUser.email).toBeUndefined()
  expect(services.currentUser.socketio_token).toBeUndefined()
  expect(services.appContext).toMatchObject({ loaded: false, focus: null, org: null, teams: [] })
  expect(services.offlineSync.needsSync()).toBe(false)
  expect({ ...localStorage }).toEqual({})
  expect({ ...sessionStorage }).toEqual({})
  // Searches the saved records as text, so that a trace is found in whatever record or field it
  // stands. "Secret" occurs in the project, the card and the comment alike.
  const saved = JSON.stringify(await savedItems(createStore('StoreV1', 'records')))
  expect(saved).not.toMatch(/Secret|Acme/)
  expect(await waitingWrites.load()).toEqual([])
  // Also fails on a bridge without credentials: that would give undefined, not null.
  expect(await bridge.credentials?.get('accessToken')).toBe(null)
})

it('gives the next user their own things', async () => {
  await signIn('token-of-ada')
  await vi.waitFor(() => expect(services.appContext.focus).toBe('org'))
  await services.authentification.logout()

  await signIn('token-of-ben')
  await vi.waitFor(() => expect(titles()).toEqual(['Garden']))
  expect(services.appContext.focus).toBe(null)
  // Ada's connection is still in the list but must be closed, which leaves Ben's as the only open
  // one.
  await vi.waitFor(() => expect(connections.filter(({ isOpen }) => isOpen)).toHaveLength(1))
  const connection = connections.at(-1)
  expect(connection?.token).toBe('push-ben')
})

it('keeps what is not saved for a user whom the server signs out, until somebody else comes', async () => {
  // Draft, stored origin, number of waiting writes, names of failed files. The last entry is a
  // comma expression: it loads the files first and then yields the names.
  const left = async () => [
    readDraft('5-comment'),
    readLocal(originKey('5-comment'), ''),
    (await waitingWrites.load()).length,
    (await unsentFiles.load(), unsentFiles.failed().map(({ file }) => file.name)),
  ]
  await signIn('token-of-ada')
  await vi.waitFor(() => expect(services.appContext.focus).toBe('org'))
  services.connectivity.notifyConnectionLost()
  services.cardActions.postComment({ id: 5, title: 'Plans' } as Card, 'Sent')
  keepDraft('5-comment', 'Half')
  writeLocal(originKey('5-comment'), 'Stored')
  unsentFiles.add('5-1', [new File(['?'], 'photo.jpg')])

  // The handler is registered some time after the sign-in, so the test waits for it before it
  // plays the server's "logout".
  await vi.waitFor(() => expect(connections.at(-1)?.events.has('logout')).toBe(true))
  connections.at(-1)?.events.get('logout')?.()
  await vi.waitFor(() => expect(services.router.currentRoute.value.name).toBe('home'))
  expect(services.currentUser.isAuthenticated()).toBe(false)
  expect(services.projectStore.count()).toBe(0)
  // The file is not listed while nobody is signed in, but it is not lost: it shows again once Ada
  // is back.
  expect(await left()).toEqual(['Half', 'Stored', 1, []])

  await signIn('token-of-ada')
  expect(await left()).toEqual(['Half', 'Stored', 1, ['photo.jpg']])
  connections.at(-1)?.events.get('logout')?.()
  await vi.waitFor(() => expect(services.router.currentRoute.value.name).toBe('home'))
  await signIn('token-of-ben')
  // Ben is somebody else, so everything kept for Ada has to go. This is retried, as the clearing
  // may end after the sign-in does.
  await vi.waitFor(async () => expect(await left()).toEqual(['', '', 0, []]))
})

it('lists a file that was not sent, also when its field is gone, until it is given up', async () => {
  await signIn('token-of-ada')
  unsentFiles.add('5-1', [new File(['?'], 'photo.jpg')])
  const menu = new SyncMenuFactory(services)
  const item = menu.getItems().find(({ label }) => label === 'photo.jpg') as { buttons: MenuItemButton[] }
  // Not awaited, since the action opens a dialog that the next line has to confirm.
  void (item.buttons[0].action as () => void)()
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click()
  await vi.waitFor(() => expect(menu.getItems().map(({ label }) => label)).not.toContain('photo.jpg'))
})

it('offers a file only when its upload has failed, and sends none that has arrived', async () => {
  await signIn('token-of-ada')
  const unsent = unsentFiles.add('5-1', [new File(['?'], 'photo.jpg')])
  // Set by the upload below, so that the test decides when it ends and with what result.
  let end!: (isStored: boolean) => void
  const upload = vi.fn(() => new Promise<boolean>((resolve) => (end = resolve)))
  const sending = unsentFiles.send(unsent, upload)
  await vi.waitFor(() => expect(upload).toHaveBeenCalled())
  // While it is being sent, the file is known but not offered as failed.
  expect([unsentFiles.all().length, unsentFiles.failed().length]).toEqual([1, 0])
  end(false)
  await sending
  expect(unsentFiles.failed()).toHaveLength(1)

  const { file } = unsent[0]
  unsentFiles.noteUploaded([file], [70])
  expect(await unsentFiles.send(unsentFiles.all(), upload)).toBe(true)
  // Still the one call from before: a file noted as uploaded counts as sent without a second
  // upload.
  expect(upload).toHaveBeenCalledOnce()
  expect(unsentFiles.all()).toEqual([])

  unsentFiles.add('5-1', [file])
  // The same file is added again and noted under each id in turn. With 69 the card does not list
  // it among its files, so it stays (1 left); with 70 it does, and the entry goes (0 left).
  for (const [id, left] of [
    [69, 1],
    [70, 0],
  ]) {
    unsentFiles.noteUploaded([file], [id])
    services.cardStore.upsert(cardWithFile as unknown as Card)
    expect(unsentFiles.all()).toHaveLength(left)
  }
})

it('leaves a file to the tab that is sending it, also where browsers have no locks', async () => {
  await signIn('token-of-ada')
  // Browsers offer the Web Locks API only in secure contexts, so this stands for one without
  // locks.
  vi.stubGlobal('isSecureContext', false)
  const heard = vi.fn()
  // A channel object hears what other objects of the same name post, also within one page, so it
  // can play the second tab.
  const otherTab = new BroadcastChannel('morvane')
  otherTab.onmessage = ({ data }) => void heard(data)
  const unsent = unsentFiles.add('5-1', [new File(['?'], 'photo.jpg')])
  // The upload never ends, which keeps the file in sending for the rest of the test.
  void unsentFiles.send(unsent, () => new Promise(() => {}))
  const isTold = () => vi.waitFor(() => expect(heard).toHaveBeenCalledWith(['fileSettled', unsent[0].id]))
  await isTold()
  // Forgets the first message, so that the next check can only pass on an answer to "filesLoaded".
  heard.mockClear()
  // One that opens later.
  otherTab.postMessage(['filesLoaded'])
  await isTold()
  otherTab.close()
  vi.stubGlobal('isSecureContext', true)
})

it('asks before a sign-out gives up what is half written', async () => {
  await signIn('token-of-ada')
  keepDraft('5-comment', 'Half')
  // Not awaited: the sign-out waits for the answer to its question.
  void services.authentification.signOut()
  const question = page.getByRole('alertdialog')
  await expect.element(question).toHaveTextContent(/not saved yet.*Half/)
  expect(readDraft('5-comment')).toBe('Half')
  // With the focus on Cancel, a hasty press of Enter gives up nothing.
  await expect.element(question.getByRole('button', { name: 'Cancel' })).toHaveFocus()
  await question.getByRole('button', { name: 'Logout' }).click()
  await vi.waitFor(() => expect(readDraft('5-comment')).toBe(''))
})

it.each([
  ['leaves at once when a form was only opened', '', false],
  ['asks before it gives up a form that is half filled in', 'https://', true],
])('a sign-out %s', async (_how, url, asks) => {
  await signIn('token-of-ada')
  // The scope stands in for a component, as the form is used outside of one here.
  const form = effectScope().run(() => useEditedCopy<{ url: string }>('webhook'))!
  form.edit({ url: '' })
  form.copy!.url = url
  void services.authentification.signOut()
  // In the other case nobody clicks, so an unexpected question would keep the user signed in and
  // fail the check below.
  if (asks) await page.getByRole('alertdialog').getByRole('button', { name: 'Logout' }).click()
  await vi.waitFor(() => expect(services.currentUser.isAuthenticated()).toBe(false))
})

it('keeps the token unreadable, and sends it only to the server that issued it', async () => {
  await signIn('token-of-ada')
  const [[, sealed]] = await savedItems<string, { key: CryptoKey; data: ArrayBuffer }>(
    createStore('Credentials', 'items'),
  )
  // A key that is not extractable can be used by the page, but its bytes cannot be exported.
  expect(sealed.key.extractable).toBe(false)
  expect(JSON.stringify([new TextDecoder().decode(sealed.data), localStorage, sessionStorage])).not.toContain(
    'token-of',
  )

  // Plays a restart: drops the token, picks the server, restores and asks who is signed in. It
  // calls use() rather than change(), which would go through the device session and store the
  // choice.
  const sentAfterRestart = async (chosen: string | null) => {
    accessToken.letGo()
    serverChoice.use(chosen)
    await accessToken.restore()
    await services.userService.get_info().get(null, () => {})
    return requests.findLast(({ url }) => url.endsWith('/me'))?.authorization
  }
  expect(await sentAfterRestart('https://other.example')).toBe(null)
  // Back at the issuing server the token works again, so the visit to the other one only withheld
  // it and did not delete it.
  expect(await sentAfterRestart(null)).toBe('Bearer token-of-ada')
})

it('gives another server neither the token nor the answers of the one before it', async () => {
  await signIn('token-of-ada')
  expect(requests.at(-1)?.authorization).toBe('Bearer token-of-ada')

  await serverChoice.change('https://other.example/')
  expect(Object.keys(localStorage).filter((key) => ['user', 'config'].includes(key))).toEqual([])
  await services.currentUser.load()
  // The server was given with a slash at its end, which must not be doubled in the request.
  expect(requests.at(-1)).toEqual({ url: 'https://other.example/api/1.0/me', authorization: null })
})
