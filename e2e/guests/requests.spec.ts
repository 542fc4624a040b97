/*
 * Follows forms from both sides: the member who builds or fills them at a desk, and the stranger
 * who sends them from a phone. The journeys cover answers that must survive leaving the form,
 * reloading and failed sending, then the way of a request to a card and of a comment back to the
 * stranger. `page` is the stranger's phone throughout, while `openAs` gives Ada a browser of her
 * own. Rules set on the test server or on a route make it fail or wait at chosen moments.
 */
import type { Card, Project, RequestForm } from '../../src/services/records'
import { expect, phone, test } from '../fixture'

test.use(phone)

/**
 * Gives Ada's browser a wide window without touch, in contrast to the phone that `page` uses.
 */
const desk = { viewport: { width: 1280, height: 800 }, isMobile: false, hasTouch: false }

test('answers wait in their form until they have arrived, also when "Back" leads from it to the list', async ({
  openAs,
}) => {
  const ada = await openAs('ada', '/p/support-desk', desk)
  const view = (name: string) => ada.getByRole('button', { name, exact: true })
  const answer = ada.getByRole('textbox', { name: 'What happened?' })
  await view('Bug report').click()
  await answer.fill('It hums')
  await view('Board').click()
  // The form must be gone first, so that the value checked next was brought back and not merely
  // left on the screen.
  await expect(answer).toBeHidden()
  await view('Bug report').click()
  await expect(answer).toHaveValue('It hums')

  await view('Forms').click()
  // Restricted to the main area, as `view('Bug report')` finds a button with the same words.
  const form = ada.getByRole('main').getByText('Bug report')
  await form.click()
  await expect(answer).toHaveValue('It hums')
  await ada.goBack()
  await expect(answer).toBeHidden()
  await expect(form).toBeVisible()
  await ada.goForward()
  await expect(answer).toHaveValue('It hums')

  // Holds back whatever is sent to the forms until `answerRequest` is called. The promise runs its
  // function at once, so `answerRequest` is already the real resolver when the route is set. This
  // leaves time to go away from the form and return while it is still being sent.
  let answerRequest = () => {}
  const isAnswered = new Promise<void>((resolve) => (answerRequest = resolve))
  await ada.route('**/request-forms/**', (sent) => isAnswered.then(() => sent.continue()))
  await view('Bug report').click()
  await ada.getByPlaceholder('Enter email').fill('ada@example.com')
  await view('Submit').click()
  await view('Board').click()
  await view('Bug report').click()
  // The form was left and opened again during sending, and must still know that it is under way
  // and keep its answers.
  await expect(view('Submitting...')).toBeVisible()
  await expect(answer).toHaveValue('It hums')
  answerRequest()
  await expect(ada.getByRole('alertdialog')).toContainText('successfully submitted')
  // The answers are dropped only now that the server has accepted them.
  await expect(answer).toHaveValue('')
})

test('answers outlive a tab that the phone ended, and a tunnel in which nothing can arrive', async ({
  page,
  context,
}) => {
  await page.goto('/f/bug-report')
  await page.getByRole('textbox', { name: 'What happened?' }).fill('It hums')
  // A reload discards the page's memory, as the end of a tab does, so the answer has to come from
  // storage.
  await page.reload()
  await expect(page.getByRole('textbox', { name: 'What happened?' })).toHaveValue('It hums')
  await page.getByPlaceholder('Enter email').fill('mia@example.com')
  await context.setOffline(true)
  // The failed attempt must leave the form usable: the second tap, with the connection back, sends
  // the same answers without any being filled in again.
  await page.getByRole('button', { name: 'Submit' }).tap()
  await expect(page.getByRole('alertdialog')).toContainText('You are offline')
  await page.getByRole('button', { name: 'OK' }).tap()
  await context.setOffline(false)
  await page.getByRole('button', { name: 'Submit' }).tap()
  await expect(page).toHaveURL(/\/r\//)
  await expect(page.getByText('successfully submitted')).toBeVisible()
  await expect(page.getByText('confirmation email'), 'this form sends none').toBeHidden()
})

test('a stranger sends a form that a member built, and hears back', async ({
  page,
  askAs,
  openAs,
  request,
}) => {
  const texts = ['Campaign', 'Site'].map((name) => ({ name, type: 'text' }))
  // The two fields are added before Ada opens the board, and serve further down as targets for
  // what the form captures.
  await askAs('ada', 'POST /projects/1/attributes', { attributes: texts })
  const ada = await openAs('ada', '/p/spring-launch', {
    ...desk,
    permissions: ['clipboard-read', 'clipboard-write'],
  })
  // Kept for the way back, once the form's link has been copied.
  const board = ada.url()
  await ada.getByText('Forms', { exact: true }).click()
  await ada.getByRole('button', { name: 'Create new form' }).click()
  await ada.getByLabel('Form title').fill('Lamp wishes')
  for (const name of ['Title', 'Attachments']) {
    await ada.getByRole('button', { name: 'Add new field' }).click()
    await ada.getByRole('button', { name, exact: true }).click()
  }
  const attachments = ada.getByRole('group', { name: 'Field mapped to Attachments' })
  // Moves the field by keyboard alone. Attachments was added second and has to end up before
  // Title, which the list of patterns checks in both order and number.
  await attachments.getByRole('button', { name: 'Move' }).press('Enter')
  await ada.getByRole('button', { name: 'Move up' }).press('Enter')
  await expect(ada.locator('.form-field-settings > header')).toHaveText([/Attachments/, /Title/])
  await ada.keyboard.press('Escape')
  // Each row has the menu entry, the label of the captured value and the field that receives it.
  // The campaign from the address thus goes to "Campaign", and the page the visitor came from to
  // "Site".
  for (const [entry, label, target] of [
    ['Capture utm_source parameter', 'UTM source', 'Campaign'],
    ['Capture referrer', 'referrer', 'Site'],
  ]) {
    await ada.getByRole('button', { name: 'Add new field' }).click()
    await ada.getByRole('button', { name: 'Dynamic fields' }).click()
    await ada.getByRole('button', { name: entry }).click()
    await ada.getByRole('combobox', { name: `value of ${label}` }).selectOption(target)
  }
  await ada.getByLabel('Provide a tracking page for the submitter').check()
  await ada.getByRole('button', { name: /^Advanced options/ }).click()
  await ada.getByLabel('Submitter must provide an email address').check()
  await ada.getByLabel('Create the card in the following group:').selectOption({ label: 'Ideas' })
  await ada.getByRole('button', { name: 'Create', exact: true }).click()
  await ada.getByRole('article', { name: 'Lamp wishes' }).getByRole('button', { name: 'Copy link' }).click()
  // Reading the clipboard needs the permission that Ada's browser was given when it was opened.
  const address = await ada.evaluate(() => navigator.clipboard.readText())
  await ada.goto(board)

  // Collects the addresses that answer 404 from the first navigation on. Only `page` is watched,
  // not its twin or Ada's browser.
  const missing: string[] = []
  page.on('response', (answer) => void (answer.status() === 404 && missing.push(answer.url())))
  const site = 'http://lamps.example/'
  const body = `<a href="${address}?utm_source=newsletter">Wishes</a>`
  // The route answers for this site itself, so it needs no server. The stranger has to arrive by a
  // click on its link, since opening the form directly would give no referrer to capture.
  await page.route(site, (route) => route.fulfill({ contentType: 'text/html', body }))
  await page.goto(site)
  await page.getByRole('link').click()
  const submit = page.getByRole('button', { name: 'Submit' })
  // Submits and expects a refusal with this text. It waits until the dialog is gone, so that the
  // next call can't be satisfied by the message of the previous one.
  async function isTold(text: string): Promise<void> {
    await submit.click()
    await expect(page.getByRole('alertdialog')).toContainText(text)
    await page.getByRole('button', { name: 'OK' }).click()
    await expect(page.getByRole('alertdialog')).toBeHidden()
  }
  await isTold('Missing email address')
  await page.getByLabel('Your email').fill('jo@example.com')
  await page.getByRole('button', { name: 'Attach files' }).click()
  const file = { name: 'wish.txt', mimeType: 'text/plain', buffer: Buffer.from('Green, please') }
  await page.locator('.attribute-type-files-editor input[type=file]').setInputFiles(file)
  await isTold('Missing required field: Title')
  // The attached file, not only typed text, has to come back after a reload.
  await page.reload()
  await expect(page.getByText('wish.txt')).toBeVisible()
  const duplicated = page.waitForEvent('popup')
  // Opens the same address in a second tab from within the page. The twin has to show the draft's
  // file now, and again at the end, after the first tab has sent its request.
  await page.evaluate(() => void open(location.href))
  const twin = await duplicated
  await expect(twin.getByText('wish.txt')).toBeVisible()
  await page.getByRole('textbox', { name: 'Title' }).fill('A green lamp')

  // Takes the last form in the list, which has to be the one Ada has just built.
  const [form] = (await askAs<RequestForm[]>('ada', 'GET /projects/1/request-forms')).slice(-1)
  const { attributes } = await askAs<Project>('ada', 'GET /projects/1')
  const attribute_id = attributes.find(({ name }) => name === 'Site')!.id
  const asked = { type: 'attribute', label: 'Colour', required: true, attribute_id }
  // Adds a required field while the stranger has the form open. The existing fields are sent along
  // with the new one. The page isn't reloaded, so it learns of the field when it submits, and must
  // ask for it without losing the title.
  await askAs('ada', `PUT /projects/1/request-forms/${form.id}`, { fields: [...form.fields, asked] })
  await isTold('Missing required field: Colour')
  await page.getByRole('textbox', { name: 'Colour' }).fill('Green')
  await expect(page.getByRole('textbox', { name: 'Title' })).toHaveValue('A green lamp')

  const rule = { path: '/request-forms/', method: 'POST' }
  // A refusal with a text of its own is shown in those words. The rule has to be deleted before
  // the next one is set, or it would go on refusing.
  await request.post('/test/rules', { data: { ...rule, status: 400, error: 'Not now' } })
  await isTold('Not now')
  await request.delete('/test/rules')
  // Fails once only, so the next attempt gets through. After a 504 it's unknown whether the
  // request arrived, which is why the page then asks before sending again.
  await request.post('/test/rules', { data: { ...rule, times: 1, status: 504 } })
  await isTold('Your request may have arrived')
  // Counting starts after the refused attempts, so only what the double click and "Send again"
  // cause is included. `Number` turns a match into 1 and anything else into 0.
  let sent = 0
  page.on(
    'request',
    (call) => void (sent += Number(call.method() === 'POST' && call.url().includes(rule.path))),
  )
  // Both clicks happen within one call in the page, leaving no pause between them as two
  // Playwright clicks would. They must still lead to a single request.
  await submit.evaluate((button: HTMLElement) => [button.click(), button.click()])
  await page.getByRole('button', { name: 'Send again' }).click()
  await expect(page.getByText('Your request has been successfully submitted.')).toBeVisible()
  await expect(page.getByText('wish.txt')).toBeVisible()
  expect(sent).toBe(1)
  expect(missing).toEqual([])

  await ada.getByText('A green lamp').click()
  // "newsletter" came from the link's address and `site` from the referrer, so both captured
  // values have reached the card.
  for (const captured of ['newsletter', site]) await expect(ada.getByText(captured)).toBeVisible()
  await ada.getByRole('button', { name: /^Write a comment/ }).click()
  await expect(ada.locator('.content-composer [contenteditable]')).toBeFocused()
  await ada.keyboard.type('Green it is')
  await ada.getByLabel('Show in request').check()
  // Waiting starts before the click, and the stranger reloads only after the answer, as the
  // comment might otherwise not be there yet.
  const posted = ada.waitForResponse((answer) => answer.url().endsWith('/comments'))
  await ada.getByRole('button', { name: 'Comment', exact: true }).click()
  await posted

  await page.reload()
  await expect(page.getByText('Green it is')).toBeVisible()
  await twin.reload()
  await expect(twin.getByText('wish.txt')).toBeVisible()
})

test('who has to sign in for a page finds a button there, as browsers block a window that opens by itself', async ({
  page,
  askAs,
  request,
}) => {
  // Acts like a popup blocker: `open` gives null until the first click. The listener runs in the
  // capture phase, so the real function is back before a handler on the button itself calls it.
  await page.addInitScript(() => {
    const open = window.open.bind(window)
    window.open = () => null
    addEventListener('click', () => (window.open = open), true)
  })
  const cards = await askAs<Card[]>('ada', 'GET /projects/support-desk/cards')
  const { token } = cards.find(({ from_request }) => from_request)!.from_request!
  // Refuses this request a single time, so that the page asks for a sign-in and can then load it
  // after Ada has signed in.
  await request.post('/test/rules', { data: { path: `/requests/${token}`, status: 401, times: 1 } })
  const login = page.getByRole('button', { name: 'Login' })
  await page.goto('/f/ask-us-anything')
  await expect(login).toBeVisible()
  await page.goto(`/r/${token}`)
  const signInWindow = page.waitForEvent('popup')
  await login.click()
  await (await signInWindow).getByRole('button', { name: 'Ada Moreau' }).click()
  await expect(page.getByRole('heading', { name: 'Bug report' })).toBeVisible()
})
