/*
 * Follows Hugo, a super administrator, through one long session: he changes users in bulk, edits
 * single ones, acts as Ben and returns to himself. The steps share one page and must run in order:
 * the filter of the first supplies the row for the second, the form opened in the third holds the
 * button for the fourth, and the card typed in the fifth is counted at the end. `askAs` checks the
 * server or plays a second administrator, and `kept` shows whose data the browser holds.
 */
import { expect, test } from '../fixture'

interface Listing {
  results: { id: number }[]
}

test('a super administrator looks after users, acts as one of them and comes back', async ({
  askAs,
  context,
  page,
  signInAs,
}) => {
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const rows = page.getByRole('row').filter({ has: page.getByRole('checkbox') })
  // Turns the whole local storage into one string, so a search for an email covers every key.
  const kept = () => page.evaluate(() => JSON.stringify(localStorage))
  await signInAs('hugo', '/admin#users')

  await test.step('a bulk action reaches the ticked rows of a filtered, sorted page', async () => {
    await page.getByRole('searchbox').fill('zoe. !disabled')
    await expect(rows.first()).toContainText('zoe.')
    await button('#ID').click()
    await button('Next page').click()
    // Repeats the filter, order and page chosen by hand above, so that `results[1]` and
    // `results[4]` are the second and fifth rows on screen.
    const query = 'filter=zoe.%20!disabled&sort_by=id&sort_asc=false&page=2'
    const { results } = await askAs<Listing>('hugo', `GET /admin/users?${query}`)
    const ids = [results[1].id, results[4].id]
    for (const id of ids) await page.getByRole('checkbox', { name: `Select #${id}`, exact: true }).click()
    await button('Make admin').click()
    await expect(button('Make admin')).toBeHidden()
    await expect(rows.nth(4)).toContainText('Admin')
    // `%2B` stands for a plus sign, which a query would read as a space if left bare. The
    // comparison minds the order as well as the ids, and an extra administrator among these users
    // fails it.
    const admins = await askAs<Listing>('hugo', 'GET /admin/users?filter=zoe.%20%2Badmin&sort_by=id')
    expect(admins.results.map(({ id }) => id)).toEqual(ids)

    const download = page.waitForEvent('download')
    await button('Export to XLSX').click()
    // The browser encodes the same filter differently from the query above: the space becomes `+`
    // and the exclamation mark `%21`.
    expect((await download).url()).toContain('users.xlsx?filter=zoe.+%21disabled&sort_by=id&sort_asc=false')
    expect((await download).suggestedFilename()).toBe('users.xlsx')
  })

  await test.step('a refused save keeps the form, and an accepted one shows in the table', async () => {
    await rows.first().getByRole('button', { name: 'zoe.' }).click()
    // This address belongs to another user, so the save is refused. The form has to stay open for
    // the next `fill`.
    await page.getByLabel('Email:').fill('ada@example.com')
    await button('Save').click()
    await expect(page.getByRole('alertdialog')).toContainText('Somebody has this email already')
    await button('OK').click()
    await page.getByLabel('Email:').fill('zoe@example.net')
    await page.getByLabel('Disabled').check()
    await button('Save').click()
    await expect(button('Impersonate')).toBeDisabled()
    await button('Back').click()
    await expect(rows.first()).toContainText('zoe@example.net')
  })

  await test.step('what another administrator has written meanwhile is not overwritten unseen', async () => {
    await page.goto('/#/admin#users/2')
    const message = page.getByLabel('Show system message:')
    await message.fill('Mine')
    // Written after the form was loaded, so the save that follows rests on a value that is no
    // longer current.
    await askAs('hugo', 'PUT /admin/users/2', { system_message: 'Theirs' })
    await button('Save').click()
    await button('Keep theirs').click()
    await expect(message).toHaveValue('Theirs')
  })

  await test.step('as Ben, nothing of the administrator is left, and the console is shut', async () => {
    await button('Impersonate').click()
    await button('Confirm').click()
    await expect(page.getByText('You are impersonating the current user')).toBeVisible()
    await expect(page.getByRole('link', { name: 'Spring launch' }).first()).toBeVisible()
    expect(await kept()).toContain('ben@example.com')
    expect(await kept()).not.toContain('hugo@example.com')

    await page.goto('/#/admin#users')
    await expect(page).toHaveURL(/#\/dashboard$/)
    // A fresh tab has to come up as Ben too, so the change of person cannot live in the first tab
    // alone.
    const otherTab = await context.newPage()
    await otherTab.goto('/')
    await expect(otherTab.getByRole('button', { name: 'Ben Okafor' })).toBeVisible()
    await otherTab.close()
  })

  await test.step('the end waits for the server, and for what was typed without it', async () => {
    await page.goto('/#/p/spring-launch')
    await page.getByRole('button', { name: 'Add card' }).first().click()
    await context.setOffline(true)
    await page.getByText('You are offline').waitFor()
    await page.keyboard.type('Wicks')
    await page.keyboard.press('Enter')
    // Ending needs the server, so offline it must fail with a message and leave the session as
    // Ben.
    await button('Stop impersonation').click()
    await expect(page.getByRole('alertdialog')).toContainText('Cannot connect')
    await button('OK').click()
    await context.setOffline(false)
    await page.getByText('Learn more').waitFor({ state: 'hidden' })
  })

  await button('Stop impersonation').click()
  await expect(page.getByRole('button', { name: 'Hugo Marchetti' })).toBeVisible()
  await expect(button('Stop impersonation')).toBeHidden()
  expect(await kept()).not.toContain('ben@example.com')
  const cards = await askAs<{ title: string }[]>('ben', 'GET /projects/spring-launch/cards')
  // Wicks was typed as Ben without a connection. It must have been sent before his data left the
  // browser, and exactly once.
  expect(cards.filter(({ title }) => title === 'Wicks')).toHaveLength(1)
})
