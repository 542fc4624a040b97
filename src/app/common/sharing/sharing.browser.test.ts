/*
 * Opens the embed dialog on an address and reads the tag it offers, whose extra parameter follows
 * `?` or, behind an existing query, `&`.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import '@/styles/tokens.css'
import { shareEmbedModal } from './modals'

test.each([
  ['https://forms.test/f/abc', 'https://forms.test/f/abc?embed=1'],
  ['https://forms.test/f/abc?x=1', 'https://forms.test/f/abc?x=1&embed=1'],
])('%s is embedded by one tag', async (url, embedded) => {
  const dialog = shareEmbedModal.open(url)
  await expect
    .element(page.getByLabelText('Use the following HTML code'))
    .toHaveValue(`<iframe src="${embedded}"></iframe>`)
  dialog.dismiss()
  // Dismissing rejects the dialog's promise, which has to be caught here.
  await expect(dialog).rejects.toThrow()
})
