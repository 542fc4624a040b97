import { expect, type Page } from '@playwright/test'

/** From the home screen, in the window that the server's sign-in page opens in. */
export async function signIn(page: Page, name: string): Promise<void> {
  const window = page.waitForEvent('popup')
  await page.getByRole('button', { name: 'Login' }).click()
  await (await window).getByRole('button', { name }).click()
  await expect(page).toHaveURL(/#\/dashboard$/)
}
