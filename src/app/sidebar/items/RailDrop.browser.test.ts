/*
 * Checks in a real browser that a menu which fails to load stays silent when hovering asked for
 * it, and raises an alert when a click did.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { createApp, h } from 'vue'
import '@/app/common'
import { replaceService } from '@/app/registry'
import '@/styles/tokens.css'
import RailDrop from './RailDrop.vue'

test('only who presses the button hears that its menu failed to come', async () => {
  replaceService('navSidebar', { isOverPage: false })
  // Rejects on every call, so the click meets the same failure as the hover.
  const menu = vi.fn().mockRejectedValue(new TypeError())
  const draw = () => h(RailDrop, { menu, openOn: 'hover' }, () => 'Acme')
  createApp(draw).mount(document.body.appendChild(document.createElement('div')))
  const button = page.getByRole('button', { name: 'Acme' })
  await button.hover()
  await vi.waitFor(() => expect(menu).toHaveBeenCalledOnce())
  // Waits until the failed load has settled; before that, a missing dialog would prove nothing.
  await expect.element(button).not.toHaveAttribute('aria-busy')
  expect(page.getByRole('alertdialog').elements()).toHaveLength(0)
  await button.click()
  await expect.element(page.getByRole('alertdialog', { name: 'This could not be loaded.' })).toBeVisible()
})
