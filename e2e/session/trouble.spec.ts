/*
 * Puts the web client through failing requests and lost connections, and checks that it says so,
 * offers a way on and does not pass missing data off as empty. A test typically posts a rule to
 * `/test/rules` that makes matching paths fail, drives a signed-in page, and takes the rule back
 * to watch the page recover. The order decides what is hit: a rule posted before `signInAs` meets
 * the first load, one posted after it meets a reload or a later action.
 */
import { expect, phone, test } from '../fixture'
import type { BoardPayload } from '../../src/services/records'

test.use(phone)

test('a choice that the server refuses does not look saved', async ({ signInAs, request }) => {
  const page = await signInAs('ada', '/account')
  const box = page.getByRole('checkbox', { name: 'Receive email notifications' })
  await expect(box).toBeChecked()
  // The rule names POST, so reading `/me` still works and only the save is refused.
  await request.post('/test/rules', { data: { path: '/me', method: 'POST', status: 403, error: 'Not now' } })
  await box.tap()
  await page.getByRole('alertdialog', { name: 'Not now' }).getByRole('button').tap()
  // The tap would have cleared the box. Finding it checked after the message is closed means that
  // the refused change was taken back.
  await expect(box).toBeChecked()
})

test('a start that failed is tried again, however the message is closed', async ({ signInAs, request }) => {
  await request.post('/test/rules', { data: { path: '/config', status: 500 } })
  const page = await signInAs('ada', '/dashboard')
  await expect(page.getByRole('alertdialog', { name: 'Morvane cannot be loaded' })).toBeVisible()
  // The rule has to go before Escape is pressed: closing the message starts the next try, which
  // would otherwise meet the same 500.
  await request.delete('/test/rules')
  await page.keyboard.press('Escape')
  await expect(page.getByRole('main').getByText('Band rehearsals').first()).toBeVisible()
})

test('a start with a moment of trouble catches up', async ({ signInAs, askAs, request }) => {
  const page = await signInAs('ada', '/dashboard')
  await expect(page.getByRole('main').getByText('Band rehearsals').first()).toBeVisible()
  await askAs('ada', 'POST /projects', { title: 'Made elsewhere' })
  // This rule is not taken back, so the new project has to appear while `/config` goes on
  // answering 502.
  await request.post('/test/rules', { data: { path: '/config', status: 502 } })
  await page.reload()
  await expect(page.getByRole('main').getByText('Made elsewhere')).toBeVisible()
})

test('what cannot be had offline is not called empty, and comes with the connection', async ({
  signInAs,
  askAs,
  context,
  request,
}) => {
  const { views } = await askAs<BoardPayload>('ada', 'GET /projects/spring-launch/board')
  // The address takes the id of the view, not its name. A board without this view throws at the
  // destructuring, before a page is opened.
  const { id } = views!.find(({ name }) => name === 'What happened')!
  await request.post('/test/rules', {
    data: ['/activities', '/webhooks'].map((path) => ({ path, status: 403 })),
  })
  const page = await signInAs('ada', `/p/spring-launch?view=${id}#settings`)
  await page.getByRole('button', { name: 'Webhooks', exact: true }).tap()
  const failure = page.getByRole('dialog').getByText('This could not be loaded.')
  await expect(failure).toBeVisible()

  await context.setOffline(true)
  // Two places had failed, the view and the webhooks in the dialog, and both have to change their
  // text.
  await expect(page.getByText('Not available while offline')).toHaveCount(2)
  // Deleted while still offline, so that the first requests after the connection returns can
  // succeed. Nothing is tapped from here on: the connection alone has to bring the content.
  await request.delete('/test/rules')
  await context.setOffline(false)
  await expect(page.getByText('Two offers are in')).toBeAttached()
  await expect(failure).toBeHidden()
})

test('a conversation that failed to come is not called empty', async ({ signInAs, request }) => {
  await request.post('/test/rules', { data: { path: '/stream', status: 403 } })
  const page = await signInAs('ada', '/p/spring-launch#1')
  const stream = page.locator('.card-view-stream')
  await expect(stream).toContainText('This could not be loaded.')
  await expect(stream).not.toContainText('No items')
  const retry = stream.getByRole('button', { name: 'Try again' })
  await expect(retry).toBeVisible()
  await request.delete('/test/rules')
  // News of the card may have it loaded before.
  await retry.tap({ timeout: 5000 }).catch(() => {})
  await expect(stream).toContainText('who decides about the price for Spain?')
  // Looks at the whole page and not just the stream, so no other part of the card may keep its
  // failure.
  await expect(page.getByText('This could not be loaded.')).toHaveCount(0)
})

test('a picker whose choices failed to come says so', async ({ signInAs, request }) => {
  await request.post('/test/rules', { data: { path: '/choices', status: 502 } })
  const page = await signInAs('ada', '/p/spring-launch#1')
  await page.locator('.attribute-type-members').tap()
  const menu = page.locator('.drop')
  await expect(menu).toContainText('This could not be loaded.')
  await request.delete('/test/rules')
  // The retry sits in the open menu, and the names have to arrive there without the picker being
  // opened again.
  await menu.getByRole('button', { name: 'Try again' }).tap()
  await expect(menu.getByRole('button', { name: 'Ada Moreau' })).toBeVisible()
})

test('a dashboard whose workspaces failed to come says so', async ({ signInAs, request }) => {
  await request.post('/test/rules', { data: { path: '/projects/grouped', status: 403 } })
  const page = await signInAs('ada', '/dashboard')
  const again = page.getByRole('button', { name: 'Try again' })
  await expect(again).toBeVisible()
  await request.delete('/test/rules')
  await again.tap()
  await expect(page.getByRole('main').getByText('Band rehearsals').first()).toBeVisible()
  await expect(again).toBeHidden()
})

test('a server in trouble is not asked without end', async ({ signInAs, request }) => {
  const page = await signInAs('ada', '/dashboard')
  await expect(page.getByRole('main').getByText('Band rehearsals').first()).toBeVisible()
  await request.post('/test/rules', { data: { path: '/api/', status: 500 } })
  let asked = 0
  // Attached before the reload, so that the first request for `/me` is counted too. `void` drops
  // the value of the expression, which only serves to count.
  page.on('request', (call) => void (call.url().endsWith('/me') && asked++))
  await page.reload()
  await expect(page.getByText('Cannot connect to Morvane servers')).toBeVisible()
  // What must not happen has no sign to wait for.
  await page.waitForTimeout(2000)
  // Up to five requests pass. A client that retried every 100 ms would be far beyond that after
  // two seconds.
  expect(asked).toBeLessThan(6)
  await request.delete('/test/rules')
  // The notice has to go without a reload or a tap, so a client that simply gave up asking would
  // fail here.
  await expect(page.getByText('Cannot connect to Morvane servers')).toBeHidden()
})

test('a card that the address names opens whole in a tunnel', async ({ signInAs, context }) => {
  const page = await signInAs('ada', '/p/spring-launch')
  const tile = page.getByRole('article', { name: 'Lend lamps to libraries?' })
  // The code of the card view has come before the tunnel.
  await tile.tap()
  await page.getByRole('button', { name: 'Back' }).tap()
  await expect(page.getByRole('dialog')).toBeHidden()
  await context.setOffline(true)
  await page.getByText('You are offline').waitFor()
  // Setting the hash changes the route without loading a document, so the code already in the page
  // has to show the card.
  await page.evaluate(() => (location.hash = '#/p/spring-launch#1'))
  await expect(page.getByRole('heading', { name: 'Product page for the Halo lamp' })).toBeVisible()
  await expect(page.getByText('6 comments are not available offline.')).toBeVisible()
})
