/*
 * Mounts the member list and the invitation form in a real browser page and checks them through
 * what a user sees and types. The services that these components read are replaced in the registry
 * before a component is mounted, so each test decides what the user may do and what the
 * configuration holds. Calls back to the owner are mocks, and the form's tests take the submitted
 * text from them. One test also plays the owner: it ends the call through the callbacks that the
 * form hands over.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createApp, h, type App, type Component } from 'vue'
import '..'
import '@/styles/tokens.css'
import { replaceService } from '@/app/registry'
import type { UserRef } from '@/services/records'
import { InviteForm, MemberList, type InviteCallbacks, type Member } from '.'

let app: App
function show(component: Component, props: object): void {
  app = createApp(() => h(component, props))
  app.mount(document.body.appendChild(document.createElement('div')))
}
/**
 * The header row is cut off, and each run of blanks, tabs and line breaks becomes one blank, so a
 * row compares as plain text whatever its layout.
 */
const rows = () =>
  page
    .getByRole('row')
    .elements()
    .slice(1)
    .map((row) => (row as HTMLElement).innerText.replace(/\s+/g, ' ').trim())

beforeEach(() => {
  replaceService('currentUser', { is_morvane_admin: false, can_autocomplete_invites: true })
  replaceService('connectivity', { offline: false })
})
afterEach(() => {
  app.unmount()
  document.body.replaceChildren()
})

const user = (username: string, display_name = username) =>
  ({ username, display_name, avatar: '' }) as UserRef
/**
 * One member for each way the role column is filled: bob is both observer and admin, and observer
 * wins; 9 is the id of no role, which gives "None".
 */
const members: Member[] = [
  { id: 1, user: user('joanna', 'Jo'), permission: 2 },
  { id: 2, user: user('bob'), is_observer: true, is_org_admin: true },
  { id: 3, user: user('eve'), is_org_admin: true },
  { id: 4, email: 'anna@example.com', permission: 9 },
]
const roles = [0, 1, 2].map((id) => ({ id, name: `Role ${id}` }))

test('a list shows what members are, and finds them by name or address', async () => {
  const onRoleChange = vi.fn()
  const onResendInvite = vi.fn()
  show(MemberList, { members, roles, filterable: true, editable: true, onRoleChange, onResendInvite })
  expect(rows()).toEqual([
    'Jo @joanna Role 2',
    'bob Observer',
    'eve Team admin',
    'anna@example.com None Resend invite email',
  ])
  await expect.element(page.getByRole('columnheader', { name: 'Teams' })).not.toBeInTheDocument()
  // Leaves joanna, by her username and not her shown name "Jo", and the address of anna; capitals
  // do not matter.
  await page.getByPlaceholder('Filter members').fill('ANN')
  await vi.waitFor(() => expect(rows()).toHaveLength(2))

  // The first click opens the choice on Joanna's present role, the second takes another.
  await page.getByRole('button', { name: 'Role 2' }).click()
  await page.getByRole('button', { name: 'Role 1' }).click()
  expect(onRoleChange).toHaveBeenCalledExactlyOnceWith(members[0], 1)
  await page.getByRole('button', { name: 'Resend' }).click()
  expect(onResendInvite).toHaveBeenCalledExactlyOnceWith(members[3])
})

test('an invitation is completed from the contacts, and kept until it was sent', async () => {
  const ask = vi.fn((_text: string) => ({
    get: (done: (found: object[]) => void) => done([{ name: 'Ben', email: 'ben@example.com' }]),
  }))
  replaceService('config', { max_invites_at_once: 50 })
  replaceService('userService', { autocomplete_invites: ask as never })
  const onSubmit = vi.fn<(people: string, message: string, callbacks: InviteCallbacks) => void>()
  show(InviteForm, { onSubmit })
  const field = page.getByRole('combobox')
  await expect.element(field).toHaveFocus()
  await expect
    .element(field)
    .toHaveAttribute('placeholder', expect.stringMatching(/separated by comma \(up to 50 at once\)$/))
  // As in a dialog that ends below the field.
  document.querySelector('div')!.style.cssText = 'height: 4rem; overflow: auto'
  await userEvent.keyboard('ada, be')
  await expect.element(page.getByRole('option', { name: 'Ben' })).toBeInViewport({ ratio: 1 })
  // Only the piece after the last comma is looked up and replaced, so "ada, " stays in front.
  await page.getByRole('option', { name: 'Ben' }).click()
  await expect.element(field).toHaveValue('ada, ben@example.com, ')
  expect(ask).toHaveBeenLastCalledWith('be')

  await userEvent.keyboard('{Enter}')
  // The comma and blank left at the end by the completion are not submitted.
  const [people, , { success, error }] = onSubmit.mock.lastCall!
  expect(people).toBe('ada, ben@example.com')
  await expect.element(page.getByRole('button', { name: 'Sending...' })).toBeDisabled()
  // Until one of the callbacks is called the button stays disabled; after an error the same text
  // can be sent again.
  error()
  await expect.element(page.getByRole('button', { name: 'Send invite' })).toBeEnabled()
  await expect.element(field).toHaveValue('ada, ben@example.com, ')
  // Opens the suggestions once more, so that success has something to close besides emptying the
  // field.
  await userEvent.keyboard('be')
  await expect.element(field).toHaveAttribute('aria-expanded', 'true')
  success()
  await expect.element(field).toHaveValue('')
  await expect.element(field).toHaveAttribute('aria-expanded', 'false')
})

test('each address is an invitation of its own, however they are separated', async () => {
  replaceService('currentUser', { can_autocomplete_invites: false })
  replaceService('config', {})
  const onSubmit = vi.fn()
  show(InviteForm, { onSubmit })
  const field = page.getByRole('combobox')
  await expect.element(field).toHaveFocus()
  const clipboardData = new DataTransfer()
  clipboardData.setData(
    'text',
    `maja@example.com\r\n'otto@example.com' <otto@example.com>\n"Roy, Al" <al@example.com>
Blum, Teresa <teresa@example.com>\nmailto:kim@example.com?subject=Hi`,
  )
  // A paste event made by a script inserts nothing by itself, so whatever reaches the field was
  // put there by the form.
  field
    .element()
    .dispatchEvent(new ClipboardEvent('paste', { clipboardData, cancelable: true, bubbles: true }))
  // "ben" passes as a username, but "nina@example" has an @ and no complete domain, which holds
  // back the whole submission until ".com" is added.
  await userEvent.keyboard('; ben nina@example')
  await page.getByRole('button', { name: 'Send invite' }).click()
  expect(onSubmit).not.toHaveBeenCalled()
  await userEvent.click(field)
  await userEvent.keyboard('{End}.com{Enter}')
  // Names, quotes and the mailto parts are dropped. The commas in "Roy, Al" and in the unquoted
  // "Blum, Teresa" do not make people of their own, while line breaks, the semicolon and the blank
  // do separate.
  expect(onSubmit.mock.lastCall![0]).toBe(
    'maja@example.com, otto@example.com, al@example.com, teresa@example.com, kim@example.com, ben, nina@example.com',
  )
})
