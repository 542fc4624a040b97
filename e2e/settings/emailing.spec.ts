/*
 * Walks one template through a workspace's emailing settings, first past a refused save, then past
 * one whose answer is lost, and has it sent by hand and by an automation. The browser does what a
 * person would, `request` plants each failure in the local server, and `askAs` adds by API the
 * card that starts the automation. Each step needs what the one before has stored, and the outbox
 * at the end shows what was sent.
 */
import type { CardGroup, Project } from '../../src/services/records'
import { expect, test } from '../fixture'

test('a template keeps its markers and files through a failed save, and is sent by a test and an automation', async ({
  page,
  signInAs,
  askAs,
  request,
}) => {
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const inRow = (row: string, name: string) =>
    page.getByRole('group', { name: row, exact: true }).getByRole('button', { name })
  // Takes the last match, since a menu opened from another one comes later in the page.
  const choose = (name: string) => page.locator('.drop').getByRole('button', { name }).last().click()
  const attach = (...names: string[]) =>
    page
      .locator('.attachments-field [type=file]')
      .setInputFiles(names.map((name) => ({ name, mimeType: 'text/plain', buffer: Buffer.from(name) })))
  const alert = page.getByRole('alertdialog')

  const markers = [['Due date', 'Due *date* [x]']]
  // Only the first request for markers gets this answer. Its asterisks and brackets mean something
  // in Markdown, so they show whether a marker comes through the editor unchanged.
  await page.route('**/template-markers', (route) => route.fulfill({ json: markers }), { times: 1 })
  await signInAs('ada', '/p/support-desk#settings')
  await button('Emailing').click()
  await page.getByRole('dialog').getByRole('button', { name: 'Add' }).click()
  await page.getByLabel('Name:', { exact: true }).fill('Welcome')
  await page.getByLabel('Subject:').fill('About {{title}}')
  await button('Insert template marker').click()
  await choose('Due date')
  // Nothing is clicked before typing, so the caret has to be back in the text, right behind the
  // inserted marker.
  await page.keyboard.type(" is {{it's -- near}}")
  await attach('a.txt', 'b.txt', 'c.txt')
  await expect(button('Send test')).toBeHidden()

  // The rule is used up by the first save. The second one passes with nothing typed again, so what
  // is stored is what the form kept.
  await request.post('/test/rules', { data: { path: '/email-templates', times: 1, status: 400 } })
  await button('Save').click()
  await alert.getByRole('button').click()
  await button('Save').click()

  await inRow('Welcome', 'Edit').click()
  await button('Markdown').click()
  const body = page.getByRole('textbox', { name: 'Body:' })
  await expect(body).toHaveValue("{{Due *date* [x]}} is {{it's -- near}}")
  await body.fill('We are on it.\n\nSoon.')
  // Of a, b and c only c stays, and d joins it: the mail must carry c.txt and d.txt.
  await inRow('a.txt', 'Delete').click()
  await inRow('b.txt', 'Delete').click()
  await attach('d.txt')
  // It has arrived, and is found as it was sent.
  await request.post('/test/rules', {
    data: { path: '/email-templates', method: 'PUT', times: 1, loseAnswer: 502 },
  })
  await button('Save').click()

  await inRow('Welcome', 'Edit').click()
  await button('Send test').click()
  await alert.getByRole('textbox').fill('me@example.com')
  await page.keyboard.press('Enter')
  await alert.getByText('Email sent').waitFor()
  await page.keyboard.press('Enter')
  await button('Close').click()

  await button('Settings: Solved').click()
  for (const name of ['Automations', 'Add automated action', 'Send an email']) await choose(name)
  await page.getByRole('group', { name: 'Template' }).getByRole('combobox').selectOption('Welcome')
  await page.getByRole('group', { name: 'Recipient' }).getByRole('textbox').fill('desk@example.com')
  await choose('Save')
  await expect(button('Send “Welcome” to desk@example.com')).toBeVisible()

  const board = (await askAs<Project>('ada', 'GET /projects/support-desk')).top_level_card_id
  const groups = await askAs<CardGroup[]>('ada', `GET /cards/${board}/groups`)
  const group_id = groups.find(({ title }) => title === 'Solved')!.id
  await askAs('ada', `POST /cards/${board}/children`, { title: 'Lamp', group_id })

  await page.goto('/outbox')
  const emails = page.getByRole('article')
  // The list must hold exactly these two, the automation's mail above the earlier test.
  // `{{title}}` has become the card's title, Lamp.
  await expect(emails).toHaveText([/About Lamp.*To: desk@example.com/, /To: me@example.com\s*We are on it/])
  await expect(emails.last().getByRole('link')).toHaveText(['c.txt', 'd.txt'])
})
