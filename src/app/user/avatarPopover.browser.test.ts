/*
 * Checks in a real browser that the card about a user opens on hover and goes once the mouse moves
 * to another element, even at phone width.
 */
import { expect, onTestFinished, test } from 'vitest'
import { page } from 'vitest/browser'
import '@/app/common'
import { screenSize } from '@/app/common/browser/screenSize'
import { replaceService } from '@/app/registry'
import '@/styles/tokens.css'
import { UserAvatarPopover } from './avatarPopover'

test('in a narrow window the card goes with the mouse', async () => {
  await page.viewport(500, 700)
  await expect.poll(() => screenSize.isXS()).toBe(true)
  // Paths come back unchanged, so the card needs no real base address.
  replaceService('baseUrl', { join: (path) => path })
  document.body.innerHTML = '<button>Face</button><button style="margin-left: 380px">Elsewhere</button>'
  const user = { avatar: '', display_name: 'Ada Moreau', username: 'ada' }
  // `attach` returns its own clean-up, which takes the card and the listeners away when the test
  // ends.
  onTestFinished(new UserAvatarPopover().attach(document.querySelector('button')!, () => ({ user })))
  await page.getByText('Face').hover()
  await expect.element(page.getByText('Ada Moreau')).toBeVisible()
  await page.getByText('Elsewhere').hover()
  await expect.element(page.getByText('Ada Moreau')).not.toBeInTheDocument()
})
