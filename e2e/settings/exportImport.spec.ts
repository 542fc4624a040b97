/*
 * Checks two ways to get a filled workspace: from a spreadsheet and from a template. For the
 * first, `exportCards` writes a workspace to CSV, the file is imported under a new name, and a
 * second export of the result is compared with the first. The helper works on whatever workspace
 * the page shows, so the import has to be open before it is called again.
 */
import { readFile } from 'node:fs/promises'
import type { Page } from '@playwright/test'
import { expect, test } from '../fixture'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/** Exports the titles and columns of the open workspace; answers the file. */
async function exportCards(page: Page): Promise<string> {
  await button(page, 'Workspace settings').click()
  await button(page, 'Export').click()
  await page.getByLabel('Format:').selectOption('CSV')
  await button(page, 'Toggle select all / unselect all').click()
  for (const name of ['Title', 'Type name', 'Status'])
    await page.getByRole('checkbox', { name, exact: true }).click()
  // The wait starts before the click, as a download that begins at once would otherwise be missed.
  const download = page.waitForEvent('download')
  await page.locator('.project-export').getByRole('button', { name: 'Export' }).click()
  const path = await (await download).path()
  await expect(page.getByText('Your export is ready')).toBeVisible()
  await button(page, 'Close').last().click()
  return path
}

test('a workspace that is exported and imported again has the same cards', async ({ signInAs }) => {
  const page = await signInAs('ada', '/p/spring-launch')
  const original = await exportCards(page)

  await page.goto('/#/dashboard')
  await page.getByRole('link', { name: 'New personal workspace' }).click()
  await page.getByRole('button', { name: 'Import from spreadsheet' }).click()
  // Without a file there is nothing to import yet.
  await expect(button(page, 'Import')).toBeDisabled()
  await page.locator('input[type=file]').setInputFiles(original)
  await page.getByRole('combobox', { name: 'model' }).selectOption({ label: 'Type' })
  await page.getByRole('combobox', { name: 'Status' }).selectOption({ label: 'New context' })
  await page.getByLabel('Workspace name:').fill('Once more')
  await button(page, 'Import').click()
  await expect(page).toHaveURL(/\/p\/once-more/)
  await expect(page.locator('.card-tile').first()).toBeVisible()

  // Sorted, because the cards may come in another order. Equal cards still count one by one, as no
  // line is dropped.
  const lines = async (path: string) => (await readFile(path, 'utf8')).split('\r\n').sort()
  const before = await lines(original)
  // Two empty exports would be equal as well: an empty file gives one line, far below 60.
  expect(before.length).toBeGreaterThan(60)
  expect(await lines(await exportCards(page))).toEqual(before)
})

test('a workspace is created from a template of the organisation', async ({ signInAs }) => {
  const page = await signInAs('chiara', '/templates')
  await page.getByRole('navigation', { name: 'On this page' }).getByRole('button', { name: 'Acme' }).click()
  await page.getByRole('button', { name: 'Event plan' }).click()
  await page.getByLabel('Workspace name:').fill('Open house')
  await button(page, 'Create').click()
  await expect(page).toHaveURL(/\/p\/open-house/)
  await expect(page.locator('.card-tile', { hasText: 'Find a place' })).toBeVisible()
})
