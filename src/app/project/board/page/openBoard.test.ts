/*
 * Checks what openBoard answers when a load fails, is refused or outlasts its page. Each case sets
 * the connectivity it needs, replaces at most one answer of fetch, and expects either a refusal
 * or, once the screen has ended, undefined.
 */
import { expect, it, vi } from 'vitest'
import { replaceService, services } from '@/app/registry'
import { Screen } from '@/app/screen'
import { signIn } from '../../fixtures'
import { openBoard } from './openBoard'

/**
 * The table of cases is built before any board is loaded, so its answer reads this variable only
 * when fetch is called.
 */
let brokenLink: object

it.each([
  ['gets no answer', () => Promise.reject(new TypeError('No connection'))],
  ['finds a link without a target', () => Promise.resolve(Response.json(brokenLink))],
])('offers another try when the load of a board %s while connected', async (_, answer) => {
  await signIn('ada')
  replaceService('connectivity', { online: true, offline: false })
  // Loaded before fetch is replaced, so that the single mocked answer goes to openBoard's own
  // request.
  const { project } = await services.projectStoreLoader.loadBoard('notebook')
  brokenLink = { ...project, board: { ...project.top_level_card, is_link: true, link: null } }
  vi.spyOn(globalThis, 'fetch').mockImplementationOnce(answer)
  expect(await openBoard(new Screen(), { key: 'notebook' })).toMatchObject({ isPassing: true })
})

it('turns to what the device holds as soon as the network is gone, without asking for a reload', async () => {
  await signIn('ada')
  // With offline still false openBoard does ask first; the rejection has no status and online is
  // false, so it turns to openSaved.
  replaceService('connectivity', { online: false, offline: false })
  vi.spyOn(globalThis, 'fetch').mockRejectedValueOnce(new TypeError('No connection'))
  expect(await openBoard(new Screen(), { key: 'never-opened' })).toEqual({
    refusal: 'Not found or not available offline!',
  })
})

it('asks for no sign-in when the guest has left before the refusal comes', async () => {
  const login = vi.fn()
  replaceService('authentification', { login })
  replaceService('currentUser', { isAuthenticated: () => false })
  replaceService('connectivity', { online: true, offline: false })
  vi.spyOn(globalThis, 'fetch').mockResolvedValueOnce(Response.json({}, { status: 403 }))
  const screen = new Screen()
  const opening = openBoard(screen, { key: 'private' })
  // Ends while the request is pending: the catch branch returns before explain, which would sign a
  // guest in.
  screen.end()
  expect(await opening).toBeUndefined()
  expect(login).not.toHaveBeenCalled()
})

it('stores nothing that comes when its page has gone: it may be older than what the next one has got', async () => {
  await signIn('ada')
  replaceService('connectivity', { online: true, offline: false })
  const { project } = await services.projectStoreLoader.loadBoard('notebook')
  const screen = new Screen()
  const opening = openBoard(screen, { key: 'notebook' })
  screen.end()
  // The answer under way still carries the old title and must not put it back.
  services.projectStore.update(project, { title: 'Newer' })
  expect(await opening).toBeUndefined()
  expect(project.title).toBe('Newer')
})
