/*
 * Runs the notifications service against a test server, where comments by ben that mention ada
 * give her something unread. App context, connectivity and document title are replaced by plain
 * objects, so a test can move the focus and read the badge. Each test starts with two mentions
 * that are already counted.
 */
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { acceptWrites, refuseWrites } from '@/app/card/cardActions/testClient'
import { appEvents } from '@/app/common/appEvents'
import { signIn } from '@/app/project/fixtures'
import { replaceService, services } from '@/app/registry'
import { post, url } from '../../../../server/testServer'

/**
 * The tests change this very object, and the service reads the focus from it whenever it needs it.
 */
const appContext: { focus: 'org' | null; org?: { id: number } } = { focus: null }
const title = { badge: null as unknown }
const connectivity = { notifyConnectionLost: vi.fn(), notifyConnectionRecovered: vi.fn() }
replaceService('appContext', appContext as never)
replaceService('connectivity', connectivity)
replaceService('documentTitleService', {
  updateBadge: (badge) => (title.badge = badge),
  clearBadge: () => (title.badge = null),
})
const { notifications, tarselServiceFactory, userService } = services
const [alerts, news] = [vi.fn(), vi.fn()]
tarselServiceFactory.registerGlobalErrorHandler(alerts)
appEvents.on('newUnreadNotifications', news)

async function mentionAda() {
  const { token } = (await (await post('/test/token', { user: 'ben' })).json()) as { token: string }
  await fetch(`${url}/api/1.0/cards/1/comments`, {
    method: 'POST',
    headers: { authorization: `Bearer ${token}`, 'content-type': 'application/json' },
    body: JSON.stringify({ message: 'Ready, @ada?' }),
  })
}
const held = () => notifications.store.query().toArray()

// What earlier tests left is cleared on the server and in the service before the two comments are
// posted. Since `reset` leaves `unread` at null, the closing check counts 2 without announcing
// them.
beforeEach(async () => {
  await signIn('ada')
  await userService.clear_notifications.prepare().delete()
  appContext.focus = null
  notifications.reset()
  vi.clearAllMocks()
  await mentionAda()
  await mentionAda()
  await notifications.check()
})
// Without this, a test that fails while writes are refused would spoil those after it.
afterEach(acceptWrites)

it('announces what is new, and forgets what was read on another device', async () => {
  expect(title.badge).toBe(2)
  await notifications.check()
  expect(news).not.toHaveBeenCalled()

  // Clears the list behind the service's back, as another device would. The next check finds a
  // single unknown id, so the badge drops from 2 to 1 and there is still news.
  await userService.clear_notifications.prepare().delete()
  await mentionAda()
  await notifications.check()
  expect(title.badge).toBe(1)
  expect(news).toHaveBeenCalledOnce()
})

it('marks as read only what is named, and only once the server agrees', async () => {
  const [first, second] = held()
  await refuseWrites()
  notifications.markAsRead([first])
  await vi.waitFor(() => expect(alerts).toHaveBeenCalledOnce())
  expect(notifications.unread).toBe(2)

  await acceptWrites()
  notifications.markAsRead([first])
  await vi.waitFor(() => expect(notifications.unread).toBe(1))
  await notifications.check()
  expect(held()).toEqual([second])

  notifications.markAllAsRead({ project_id: 1 })
  await vi.waitFor(() => expect(title.badge).toBeNull())
})

it('neither counts nor announces what belongs to another organisation than that of the focus', async () => {
  // The third mention is held like the others, but none belongs to organisation 999, so the count
  // is 0.
  Object.assign(appContext, { focus: 'org', org: { id: 999 } })
  await mentionAda()
  await notifications.check()
  expect([held().length, notifications.unread]).toEqual([3, 0])
  expect(news).not.toHaveBeenCalled()
})

it('keeps what it holds when a check fails, and finds the server again by itself', async () => {
  await post('/test/rules', { path: '/notifications', status: 400, times: 1 })
  // The check in `beforeEach` has called this mock already, after the mocks were cleared.
  connectivity.notifyConnectionRecovered.mockClear()
  // Only the timeout functions are faked, and they still move on with real time. The jump below
  // then skips the ten seconds before the retry.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  onTestFinished(() => void vi.useRealTimers())
  await notifications.check()
  expect(connectivity.notifyConnectionLost).toHaveBeenCalledOnce()
  expect(notifications.unread).toBe(2)
  expect(alerts).not.toHaveBeenCalled()

  vi.advanceTimersByTime(10_000)
  await vi.waitFor(() => expect(connectivity.notifyConnectionRecovered).toHaveBeenCalledOnce())
})
