/*
 * Runs the composer in a real browser under a small host, and checks which keys and presses save,
 * cancel or close it, and where unsaved text goes. The host's `state` is reactive: the composer
 * reports its focus into it, and tests change the initial value through it. Text that was typed
 * but not saved outlives the component, so `compose` can stand for closing a card and opening it
 * again. The host ends a save by calling `done`, and may still refuse it afterwards.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createApp, h, reactive, type App } from 'vue'
import { TextComposer, type ComposerChanges, type SaveDone, type SaveRefused } from '..'
import { unsavedTexts } from './unsavedTexts'
import '@/styles/tokens.css'

const field = page.getByRole('textbox')
const outside = page.getByText('Elsewhere')
const state = reactive<{ focused: boolean; initValue: string; options: ComposerChanges }>({
  focused: false,
  initValue: '',
  options: {},
})
let app: App | undefined

/** A composer open on `initValue`, in the place of the one before. */
async function compose(options: ComposerChanges = {}, initValue = '') {
  app?.unmount()
  document.body.innerHTML = '<p>Elsewhere</p><main></main>'
  // The same `uuid` each time lets a new composer find the text that the one before has left.
  Object.assign(state, { focused: true, initValue, options: { uuid: 'card', ...options } })
  app = createApp(() =>
    h(TextComposer, { ...state, 'onUpdate:focused': (focused: boolean) => (state.focused = focused) }),
  )
  app.mount('main')
  await expect.element(field).toHaveFocus()
}

// Unsaved texts are kept outside the component, and would otherwise reach the next test.
beforeEach(() => unsavedTexts.clear())
afterEach(() => app?.unmount())

test('Enter saves and makes room for the next text, Shift+Enter breaks the line, Escape gives up', async () => {
  const saved: string[] = []
  await compose({ saveChange: (_event, text, done) => (saved.push(text), done()) }, 'Card 1')
  await userEvent.keyboard('{Enter}')
  // The first Enter saved the untouched text and the field went back to it, selected, so typing
  // replaces it.
  await userEvent.keyboard('One{Shift>}{Enter}{/Shift}Two{Enter}')
  expect(saved).toEqual(['Card 1', 'One\nTwo'])
  await expect.element(field).toHaveValue('Card 1')
  // Backspace clears the selected text, so Enter meets only blanks and saves nothing. Escape then
  // drops `Lost`.
  await userEvent.keyboard('{Backspace}  {Enter}Lost{Escape}')
  expect(saved).toHaveLength(2)
  expect(state.focused).toBe(false)
  await expect.element(field).toHaveValue('Card 1')
})

test('where there is only one line, a line break is a blank', async () => {
  const saveChange = vi.fn((_event: unknown, _text: string) => {})
  await compose({ inputType: 'input', saveChange }, 'Hauptstr. 1\n20095 Hamburg')
  // End lifts the selection, so the exclamation mark is added instead of replacing the text.
  await userEvent.keyboard('{End}!{Enter}')
  await expect.poll(() => saveChange.mock.lastCall?.[1]).toBe('Hauptstr. 1 20095 Hamburg!')
})

test('keys and presses do what the host says', async () => {
  const saveChange = vi.fn((_event: unknown, _text: string, done: SaveDone) => done())
  const cancelChange = vi.fn((_event: unknown, done: () => void) => done())
  // Each case holds the options, an action and its outcome. A save leaves the composer open unless
  // `hideOn` says otherwise, a cancel closes it, and where Tab is set to do both, cancelling wins.
  const cases: [ComposerChanges, () => Promise<void>, { saves: number; cancels: number; open: boolean }][] = [
    [{ saveOn: { tab: true } }, () => userEvent.tab(), { saves: 1, cancels: 0, open: true }],
    [
      { saveOn: { tab: true }, cancelOn: { tab: true } },
      () => userEvent.tab(),
      { saves: 0, cancels: 1, open: false },
    ],
    [
      { saveOn: { clickOutside: true }, hideOn: { save: true } },
      () => outside.click(),
      { saves: 1, cancels: 0, open: false },
    ],
    [{}, () => outside.click(), { saves: 0, cancels: 1, open: false }],
    [{}, () => field.click(), { saves: 0, cancels: 0, open: true }],
    [{ cancelOn: { clickOutside: false } }, () => outside.click(), { saves: 0, cancels: 0, open: true }],
    [
      { cancelOn: { clickOutside: false }, saveOn: { clickElArray: () => [outside.element()] } },
      () => outside.click(),
      { saves: 1, cancels: 0, open: true },
    ],
  ]
  for (const [options, act, { saves, cancels, open }] of cases) {
    // Forgets the calls of the case before but keeps the implementations, which have to call
    // `done`.
    vi.clearAllMocks()
    await compose({ ...options, saveChange, cancelChange }, 'Title')
    await act()
    const name = JSON.stringify(options)
    expect(saveChange, name).toHaveBeenCalledTimes(saves)
    expect(cancelChange, name).toHaveBeenCalledTimes(cancels)
    expect(state.focused, name).toBe(open)
  }
})

test('typed text outlives a press elsewhere and the field itself', async () => {
  await compose({}, 'Title')
  await userEvent.keyboard('Half a thou')
  await outside.click()
  expect(state.focused).toBe(false)
  // Closed, the field shows the initial value; the typed text waits until it is opened again.
  await expect.element(field).toHaveValue('Title')
  await field.click()
  await expect.element(field).toHaveValue('Half a thou')
  await compose({}, 'Title')
  await expect.element(field).toHaveValue('Half a thou')
  await userEvent.keyboard('ght')
  await compose({}, 'Title')
  await expect.element(field).toHaveValue('Half a thought')
  // Unlike a press elsewhere, Cancel gives the typed text up for good.
  await page.getByRole('button', { name: 'Cancel' }).click()
  await compose({}, 'Title')
  await expect.element(field).toHaveValue('Title')
})

test('a word that no key typed counts as typed', async () => {
  await compose({ watchingInitValue: true }, 'Sprint 1')
  state.initValue = 'Sprint 2'
  await expect.element(field).toHaveValue('Sprint 2')
  // Changes the field without any key event, as dictation does. From here on a new initial value
  // must not replace the text.
  document.execCommand('insertText', false, 'dictated')
  state.initValue = 'Sprint 3'
  await compose({}, 'Sprint 3')
  await expect.element(field).toHaveValue('dictated')
})

test('a refused text comes back in front of what was typed since, even to a field that opens later', async () => {
  // Kept beyond the save, so that the test can refuse after `done` has already emptied the field.
  let refuse: SaveRefused = () => {}
  const letGo = vi.fn()
  await compose({
    saveChange(_event, _text, done, refused) {
      refuse = refused
      done()
    },
  })
  await userEvent.keyboard('First{Enter}Sec')
  refuse()
  await expect.element(field).toHaveValue('First\nSec')
  await userEvent.keyboard('ond{Enter}')
  app?.unmount()
  // The field is gone, so the text has to wait for the next one. The host names `Second` as the
  // text to bring back, though `First` was sent with it.
  refuse('Second', letGo)
  await compose()
  // Escape does not drop a refused text: the next composer still shows it, and `letGo` is called
  // only once it is sent again.
  await userEvent.keyboard('{Escape}')
  await compose()
  await expect.element(field).toHaveValue('Second')
  expect(letGo).not.toHaveBeenCalled()
  await userEvent.keyboard('{Enter}')
  expect(letGo).toHaveBeenCalledOnce()
})

test('a slow save is sent once, and leaves what is typed meanwhile', async () => {
  const saves: SaveDone[] = []
  await compose({ saveChange: (_event, _text, done) => saves.push(done) })
  // The second Enter finds the same text still being saved, and is ignored.
  await userEvent.keyboard('One{Enter}{Enter}')
  expect(saves).toHaveLength(1)
  await userEvent.keyboard(' and two')
  // The field no longer holds just what was sent, so the end of the save must not empty it.
  saves[0]()
  await expect.element(field).toHaveValue('One and two')
})

test('a save that the host never ends can be tried again', async () => {
  const saveChange = vi.fn()
  await compose({ saveChange })
  await userEvent.keyboard('One{Enter}')
  // The save is still pending, as the mock never calls `done`. Pressing the button sends the text
  // again, where a repeated Enter would not.
  await page.getByRole('button', { name: 'Save' }).click()
  expect(saveChange).toHaveBeenCalledTimes(2)
})
