/*
 * Follows one shared view through the life of its link: Ada creates it through the API, strangers
 * and members open it, and the closing lines withdraw it. The steps share the `board` path and run
 * in order, so the `DELETE` has to stay last or the earlier visits would find a dead link. Nobody
 * is signed in on `page` here, so it plays the visitor, while `openAs` gives a page that belongs
 * to a named user.
 */
import type { BoardPayload, Card } from '../../src/services/records'
import { expect, test } from '../fixture'

test('a link shows its view to strangers, leads members to the board, and can be withdrawn', async ({
  page,
  askAs,
  openAs,
}) => {
  const boardOf = (slug: string) => askAs<BoardPayload>('ada', `GET /projects/${slug}/board`)
  const launch = await boardOf('spring-launch')
  // The API wants the view's numeric id, so the name is looked up in the board that was loaded
  // before. A name without a view fails right here on `.id`, before anything is shared.
  async function share(name: string, { id: project_id, views } = launch) {
    const object_id = views!.find((view) => view.name === name)!.id
    const { token } = await askAs<{ token: string }>('ada', 'POST /share', {
      project_id,
      object_type: 'view',
      object_id,
    })
    // One path serves twice: behind `/#` it is the address of the page, and behind `DELETE ` it is
    // the API call that ends the sharing.
    return `/share/${token}` as const
  }
  const board = await share('Board')

  await test.step('a visitor reads, and is refused nothing that the page asks for', async () => {
    const refused: string[] = []
    // Listening starts before the first `goto`, otherwise the earliest answers would be missed.
    // The lookahead leaves out addresses that go on with `1.0/me`; a 403 for `/api/1.0/cards/5`
    // would be collected.
    page.on('response', (answer) => {
      if (answer.status() >= 400 && /\/api\/(?!1\.0\/me)/.test(answer.url())) refused.push(answer.url())
    })
    await page.goto(`/#${board}`)
    await expect(page.getByRole('heading', { name: 'Board from Spring launch' })).toBeVisible()
    await page.getByText('Product page for the Halo lamp').click()
    await expect(page.getByText('The pictures are in the shared folder').first()).toBeVisible()
    // A count of zero also holds on an empty page, so this comes after the text of the card is
    // visible.
    await expect(page.getByRole('textbox')).toHaveCount(0)
    for (const [name, text] of [
      ['Everything', 'Write the headline'],
      ['Road to launch', 'Order 400 sample boxes'],
      ['How far are we?', 'Order 400 sample boxes'],
      ['What happened', 'Two offers are in'],
      ['Hours', 'Total over the period'],
      ['Files', 'Data sheet.pdf'],
    ]) {
      await page.goto(`/#${await share(name)}`)
      await expect(page.getByRole('heading', { name: `${name} from Spring launch` })).toBeVisible()
      await expect(page.getByText(text).first()).toBeVisible()
    }
    // The second argument replaces the default `launch`, so the view named Board is looked up in
    // another workspace.
    await page.goto(`/#${await share('Board', await boardOf('brand-refresh'))}`)
    await page.getByText('Product page for the Halo lamp').click()
    await expect(page.getByText('Time needed'), 'the fields of a mirror from elsewhere').toBeVisible()
    expect(refused).toEqual([])
  })

  await test.step('a member lands on the board', async () => {
    await expect(await openAs('ben', board)).toHaveURL(/\/p\/spring-launch\?view=\d+/)
  })

  await test.step('a shared card says so, also to those who may not share it', async () => {
    // The address `#13` below uses the card's `ref`, but sharing takes its `id`, so the one is
    // translated into the other.
    const { id: object_id } = (await askAs<Card[]>('ada', 'GET /projects/1/cards')).find(
      ({ ref }) => ref === 13,
    )!
    await askAs('ada', 'POST /share', { project_id: 1, object_type: 'card', object_id })
    const mark = { name: 'This card is being shared using a link' }
    const ada = await openAs('ada', '/p/spring-launch#13')
    // Both users see a mark with the same name; only the role differs, a button for Ada and a
    // plain image for Farid.
    await expect(ada.getByRole('button', mark)).toBeVisible()
    const farid = await openAs('farid', '/p/spring-launch#13')
    await expect(farid.getByRole('img', mark)).toBeVisible()
  })

  await test.step('somebody else keeps their own workspaces, and gets no other', async () => {
    const nora = await openAs('nora', board)
    await expect(nora.getByText('Lend lamps to libraries?')).toBeVisible()
    await nora.goto('/#/dashboard')
    await expect(nora.getByText('Editorial calendar').first()).toBeVisible()
    // The wait for "Editorial calendar" above makes sure that the list has arrived before an
    // absence is checked.
    await expect(nora.getByText('Spring launch')).toHaveCount(0)
    await nora.goto('/#/p/editorial-calendar')
    await expect(nora.locator('.kanban-column .card-tile').first()).toBeVisible()
  })

  await askAs('ada', `DELETE ${board}`)
  // The withdrawn link and a token that this test never received must end at the same message.
  for (const path of [`/#${board}`, '/share/signed.by-the.server']) {
    await page.goto(path)
    await expect(page.getByText('This link is wrong, or it is no longer shared.')).toBeVisible()
  }
})
