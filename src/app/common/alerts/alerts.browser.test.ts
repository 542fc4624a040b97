/*
 * Opens the dialogs and messages of `AlertDialogs` in a browser, answers them with keys and
 * clicks, and compares the texts on screen with what the callbacks and promises report. The tests
 * share one instance and one callback, which is cleared before each test; ending the session
 * afterwards closes what is still open. A closed dialog stays in the document while it fades, so
 * the tests poll for a state instead of reading it once.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { ApiFailure } from '@/services/apiTypes'
import { session } from '@/store/session'
import { AlertDialogs } from './swalService'
import '@/styles/tokens.css'

const alerts = new AlertDialogs()
const callback = vi.fn()
/**
 * Leaves out dialogs that are already fading, so that a closed one does not count as open.
 */
const dialogs = () => document.querySelectorAll('.modal-window:not(.modal-leave-active) .alert-dialog')
/**
 * The texts of the first open dialog in the order of the document: heading, text, buttons. Empty
 * if none is open.
 */
const shown = () =>
  [...(dialogs()[0]?.querySelectorAll('h2, .text, .buttons button') ?? [])].map((e) => e.textContent?.trim())

beforeEach(() => void callback.mockClear())
// Signing out closes what is open.
afterEach(() => session.end())

// The rows pair the ways to leave out arguments with the texts that follow. A null title falls
// back to the usual question, and markup in a text shows as it was typed.
it.each([
  [() => alerts.confirm(callback), ['Are you sure?', 'Cancel', 'Confirm']],
  [() => alerts.confirm({ title: 'Move', confirmButtonText: 'Go' }, callback), ['Move', 'Cancel', 'Go']],
  [() => alerts.confirmDelete(callback), ['Are you sure?', 'Cancel', 'OK']],
  [() => alerts.confirmDelete('Archive?', callback), ['Archive?', 'Cancel', 'OK']],
  [() => alerts.confirmDelete(null, 'All <b>', callback), ['Are you sure?', 'All <b>', 'Cancel', 'Delete']],
  [() => alerts.confirmDelete('Leave?', null, 'Leave', callback), ['Leave?', 'Cancel', 'Leave']],
])('runs the callback on Enter, and not on Escape: %s', async (open, texts) => {
  const confirmed = open()
  // The dialog has to be there before the key is pressed, or Enter would go nowhere.
  await expect.poll(shown).toEqual(texts)
  await userEvent.keyboard('{Enter}')
  await confirmed
  expect(callback).toHaveBeenCalledOnce()

  const refused = open()
  await expect.poll(shown).toEqual(texts)
  await userEvent.keyboard('{Escape}')
  await expect(refused).rejects.toThrow('Dismissed')
  // Still the one call from the first round: the mock is not cleared in between.
  expect(callback).toHaveBeenCalledOnce()
})

it('starts a question that came up by itself at "No"', async () => {
  // Waits for fading dialogs as well, unlike `dialogs`, so that Enter meets nothing but the new
  // question.
  await expect.poll(() => document.querySelector('.alert-dialog')).toBeNull()
  const asked = alerts.ask({ title: 'Update?' }, callback)
  await expect.poll(shown).toEqual(['Update?', 'No', 'Yes'])
  // The keys begin at "No", so Enter refuses here, whereas it confirms in the dialogs above.
  await userEvent.keyboard('{Enter}')
  await expect(asked).rejects.toThrow('Dismissed')
  expect(callback).not.toHaveBeenCalled()
})

it('raises no error when a question for a text is cancelled and nobody waits', async () => {
  // Those of the tests before may still be fading.
  await expect.poll(() => document.querySelector('.alert-dialog')).toBeNull()
  const unhandled = vi.fn()
  addEventListener('unhandledrejection', unhandled, { once: true })
  // The promise is dropped on purpose: if it rejected on cancel, the browser would report an
  // unhandled rejection.
  void alerts.input('Name', callback)
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect.poll(shown).toEqual([])
  // The browser reports unhandled rejections after the pending microtasks, so the test lets one
  // timer pass before it looks.
  await new Promise((resolve) => setTimeout(resolve))
  expect([callback.mock.calls, unhandled.mock.calls]).toEqual([[], []])
})

it('keeps asking for a text that is required', async () => {
  const answer = alerts.requiredInput('Address', callback)
  // Enter on the empty field brings the message and leaves the dialog open, with the same promise
  // still waiting for the text below.
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('alert')).toHaveTextContent('You need to write something!')
  await userEvent.keyboard('a@b.test{Enter}')
  expect(await answer).toBe('a@b.test')
  expect(callback).toHaveBeenCalledExactlyOnceWith('a@b.test')
})

it('asks again with a text that the server refused, until it has been taken', async () => {
  // The first round is refused, so the second begins with "Lumen" and sends "Lumen 2". Once that
  // has been taken, the third begins empty.
  for (const [begins, typed, send] of [
    ['', 'Lumen', () => Promise.reject(new Error('Taken'))],
    ['Lumen', ' 2', () => Promise.resolve()],
    ['', 'Halo', () => Promise.resolve()],
  ] as const) {
    await expect.poll(() => document.querySelector('.alert-dialog')).toBeNull()
    const answer = alerts.requiredInput('Name', send)
    await expect.element(page.getByRole('textbox')).toHaveValue(begins)
    await userEvent.keyboard(`${typed}{Enter}`)
    // Resolves in the refused round too: the answer stands for the text typed, not for the success
    // of `send`.
    await answer
  }
})

// The messages sent with 409 and 400 show as they are, with markup as plain text. For 404 and 500
// general words take the place of the server's, and status 0 stands for a request that got no
// answer.
it.each([
  [409, 'Name <i>taken</i>', ['Name <i>taken</i>', 'OK']],
  [409, undefined, ['An error occured', 'OK']],
  [400, 'Too many cards', ['Too many cards', 'OK']],
  [
    0,
    undefined,
    [
      'The server cannot be reached.',
      'What you have typed is still here. Try again when the connection is back.',
      'OK',
    ],
  ],
  [
    404,
    'No such row',
    ['This is no longer there', 'It has been deleted, or you may not see it any more.', 'OK'],
  ],
  [
    500,
    'Traceback',
    ['An error occured', 'Something went wrong while handling a request, please reload the page', 'OK'],
  ],
])('reports a request refused with %i, "%s"', async (status, error, texts) => {
  const handle = alerts.makeAutoHttpErrorHandler([409], callback)
  const failure = new ApiFailure(status, { error })
  handle(failure)
  // The same failure reported twice must not open a second dialog.
  handle(failure)
  await expect.poll(shown).toEqual(texts)
  expect(dialogs()).toHaveLength(1)
  expect(callback).toHaveBeenCalledWith(failure)
})

it('speaks of typed texts only where there are any', async () => {
  // The flag marks a request that carries no typed text, so the promise that it is still here
  // gives way to plain advice.
  const failure = Object.assign(new ApiFailure(0), { isTextless: true })
  alerts.makeHttpErrorHandler()(failure)
  await expect
    .poll(shown)
    .toEqual(['The server cannot be reached.', 'Check your connection and try again.', 'OK'])
})

it('leaves it to the banner to say that the session has expired', async () => {
  const systemTopBanner = { saysSessionLapsed: true }
  const handle = new AlertDialogs({ systemTopBanner }).makeAutoHttpErrorHandler([401], callback)
  // No dialog opens while the banner speaks, but the callback still learns of the failure. The
  // flag is read at each call: the same handler shows the alert once it is false.
  handle(new ApiFailure(401, { error: 'Told twice' }))
  expect(callback).toHaveBeenCalledOnce()
  systemTopBanner.saysSessionLapsed = false
  handle(new ApiFailure(401, { error: 'Please sign in' }))
  await expect.poll(shown).toEqual(['Please sign in', 'OK'])
})

it('shows one line for each kind of work, and failures until they are closed', async () => {
  const lines = () =>
    [...document.querySelectorAll('#processing-messages li')].map((e) => e.textContent?.trim())
  // Both messages have the key "async", and the first one keeps the line. The error has no such
  // key, so hiding "async" leaves it until it is closed by hand.
  alerts.showProcessingMessage('Exporting', 'async')
  alerts.showProcessingMessage('Exporting more', 'async')
  alerts.showProcessingErrorMessage('No <b>column</b>')
  await expect.poll(lines).toEqual(['Exporting', 'No <b>column</b>'])
  alerts.hideProcessingMessage('async')
  await expect.poll(lines).toEqual(['No <b>column</b>'])
  await page.getByRole('button', { name: 'Close' }).click()
  await expect.poll(lines).toEqual([])
})
