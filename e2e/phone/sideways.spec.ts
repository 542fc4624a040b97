/*
 * Checks that the layout survives a phone being turned and its keyboard coming up. Both are
 * mimicked by resizing the viewport: swapped proportions for a turn, less height for a keyboard. A
 * turn also switches between layouts, and the tests wait for .panel-tab, which shows sideways and
 * is gone upright, before they type or measure again. The last two tests stay sideways and look at
 * long dialogs and at the strips beside a notch.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, phone, test } from '../fixture'

const upright = phone.viewport
const sideways = { width: 844, height: 390 }

test.use(phone)

const text = (page: Page) => page.locator('.content-composer [contenteditable]')

/**
 * keyboard.type sends its keys to whatever has the focus, so the editor must have it before the
 * first letter. It keeps the focus afterwards, and callers go on typing without another tap.
 */
async function write(page: Page, words: string): Promise<void> {
  await page.getByRole('button', { name: /^Write a comment/ }).tap()
  await expect(text(page)).toBeFocused()
  await page.keyboard.type(words)
}

// "above" is the height left over the keyboard. Held at 360 × 640, for instance, 288 pixels
// remain, so the keyboard takes 352.
for (const { held, above } of [
  { held: sideways, above: 175 },
  { held: { width: 360, height: 640 }, above: 288 },
  { held: { width: 320, height: 568 }, above: 288 },
]) {
  test(`${held.width} × ${held.height}: a keyboard leaves room for a comment and its button`, async ({
    page,
    signInAs,
  }) => {
    await page.setViewportSize(held)
    await signInAs('ada', '/p/spring-launch#1')
    // Each line break is typed as Enter, so the comment grows by nine lines and is not sent. Field
    // and button must then both fit completely into what the keyboard leaves, which is 175 pixels
    // in the tightest case.
    await write(page, 'Line\n'.repeat(9))
    await page.setViewportSize({ ...held, height: above })
    await expect(page.getByRole('button', { name: 'Comment', exact: true })).toBeInViewport({ ratio: 1 })
    await expect(text(page)).toBeInViewport({ ratio: 1 })
  })
}

test('sideways, a keyboard leaves room for the title of a new card', async ({ page, signInAs }) => {
  await page.setViewportSize(sideways)
  await signInAs('ada', '/p/spring-launch')
  await page.getByRole('button', { name: 'Add card' }).first().tap()
  await page.setViewportSize({ ...sideways, height: 175 })
  await expect(page.getByPlaceholder('Name your new card...')).toBeInViewport({ ratio: 1 })
})

test('a comment stays open while the phone is turned, beside the board too', async ({ page, signInAs }) => {
  await signInAs('ada', '/p/spring-launch#1')
  await write(page, 'Half thought')
  // Seven steps to the left put the caret just before "thought". "a " typed sideways and "good "
  // typed upright then make "Half a good thought", which comes out right only if text, focus and
  // caret outlive both turns.
  for (let letter = 0; letter < 'thought'.length; letter++) await page.keyboard.press('ArrowLeft')
  await page.setViewportSize(sideways)
  await expect(page.locator('.panel-tab').first()).toBeVisible()
  await page.keyboard.type('a ')
  await page.setViewportSize(upright)
  await expect(page.locator('.panel-tab')).toHaveCount(0)
  await page.keyboard.type('good ')
  await expect(text(page)).toHaveText('Half a good thought')

  await page.setViewportSize(sideways)
  await page.getByRole('button', { name: 'Dock to the right' }).tap()
  // Docking the card puts the comment aside as a draft. Resuming it must bring back the text with
  // the caret at its end, where the "!" lands after one more turn.
  await page.getByRole('button', { name: 'Resume your comment editing' }).tap()
  await expect(text(page)).toBeFocused()
  await page.setViewportSize(upright)
  await expect(page.locator('.panel-tab')).toHaveCount(0)
  await page.keyboard.type('!')
  await expect(text(page)).toHaveText('Half a good thought!')
})

test('so does a guide, which has no place on an upright phone otherwise', async ({ page, signInAs }) => {
  await signInAs('ada')
  // localStorage can be reached only from a page of the application's origin, so signing in comes
  // first.
  await page.evaluate(() => localStorage.removeItem('firstTimeVisit:1'))
  await page.goto('/#/p/spring-launch')
  const guide = page.getByRole('complementary', { name: 'Workspace guide' })
  const comments = page.getByRole('complementary', { name: 'Comments' })
  await expect(page.locator('.card-tile').first()).toBeVisible()
  await page.setViewportSize(sideways)
  await page.getByRole('button', { name: 'Project guide' }).tap()
  await guide.getByRole('button', { name: 'Edit' }).tap()
  await expect(text(page)).toBeFocused()
  await page.setViewportSize(upright)
  // There is no tap between the turn and the typing: the editor in the guide has to keep its focus
  // although the layout around it changes.
  await page.keyboard.type('Half a thought. ')
  await expect(text(page)).toContainText('Half a thought. ')
  await expect(guide).toBeInViewport({ ratio: 1 })
  await guide.getByRole('button', { name: 'Comments' }).tap()
  await comments.getByRole('button', { name: 'Close' }).tap()
  await expect(comments).toHaveCount(0)
})

test('what is read of a card stays in view while the phone is turned, and a new sub-card above the keyboard', async ({
  page,
  signInAs,
}) => {
  await signInAs('ada', '/p/spring-launch#1')
  const add = page.getByRole('button', { name: 'Add sub-card...' })
  // What comes later would push it away.
  await expect(page.locator('.activities-line').first()).toBeAttached()
  await add.scrollIntoViewIfNeeded()
  // Nobody turns a phone in the very frame in which they scroll.
  await expect(add).toBeInViewport({ ratio: 1 })
  for (const held of [sideways, upright]) {
    await page.setViewportSize(held)
    // The comparison is by identity and works because the loop runs over the very constants.
    // Sideways the tab must show and upright it must not, which also proves that the new layout is
    // there before the button is looked for.
    await expect(page.locator('.panel-tab').first()).toBeVisible({ visible: held === sideways })
    await expect(add).toBeInViewport({ ratio: 1 })
  }

  await add.tap()
  await page.setViewportSize({ ...upright, height: 440 })
  // The ratio lets up to 2% of the button lie outside the view.
  await expect(page.locator('.card-view-children .button.primary')).toBeInViewport({ ratio: 0.98 })
})

test('a field of a card stays where it was tapped when the keyboard comes', async ({ page, signInAs }) => {
  const withKeyboard = { ...upright, height: 464 }
  await signInAs('ada', '/p/spring-launch#1')
  // The last one was needed at the end of the card.
  await write(page, 'Done')
  await page.setViewportSize(withKeyboard)
  await page.getByRole('button', { name: 'Comment', exact: true }).tap()
  await page.setViewportSize(upright)

  const cost = page.locator('.card-view').getByRole('group', { name: 'Cost', exact: true })
  // scrollIntoView aligns the group with the top where it can. The keyboard takes its height from
  // below, so nothing forces the field to move.
  await cost.evaluate((field) => field.scrollIntoView())
  await cost.getByRole('button', { name: '2400' }).tap()
  const field = cost.getByRole('textbox')
  await expect(field).toBeFocused()
  const { y } = (await field.boundingBox())!
  await page.setViewportSize(withKeyboard)
  // The position from before the keyboard is the measure, and a shift of less than two pixels
  // passes. Polling gives the page time to settle after the resize.
  await expect.poll(async () => Math.abs((await field.boundingBox())!.y - y)).toBeLessThan(2)
  await page.setViewportSize(upright)
  await expect(field).toBeInViewport({ ratio: 1 })

  await page.locator('.card-title').tap()
  await page.setViewportSize(withKeyboard)
  await expect(page.getByRole('textbox', { name: 'Title' })).toBeInViewport({ ratio: 1 })
})

test('sideways, dialogs and calendars scroll to their end', async ({ page, signInAs }) => {
  await page.setViewportSize({ width: 568, height: 320 })
  const scrollTo = async (end: Locator) => {
    await end.waitFor()
    // The wheel scrolls what lies under the pointer. 284 is the middle of the 568 pixels of width,
    // and 250 lies in the lower part of the 320 of height, over the open dialog or calendar.
    await page.mouse.move(284, 250)
    // A list in the dialog comes to its own end first.
    await expect(async () => {
      await page.mouse.wheel(0, 500)
      await expect(end).toBeInViewport({ ratio: 0.9, timeout: 500 })
    }).toPass()
  }
  await signInAs('ada', '/p/spring-launch#settings')
  await scrollTo(page.getByRole('dialog').getByRole('button', { name: 'Archive' }))

  await page.goto('/#/p/spring-launch')
  await page.locator('.card-tile').first().click({ button: 'right' })
  await page.getByRole('button', { name: 'Move', exact: true }).click()
  await scrollTo(page.getByRole('dialog').getByRole('button', { name: 'Move', exact: true }))

  await page.goto('/#/p/spring-launch#1')
  await page.getByRole('group', { name: 'Due date' }).locator('.field-value').tap()
  await scrollTo(page.getByText('For several days, pick the first and the last.'))
})

test('sideways, the rail leads to everything, and a notch covers nothing to press', async ({
  page,
  context,
  signInAs,
}) => {
  await page.setViewportSize(sideways)
  const notch = 59
  const devtools = await context.newCDPSession(page)
  // Playwright has no option of its own for safe areas, so this goes through the DevTools
  // protocol, which ties the test to Chromium. Both sides get the inset, as a phone can be turned
  // either way.
  await devtools.send('Emulation.setSafeAreaInsetsOverride', { insets: { left: notch, right: notch } })
  await signInAs('ada')
  const add = page.getByRole('navigation', { name: 'Workspaces' }).getByRole('button', { name: 'Add' })
  await add.scrollIntoViewIfNeeded()
  await expect(add).toBeInViewport({ ratio: 1 })

  for (const [route, shows] of [
    ['/dashboard', '.project-tile'],
    ['/p/spring-launch', '.kanban .card-tile'],
    ['/p/spring-launch#1', '.card-body'],
    ['/p/spring-launch#settings', '.panel-body'],
  ]) {
    await page.goto(`/#${route}`)
    await expect(page.locator(shows).first()).toBeVisible()
    const covered = await page.evaluate((notch) => {
      // The samples lie two pixels inside the covered strips: at a width of 844, x is 57 and 787.
      // Going down, the array's length of 390 / 4 is cut to 97, so y runs from 0 to 384 in steps
      // of 4. closest() climbs from an icon or a label to the control around it, and points
      // without one add nothing to the list.
      const edges = [notch - 2, innerWidth - notch + 2]
      const heights = Array.from({ length: innerHeight / 4 }, (_, index) => index * 4)
      return edges.flatMap((x) =>
        heights.flatMap((y) => document.elementFromPoint(x, y)?.closest('a, button, input')?.outerHTML ?? []),
      )
    }, notch)
    // The route serves as the message, so a failure names the view, and the list holds the markup
    // of the controls found.
    expect(covered, route).toEqual([])
  }
})
