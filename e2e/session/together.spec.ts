/*
 * Lets several people, or several tabs of one person, change the same things at the same time. One
 * side usually works in the browser while a colleague acts through the API, so the order of the
 * steps decides which side holds an old state. The tests cover conflicts over a text, access that
 * is taken away, changes that fall into the opening of a board, and drafts whose place disappears.
 * In each, typed words must not vanish silently, and the screen must end up with what the server
 * has.
 */
import type { Page } from '@playwright/test'
import type { Card, Project, ProjectMember } from '../../src/services/records'
import { expect, test } from '../fixture'
import { signIn } from './signIn'

const board = '/p/spring-launch'

test('words that a colleague has saved meanwhile are not replaced unseen', async ({ signInAs, askAs }) => {
  const page = await signInAs('ada', `${board}#1`)
  const notes = page.locator('.card-view').getByRole('group', { name: 'Notes', exact: true })
  const question = page.getByRole('dialog', { name: 'Somebody has changed this text meanwhile' })
  // The address of the page uses the number shown on the card, the API its id, so the one has to
  // be looked up by the other.
  const cards = await askAs<{ id: number; ref: number }[]>('ben', 'GET /projects/spring-launch/cards')
  const { id } = cards.find(({ ref }) => ref === 1)!

  await page.getByText('Details', { exact: true }).click()
  await notes.getByRole('button', { name: 'Edit' }).click()
  // One letter is enough for an unsaved change, and it has to exist before Ben saves his text.
  await notes.getByRole('textbox').press('x')
  await askAs('ben', `POST /cards/${id}/attributes/Notes`, { value: 'Written by Ben' })
  await askAs('ben', `PUT /cards/${id}`, { title: 'Ben was here' })
  // The title stands outside the editor, so it shows that news from Ben has reached the page
  // before Ada tries to save.
  await expect(page.getByRole('dialog')).toContainText('Ben was here')
  await notes.getByRole('textbox').press('Control+Enter')
  await expect(question).toContainText('Written by Ben')
  await question.getByRole('button', { name: 'Keep theirs' }).press('Enter')
  await expect(notes).toContainText('Written by Ben')
  // Keeping the text of the colleague doesn't throw away Ada's: hers stays as a draft.
  await expect(notes).toContainText('You have unsaved changes.')

  const title = page.locator('.card-title')
  await title.getByRole('button').click()
  await title.getByRole('textbox').fill('Ada was here')
  // Listens for the page's own request for the card, and begins before Ben's change sets it off.
  // Ada must save only after the page has heard of the new title, while her field is still open.
  const news = page.waitForResponse(`**/cards/${id}`)
  await askAs('ben', `PUT /cards/${id}`, { title: 'Ben is here' })
  await news
  await title.getByRole('textbox').press('Enter')
  await expect(question).toContainText('Ben is here')
  await question.getByRole('button', { name: 'Keep theirs' }).click()
  await expect(title).toHaveText('Ben is here')

  // Nothing announces what changes in an organisation.
  await page.goto('/#/o/acme#options')
  await page.getByRole('group', { name: 'Description:' }).getByRole('textbox').press('x')
  // Sent past the page, so its form still holds the old description. The conflict has to be
  // noticed when saving.
  await askAs('ada', 'PUT /organizations/acme', { description: 'Lamps for everybody' })
  await page.getByRole('button', { name: 'Save', exact: true }).first().click()
  await expect(question).toContainText('Lamps for everybody')
})

test('a card that a search has found is as its colleagues have left it, and follows them', async ({
  signInAs,
  askAs,
}) => {
  const page = await signInAs('ada', '/search?q=couriers')
  const tile = page.locator('.card-tile').getByText('Compare three couriers')
  const card = page.locator('.card-view')
  await expect(tile).toBeVisible()
  // Ben's search is needed for the ids, as the tile shows neither the card's nor the project's.
  const [{ id, project_id }] = await askAs<Card[]>('ben', 'GET /search?filters=couriers')
  // Changed after the search has drawn its tile, so opening the card has to bring something newer
  // than the result held.
  await askAs('ben', `POST /cards/${id}/attributes/Notes`, { value: 'Written by Ben' })
  await tile.click()
  await card.getByText('Details', { exact: true }).click()
  await expect(card.getByRole('group', { name: 'Notes', exact: true })).toContainText('Written by Ben')
  await askAs('ben', `PUT /cards/${id}`, { title: 'Ben was here' })
  await expect(card.getByRole('heading', { level: 1 })).toHaveText('Ben was here')
  await askAs('ben', `POST /projects/${project_id}/attributes`, {
    attributes: [{ name: 'New', type: 'text' }],
  })
  // Kept in a variable, so the value that is sent is also the one expected on the card.
  const params = { attr_id: 'New', value: 'Filled by a batch' }
  await askAs('ben', `POST /projects/${project_id}/batch`, {
    operation: 'set_attribute',
    params,
    card_ids: [id],
  })
  // The field was created after the card had been opened, so both the field and its value have to
  // arrive there.
  await expect(card.getByRole('group', { name: 'New', exact: true })).toContainText(params.value)
  await askAs('ben', `DELETE /cards/${id}`)
  await expect(page.getByRole('alertdialog')).toContainText('This card has been deleted')
  await expect(page.locator('.card-tile')).toHaveCount(0)
})

test('who is taken out of a workspace while the link is down no longer sees it, until let in again', async ({
  signInAs,
  askAs,
  request,
}) => {
  const page = await signInAs('farid', board)
  await expect(page.getByRole('article').first()).toBeVisible()
  const members = await askAs<ProjectMember[]>('ada', 'GET /projects/1/members')
  const { id, user } = members.find(({ user }) => user?.username === 'farid')!
  // Drops the open sockets and refuses new ones, so that no push can tell Farid of his removal
  // while it happens.
  await request.post('/test/sockets', { data: { drop: true, refuse: true } })
  await askAs('ada', `DELETE /projects/1/members/${id}`)
  await request.post('/test/sockets', { data: { refuse: false } })
  // Has a longer timeout, because the page first has to connect again and find out by itself.
  await expect(page.getByText('Not Authorized!')).toBeVisible({ timeout: 15_000 })
  await expect(page.getByRole('article')).toHaveCount(0)
  // Membership is ended by the id of the member entry but begun with the id of the user. The cards
  // must then return without a reload.
  await askAs('ada', 'POST /projects/1/members', { user_id: user!.id })
  await expect(page.getByRole('article').first()).toBeVisible()
})

test('what a colleague does while a board is opening is there when it is open', async ({
  signInAs,
  askAs,
}) => {
  // Starts on a board below, so the first round opens the main board from inside the running
  // application and the second from a fresh load.
  const page = await signInAs('ada', `${board}/1`)
  await expect(page.getByRole('article').first()).toBeVisible()
  const ways = {
    'from a board below': () => page.goto(`/#${board}`),
    'at a start': () => page.reload(),
  }
  for (const [way, open] of Object.entries(ways)) {
    // Matches addresses that end in /board or go on with a query. It is used once per round, so
    // later requests reach the server undisturbed.
    await page.route(
      /\/board(\?|$)/,
      async (route) => {
        // The answer is taken before Ben's changes and delivered after them. The page thus
        // receives an old board, and must add what was announced while it was waiting.
        const response = await route.fetch()
        await askAs('ben', 'PUT /cards/1/groups/1', { title: `Renamed ${way}` })
        await askAs('ben', 'POST /cards/1/children', { title: `Typed ${way}`, group_id: [1] })
        await route.fulfill({ response })
      },
      { times: 1 },
    )
    await open()
    const column = page.getByRole('region', { name: `Renamed ${way}`, exact: true })
    // Looks for the new card inside the renamed column, so both changes have to be there together.
    await expect(column.getByRole('article', { name: `Typed ${way}` })).toBeVisible()
  }
})

test('two tabs keep what each has changed in a view, and tell when a colleague has saved it', async ({
  page,
  context,
  askAs,
}) => {
  const filter = page.getByPlaceholder('Filter')
  await page.goto('/')
  await signIn(page, 'Ada Moreau')
  const second = await context.newPage()
  // Both tabs open the same saved view before one of them changes its filter.
  for (const tab of [page, second]) {
    await tab.goto(`/#${board}?view=5`)
    await expect(tab.getByRole('region', { name: 'Ideas', exact: true })).toBeVisible()
  }
  await filter.fill('lamp')
  await filter.press('Enter')
  await expect(page.getByRole('button', { name: 'Unsaved view' })).toBeVisible()
  await second.goto('/#/p/support-desk')
  await expect(second.getByRole('article').first()).toBeVisible()
  // The second tab has moved on to another board meanwhile. The reload shows that this didn't wipe
  // out the unsaved filter of the first.
  await page.reload()
  await expect(filter).toHaveValue('lamp')

  await askAs('ben', 'PUT /views/5', { filter: 'Lisbon' })
  await page.getByText('Two versions').click()
  await page.getByText('Discard changes').click()
  // Discarding leads to the filter that Ben saved, "Lisbon", and not to the one that the view had
  // when it was opened.
  await expect(filter).toHaveValue('Lisbon')
})

test('two tabs write one text: the newer words stay, and nothing that was sent comes back', async ({
  page,
  context,
}) => {
  await page.goto('/')
  await signIn(page, 'Ada Moreau')
  const second = await context.newPage()
  const notesIn = (tab: Page) => tab.locator('.card-view').getByRole('group', { name: 'Notes', exact: true })
  // Finds the editor by its composer and not by its group, so the same locator serves the notes
  // and, further down, the comment.
  const writing = (tab: Page) => tab.locator('.card-view .content-composer').getByRole('textbox')
  for (const tab of [page, second]) {
    await tab.bringToFront()
    await tab.goto(`/#${board}#1`)
    await tab.getByText('Details', { exact: true }).click()
    await notesIn(tab).getByRole('button', { name: 'Edit' }).click()
    // Puts the cursor behind the existing words, so that both tabs add to the end.
    await writing(tab).press('Control+End')
  }
  // Each goes on from the same words.
  await page.keyboard.type(' one')
  await second.keyboard.type(' two')
  // The second tab saves first. The first tab still holds " one", which began from the older text,
  // and is asked when it saves.
  await second.keyboard.press('Control+Enter')
  await expect(notesIn(second)).toContainText('two')
  await page.getByText('Details', { exact: true }).click()
  await notesIn(page).getByText('View', { exact: true }).click()
  await writing(page).press('Control+Enter')
  const question = page.getByRole('dialog', { name: 'Somebody has changed this text meanwhile' })
  await question.getByRole('button', { name: 'Keep theirs' }).click()
  // Drops the draft, so that what follows begins with the same saved text in both tabs.
  await notesIn(page).getByText('Discard', { exact: true }).click()

  // What is corrected in the middle of a draft isn't overwritten by the tab that it was begun in.
  await writing(page).press('Control+End')
  await page.keyboard.type(' tree lamps')
  await notesIn(second).getByText('View', { exact: true }).click()
  await writing(second).press('Control+End')
  // Steps back once for each of the nine characters of "ree lamps". The cursor then stands behind
  // the "t", and an "h" turns "tree" into "three".
  for (const _ of 'ree lamps') await second.keyboard.press('ArrowLeft')
  await second.keyboard.type('h')
  await expect(writing(page)).toContainText('three lamps')
  // Typed in the tab that began the draft. "three lamps!" can come out only if it goes on from the
  // corrected text and not from its own older one.
  await page.keyboard.type('!')
  await page.keyboard.press('Control+Enter')
  await expect(notesIn(page)).toContainText('three lamps!')

  for (const tab of [page, second]) await tab.locator('.card-view').getByText('Activity').click()
  await page.getByRole('button', { name: /^Write a comment/ }).click()
  await writing(page).pressSequentially('Half')
  // The second tab takes over the comment begun in the first, completes it and sends it.
  await second.getByText('Resume your comment editing').click()
  await writing(second).press('Control+End')
  await second.keyboard.type(' and whole')
  await second.keyboard.press('Control+Enter')
  // The first tab must let go of its half, or the comment that was sent could be sent again from
  // there.
  await expect(writing(page)).toHaveText('')
  await page.keyboard.press('Escape')

  await second.locator('.card-title').getByRole('button').click()
  // Left unsaved in the second tab while the first one signs out, so the warning has to know of
  // drafts in other tabs.
  await second.keyboard.type('Half a title')
  await page.goto('/#/dashboard')
  await page.getByRole('button', { name: 'Ada Moreau' }).click()
  await page.getByRole('button', { name: 'Logout' }).click()
  await expect(page.getByRole('alertdialog')).toContainText('Something that you have begun is not saved yet')
})

test('a field that a colleague renames stays on the cards, and keeps its new name', async ({
  signInAs,
  askAs,
}) => {
  const page = await signInAs('ada', board)
  const tile = page.getByRole('article', { name: 'Launch day' })
  const { id, attributes } = await askAs<Project>('ben', 'GET /projects/spring-launch')
  const date = attributes.find(({ name }) => name === 'Due date')!
  const field = page.locator('.card-view').getByRole('group', { name: 'Due date', exact: true })
  const options = page.getByRole('dialog', { name: 'Field options' })

  await tile.getByText('Launch day').click()
  await field.hover()
  await field.getByRole('button', { name: /options|settings/i }).click()
  await page.getByText('Options', { exact: true }).click()
  // Typed but not saved when Ben renames the field, so the open dialog still comes from the time
  // of the old name.
  await options.getByLabel('Description').fill('For the shops')
  // Sends the whole field as it was read, with just the name replaced.
  await askAs('ben', `PUT /projects/${id}/attributes/${date.id}`, { ...date, name: 'Deadline' })
  await expect(page.locator('.card-view').getByText('Deadline', { exact: true })).toBeVisible()
  // The date, written like "Mar 5", must remain on the tile although its field has another name
  // now.
  await expect(tile).toContainText(/[A-Z][a-z]{2} \d/)
  await options.getByRole('button', { name: 'Save' }).click()
  await expect(options).toBeHidden()
  const { attributes: saved } = await askAs<Project>('ben', 'GET /projects/spring-launch')
  // Both changes have to be in the same field: saving the description mustn't bring back the old
  // name.
  expect(saved).toContainEqual(expect.objectContaining({ name: 'Deadline', description: 'For the shops' }))
})

test('half-typed words outlive their column, their card and their workspace', async ({
  signInAs,
  openAs,
  askAs,
}) => {
  const page = await signInAs('ada', board)
  const ideas = page.getByRole('region', { name: 'Ideas', exact: true })
  await ideas.getByRole('button', { name: 'Add card' }).click()
  await page.keyboard.type('Half a thought')
  // Deletes the column in which Ada is typing, so the field disappears together with it.
  await askAs('ben', 'DELETE /cards/1/groups/1')
  const offer = page.getByRole('alertdialog')
  await expect(offer).toContainText('Half a thought')
  await offer.getByRole('button', { name: 'Copy' }).click()
  // Pasting into the filter shows that "Copy" really put the words on the clipboard. The filter is
  // emptied afterwards, so it can't hide the cards needed below.
  await page.getByPlaceholder('Filter').press('Control+v')
  await expect(page.getByPlaceholder('Filter')).toHaveValue('Half a thought')
  await page.getByPlaceholder('Filter').fill('')

  // A click on the heading turns it into a field, so the words typed next are a new name for the
  // column.
  await page.getByRole('heading', { name: 'In review', exact: true }).click()
  await page.keyboard.type('Half a name')
  await askAs('ben', 'DELETE /cards/1/groups/4')
  await expect(offer).toContainText('Half a name')
  await offer.getByRole('button', { name: 'Close' }).click()

  await page.getByRole('article', { name: 'Launch day' }).locator('.title').click()
  await page.getByRole('button', { name: /^Write a comment/ }).click()
  // Waits for the focus, since keys typed before would go elsewhere and leave no draft to rescue.
  await expect(page.locator('.content-composer [contenteditable]')).toBeFocused()
  await page.keyboard.type('Half an answer')
  const cards = await askAs<{ id: number; title: string }[]>('ben', 'GET /projects/spring-launch/cards')
  // The API wants the id, which is found by the title. The deletion takes away the card on which
  // the comment is being written.
  await askAs('ben', `DELETE /cards/${cards.find(({ title }) => title === 'Launch day')!.id}`)
  await expect(offer).toContainText('Half an answer')

  // Farid has a page of his own here. His membership ends while he writes, though the card itself
  // remains.
  const guest = await openAs('farid', `${board}#12`)
  await guest.getByRole('button', { name: /^Write a comment/ }).click()
  await expect(guest.locator('.content-composer [contenteditable]')).toBeFocused()
  await guest.keyboard.type('Half a farewell')
  const members = await askAs<{ id: number; user: { username: string } }[]>('ada', 'GET /projects/1/members')
  const { id } = members.find(({ user }) => user.username === 'farid')!
  await askAs('ada', `DELETE /projects/1/members/${id}`)
  // The words are offered although the workspace is already closed to him, and the card behind
  // them has to be gone.
  await expect(guest.getByRole('alertdialog')).toContainText('Half a farewell')
  await expect(guest.getByText('Not Authorized!')).toBeVisible()
  await expect(guest.locator('.card-view')).toHaveCount(0)
})
