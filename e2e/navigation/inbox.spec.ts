/*
 * Lets Ada and Ben answer each other in two open inboxes, hers on a wide screen and his on a
 * phone. Ben writes through the API, Ada through the page, and each sees the other's words only
 * after clicking the notice about updates. The second half checks what a refresh must not disturb:
 * the sent answer, an unsent draft, the focus and the scroll position.
 */
import { expect, phone, test } from '../fixture'

test('a mention raises the badge and is answered in the inbox', async ({ signInAs, openAs, askAs }) => {
  // With the old notifications gone, the "1" expected in the badge can only come from the new
  // mention.
  await askAs('ada', 'DELETE /notifications')
  const [ada, ben] = await Promise.all([signInAs('ada', '/inbox'), openAs('ben', '/inbox', phone)])
  const boxes = ada.locator('.card-stream-box')
  const badge = ada.getByRole('navigation', { name: 'Workspaces' }).getByRole('link', { name: /Inbox/ })
  // Both inboxes must have loaded before Ben writes; otherwise the comment could be part of the
  // first load, and no notice would appear.
  await expect(boxes.first()).toBeVisible()
  await expect(ben.locator('.card-stream-box').first()).toBeVisible()

  // A card that Ada does not follow.
  const { top_level_card_id } = await askAs<{ top_level_card_id: number }>(
    'ben',
    'GET /projects/spring-launch',
  )
  const { id } = await askAs<{ id: number }>('ben', `POST /cards/${top_level_card_id}/children`, {
    title: 'Cable',
  })
  await askAs('ben', `POST /cards/${id}/comments`, { message: 'Red or blue, @ada?' })
  await expect(badge).toContainText('1')
  await ada.getByRole('button', { name: 'Updates are available, click to refresh' }).click()
  await expect(boxes.first()).toContainText('Red or blue')
  await expect(ada.getByText('You have 1 unread item')).toBeVisible()

  await boxes.first().getByRole('button', { name: 'Click to comment' }).click()
  await boxes.first().getByRole('textbox').fill('Blue')
  await boxes.first().getByRole('button', { name: 'Comment', exact: true }).click()
  await expect(boxes.first().locator('.is-comment').last()).toContainText('Ada Moreau')
  await ada.getByRole('button', { name: 'Mark all as read' }).click()
  await expect(badge).not.toContainText('1')
  await expect(ada.getByText('End of unread items')).toBeHidden()

  // Ada's answer in turn counts as one unread item for Ben, shown in the title of his page.
  await expect(ben).toHaveTitle(/^\(1\) /)
  await ben.getByRole('button', { name: 'Updates are available, click to refresh' }).tap()
  await expect(ben.locator('.card-stream-box').first()).toContainText('Blue')

  // The answer stays, once, when the server lists it too; one that is not sent yet waits.
  await boxes.first().getByRole('button', { name: 'Click to comment' }).click()
  // Filled in but not sent: this is the draft that has to survive the refresh and the marking as
  // read.
  await boxes.first().getByRole('textbox').fill('Two metres')
  await askAs('ben', `POST /cards/${top_level_card_id}/comments`, { message: 'And the plug, @ada?' })
  await ada.getByRole('button', { name: 'Updates are available, click to refresh' }).click()
  await expect(boxes.first()).toContainText('And the plug')
  const mark = boxes.first().getByRole('button', { name: 'Mark as read', exact: true })
  // Aligns the button with the top of the scrolled area. After Enter, the link in the header must
  // have the focus and be entirely in view, which is what `ratio: 1` demands.
  await mark.evaluate((button) => button.scrollIntoView())
  await mark.press('Enter')
  const link = boxes.first().locator('header').getByRole('link')
  await expect(link).toBeFocused()
  await expect(link).toBeInViewport({ ratio: 1 })
  // Both start together so that the new tab is not missed. The modifier is Meta on macOS and
  // Control elsewhere, and the inbox itself must stay where it is.
  const [tab] = await Promise.all([
    ada.context().waitForEvent('page'),
    link.click({ modifiers: ['ControlOrMeta'] }),
  ])
  await expect(tab).toHaveURL(/\/p\/spring-launch#\d+$/)
  await tab.close()
  await expect(ada).toHaveURL(/inbox$/)
  // The answer was shown when it was sent and comes again with the list from the server; two
  // copies would fail here.
  await expect(boxes.getByText('Blue', { exact: true })).toHaveCount(1)
  await boxes.filter({ hasText: 'Cable' }).getByRole('button', { name: 'View' }).click()
  await expect(boxes.getByRole('textbox')).toHaveText('Two metres')

  const count = await boxes.count()
  await boxes.last().scrollIntoViewIfNeeded()
  // `nth` counts from zero, so with 20 boxes this is the 21st, which exists only if scrolling to
  // the end has loaded more.
  await expect(boxes.nth(count)).toBeAttached()
})
