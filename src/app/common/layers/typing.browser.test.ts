import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { AlertDialogs } from '../alerts/swalService'
import { followTyping } from './typing'

test('a report waits for the end of a word, and what is typed on does not answer it', async () => {
  followTyping()
  document.body.innerHTML = '<input>'
  const field = page.getByRole('textbox')
  const report = page.getByRole('alertdialog')
  await field.click()
  await userEvent.keyboard('One')
  void new AlertDialogs().error('Refused')
  await userEvent.keyboard(' word{Enter}')
  await expect.element(field).toHaveValue('One word')

  await expect.element(report).toHaveTextContent('Refused')
  await userEvent.keyboard('next one{Enter}')
  await expect.element(report).toHaveTextContent('Refused')
  await new Promise((resolve) => setTimeout(resolve, 1000))
  await userEvent.keyboard('{Enter}')
  await expect.element(report).not.toBeInTheDocument()
})
