/*
 * Follows what surrounds a board: its filter, its views and their links, its members, its
 * notifications and its journal. The longer tests are single stories in which each step needs the
 * state left by the one before, such as the filter that is typed, saved as a view, shared and then
 * opened by Ben on a phone. Where a page must react to something from outside, `askAs` causes it
 * on the server while the page stays open.
 */
import { expect, phone, test } from '../fixture'

test('a filter becomes a view that is shared, while colleagues come and go', async ({ signInAs, openAs }) => {
  const page = await signInAs('ada')
  // `exact` has an effect on strings alone; a regular expression needs its own `^`, as in `/^The
  // day/`.
  const button = (name: string | RegExp, on = page) => on.getByRole('button', { name, exact: true })
  const tiles = (on = page) => on.locator('.board .card-tile')

  // The guide greets her once.
  await page.evaluate(() => localStorage.removeItem('firstTimeVisit:1'))
  await page.goto('/#/p/spring-launch')
  await page.getByRole('complementary', { name: 'Workspace guide' }).getByLabel('Close').click()
  await page.reload()
  // The sixth tile shows that the board has been drawn again. Before that, the guide would be
  // missing in any case.
  await expect(tiles().nth(5)).toBeVisible()
  await expect(page.locator('.board-sidebar')).toBeHidden()

  const ben = await openAs('ben', '/p/spring-launch', phone)
  // Or else the card of the face under the mouse opens, and takes the Escape.
  await page.mouse.move(0, 0)
  await button(/^Workspace members/).press('Enter')
  await expect(page.locator('.mod-nav-member', { hasText: 'Ben Okafor' })).toBeVisible()
  await page.keyboard.press('Escape')

  await page.keyboard.press('f')
  await page.keyboard.press('ArrowDown')
  const box = page.getByRole('searchbox', { name: 'Filter' })
  const filters = page.locator('.board-filters .menu-items button')
  await expect(filters.first()).toBeFocused()
  await filters.getByText('Notes').click()
  await page.getByPlaceholder('Value').fill('oak')
  await page.keyboard.press('Enter')
  await expect(box).toHaveValue('{Notes}~=oak')
  await box.press('ArrowDown')
  await expect(filters.getByText('For me')).toBeVisible()
  await page.keyboard.press('Escape')
  await box.fill('')
  // Sent as keys to whatever has the focus. If the change to an unsaved view took the focus from
  // the box, the `day` that follows would be lost.
  await page.keyboard.type('launch ')
  await expect(button('Unsaved view')).toBeVisible()
  await page.keyboard.type('day\n')
  await expect(box).toHaveValue('launch day')
  await expect(tiles()).toHaveCount(1)

  await page.setViewportSize({ width: 768, height: 800 })
  await expect(button('Workspace settings')).toBeInViewport({ ratio: 1 })
  await expect(button('Appearance')).toBeInViewport({ ratio: 1 })
  await page.setViewportSize({ width: 1280, height: 800 })
  // Works because the filter has left a single tile: a click on a locator that matches several
  // elements fails.
  await tiles().click()
  await button('Dock to the right').click()
  await expect(button('Appearance')).toBeInViewport({ ratio: 1 })
  // The card's width, from a wider window, leaves the board some room.
  await page.setViewportSize({ width: 1024, height: 768 })
  // A trial run makes all the checks of a click without clicking, so it fails if the docked card
  // covers the button.
  await button(/^Workspace members/).click({ trial: true })
  await page.setViewportSize({ width: 1280, height: 800 })
  await button('Close').first().click()

  await button('Unsaved view').click()
  await button('Save as new public view').click()
  await expect(button('Unsaved view')).toBeHidden()
  const entry = page.locator('.nav-sidebar-view.active')
  await entry.hover()
  await entry.getByLabel('Edit Board').click()
  await page.getByRole('textbox', { name: 'Name' }).fill('The day')
  await page.keyboard.press('Enter')
  await button('Get shareable link').click()
  const link = page.getByLabel('Anyone with the following link')
  await expect(link).toHaveValue(/\d\/share\/\w+/)
  // Kept for comparison: sharing again after `Unshare` must give another address, so that the old
  // link does not come back to life.
  const first = await link.inputValue()
  await button('Unshare').click()
  await expect(page.locator('.sharing-editor')).toBeHidden()
  await button('Get shareable link').click()
  await expect(link).not.toHaveValue(first)

  await button('Menu', ben).tap()
  await button(/^The day/, ben).tap()
  await expect(tiles(ben)).toHaveCount(1)
  await button('Board menu', ben).tap()
  await button('Clear', ben).tap()
  // A second tile means that the cards which the view had filtered out are back for Ben.
  await expect(tiles(ben).nth(1)).toBeAttached()

  // Ada and Ben. Closing his page must take him off the list without a reload of hers.
  await expect(page.locator('.nav-members .is-online')).toHaveCount(2)
  await ben.close()
  await expect(page.locator('.nav-members .is-online')).toHaveCount(1)
})

test('the bell rings for a mention, and its list stays where it was left', async ({
  context,
  signInAs,
  askAs,
}) => {
  // Starts the count from nothing, so that the numbers expected below are exact.
  await askAs('ada', 'DELETE /notifications')
  const push = '**/socket.io/**'
  // Set on the context before signing in, so that the very first attempt to connect is already cut
  // off.
  await context.route(push, (route) => route.abort())
  const page = await signInAs('ada', '/p/spring-launch')
  const button = (name: string | RegExp) => page.getByRole('button', { name })
  const bell = button('Notifications in this workspace')
  const list = page.locator('.project-notifications .drop-body')
  const mention = () => askAs('ben', 'POST /cards/1/comments', { message: 'Ready, @ada?' })

  // What happens before the push connection stands is found when it does.
  await expect(bell).toBeVisible()
  // Twelve entries also make the list long enough to be scrolled by 120 pixels.
  for (let count = 0; count < 12; count++) await mention()
  await context.unroute(push)
  await expect(page).toHaveTitle(/^\(12\) /)
  await bell.click()
  await button('Show all').click()
  await list.evaluate((body) => {
    body.scrollTop = 120
    // The browser sends scroll events before it runs the callbacks of a frame. After this wait,
    // the page has heard of the new position, and Escape cannot close the list too early.
    return new Promise((scrolled) => requestAnimationFrame(scrolled))
  })
  await page.keyboard.press('Escape')

  await mention()
  await expect(bell).toHaveAccessibleName(/\(13\)/)
  await bell.click()
  await expect(button('New notifications are available')).toBeVisible()
  await expect.poll(() => list.evaluate((body) => body.scrollTop)).toBeGreaterThanOrEqual(120)
  await button('Mark all as read').click()
  await expect(list).toHaveText('No notifications')
  // Anchored at the start, where the count in brackets stood before.
  await expect(page).toHaveTitle(/^Spring launch/)

  await button('Close').last().click()
  await mention()
  await expect(bell).toHaveAccessibleName(/\(1\)/)
  await bell.click()
  await mention()
  // What comes under the reader's eyes counts as read, and stays to be read. The rest is as it was.
  await expect(list.getByText('Ready, ')).toHaveCount(2)
  await expect(list.locator('.unread')).toHaveCount(1)
  // A property of the document itself hides the getter it inherits, so the page takes itself to be
  // in the background. The next mention then arrives unseen, and the unread ones go from one to
  // two.
  await page.evaluate(() => Object.defineProperty(document, 'hidden', { value: true }))
  await mention()
  await expect(list.locator('.unread')).toHaveCount(2)

  // Read on another device.
  await askAs('ada', 'DELETE /notifications')
  // Imitates the return to the window, on which the page learns that nothing is left. The name
  // expected next is the whole name, so a number in brackets would not pass.
  await page.evaluate(() => dispatchEvent(new Event('focus')))
  await expect(bell).toHaveAccessibleName('Notifications in this workspace')
  await list.getByRole('link', { name: 'Spring launch' }).first().click()
  await expect(list).toBeHidden()
})

test('a view of a mode that is not known offers its cards in another one', async ({ signInAs, askAs }) => {
  const view = { project_id: 1, name: 'From later', mode: 'unheard-of', filter: 'launch day' }
  // The server accepts a mode that the client has no board for; the filter stored with it must
  // survive the choice of another mode.
  const { id } = await askAs<{ id: number }>('ada', 'POST /views', view)
  const page = await signInAs('ada', `/p/spring-launch?view=${id}`)
  await page.locator('.board-without-mode').getByRole('button', { name: 'Kanban' }).click()
  await expect(page.getByRole('searchbox', { name: 'Filter' })).toHaveValue('launch day')
  await expect(page.locator('.board .card-tile')).toHaveCount(1)
})

test('the journal names its days as they were chosen', async ({ page, signInAs }) => {
  await signInAs('ada', '/p/spring-launch')
  // On a Sunday, the last seven days are this week, too.
  const sunday = new Date()
  // Goes forward to the next Sunday: on a Wednesday, (7 - 3) % 7 adds 4 days. On a Sunday, 7 % 7
  // adds none.
  sunday.setDate(sunday.getDate() + ((7 - sunday.getDay()) % 7))
  await page.clock.setFixedTime(sunday)
  await page.getByText('What happened', { exact: true }).click()
  const days = page.locator('.date-navigator')
  await expect(days).toContainText('Last 7 days')
  await days.getByRole('button', { name: 'Last 7 days' }).click()
  await page.getByRole('button', { name: 'This week', exact: true }).click()
  await expect(days).toContainText('This week')
})
