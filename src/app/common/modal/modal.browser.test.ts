/*
 * Opens dialogs in a real browser and checks them from outside, through roles, focus and the
 * elements in the page. Before each test the body is cut down to one focused button, so it is
 * known what a dialog makes inert and where the focus must return. The outcome is read from the
 * promise of `openModal`: the result when the dialog closes, the reason when it is dismissed.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { defineComponent, h, nextTick, withDirectives } from 'vue'
import { Screen } from '@/app/screen'
import { followKeyboard } from '../browser/visibleArea'
import { vAutoFocus } from '../forms/vAutoFocus'
import { lazy } from '../lazy'
import { Dismissed, ModalFrame, openModal, type ModalOptions } from '.'
import '@/styles/base.css'
import '@/styles/tokens.css'

/**
 * The parameter of the `close` validator gives `DialogResult` its type, a string here, which is
 * why `name.trim()` compiles further down.
 */
const Rename = defineComponent({
  props: { title: { type: String, required: true } },
  emits: { close: (_name: string) => true, dismiss: (_reason?: string) => true },
  setup: ({ title }, { emit }) => {
    return () =>
      h(ModalFrame, { title }, () => [
        h('input', { autofocus: true }),
        h('button', { onClick: () => emit('close', 'new name') }, 'Save'),
      ])
  },
})

const opener = page.getByRole('button', { name: 'Rename' })
/**
 * A window that is dismissed stays in the page while it plays its leave transition. It no longer
 * counts here, so the number falls as soon as leaving begins.
 */
const windows = () => document.querySelectorAll('.modal-window:not(.modal-leave-active)')
const open = (options?: ModalOptions, title = 'Rename board') => openModal(Rename, { title }, options)
/**
 * Turns a rejection into a plain value. The handler is attached at once, so a test may await the
 * reason long after the dismissal.
 */
const reasonOf = (dialog: Promise<unknown>) =>
  dialog.then(
    () => 'closed',
    (error: Dismissed) => error.reason,
  )

beforeEach(() => {
  document.documentElement.style.setProperty('--fast', '0s')
  document.body.innerHTML = '<main><button>Rename</button></main>'
  ;(opener.element() as HTMLElement).focus()
})

test('a dialog answers its result, takes the focus and gives it back', async () => {
  const result = open()
  await expect.element(page.getByRole('dialog', { name: 'Rename board' })).toBeVisible()
  expect(document.activeElement?.tagName).toBe('INPUT')
  expect(document.querySelector('main')!.inert).toBe(true)
  await page.getByRole('button', { name: 'Save' }).click()
  expect(await result).toBe('new name')
  // `end` runs its endings before it settles the promise, so the page is usable again by the time
  // the result is known. Only the window itself may still be there.
  expect(document.querySelector('main')!.inert).toBe(false)
  expect(document.activeElement).toBe(opener.element())
  await vi.waitFor(() => expect(document.querySelector('.modal-window')).toBeNull())
})

test('what is typed as soon as a dialog opens takes the place of the text that it suggests', async () => {
  // `withDirectives` works only during a render, so this is a function that the frame calls as its
  // slot.
  const field = () =>
    withDirectives(h('input', { value: 'Board' }), [[vAutoFocus, undefined, '', { select: true }]])
  void reasonOf(
    openModal(
      defineComponent(() => () => h(ModalFrame, { title: 'New' }, field)),
      {},
    ),
  )
  await nextTick()
  // A browser that is driven from outside types too late.
  document.execCommand('insertText', false, 'Mo')
  // By then, everything has taken its place.
  await new Promise((resolve) => setTimeout(resolve, 250))
  // The first text replaces the selected "Board". If the field were selected again later, "ve"
  // would replace "Mo" and not follow it.
  document.execCommand('insertText', false, 've')
  await expect.element(page.getByRole('textbox')).toHaveValue('Move')
  await userEvent.keyboard('{Escape}')
})

test('dialogs stack: Escape, the close button and the opener each end the top one', async () => {
  const reasons = [open({}, 'One'), open({ keyboard: false }, 'Two'), open({}, 'Three')].map(reasonOf)
  await userEvent.keyboard('{Escape}')
  expect(await reasons[2]).toBe('escape key press')
  // "Two" ignores Escape but is still the top layer, so the key must not fall through to "One":
  // two windows remain.
  await userEvent.keyboard('{Escape}')
  expect(windows()).toHaveLength(2)
  await page.getByRole('dialog', { name: 'Two' }).getByRole('button', { name: 'Close' }).click()
  expect(await reasons[1]).toBe('close button')
  await userEvent.keyboard('{Escape}')
  expect(await reasons[0]).toBe('escape key press')
})

test('only a click that began on the backdrop dismisses, and none does when it is static', async () => {
  const backdrop = { position: { x: 5, y: 400 } }
  const reason = reasonOf(open())
  const [element] = windows()
  // The press starts in the text field and is released over the backdrop, as when somebody selects
  // text and overshoots.
  await userEvent.dragAndDrop(page.getByRole('textbox'), element, { targetPosition: backdrop.position })
  await page.getByRole('heading').click()
  expect(windows()).toHaveLength(1)
  await userEvent.click(element, backdrop)
  expect(await reason).toBe('backdrop click')
  await vi.waitFor(() => expect(document.querySelector('.modal-window')).toBeNull())

  const still = open({ backdrop: 'static' })
  await userEvent.click(windows()[0], backdrop)
  expect(windows()).toHaveLength(1)
  still.dismiss()
})

test('a dialog whose code failed to come can be closed, and has one such button once it is there', async () => {
  // The first call rejects and every later one resolves, so "Try again" succeeds.
  const loader = vi.fn().mockResolvedValue({ default: Rename }).mockRejectedValueOnce(new TypeError())
  const Late = lazy<typeof Rename>(loader)
  const reason = reasonOf(openModal(Late, { title: 'Late' }, { backdrop: 'static', keyboard: false }))
  const close = page.getByRole('button', { name: 'Close' })
  await expect.element(page.getByRole('alert')).toBeVisible()
  await expect.element(close).toBeVisible()
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect.element(page.getByRole('dialog', { name: 'Late' })).toBeVisible()
  // A locator that matches two buttons throws, so this click also proves that there is just one.
  await close.click()
  expect(await reason).toBe('close button')
})

test('a dismissal that nobody waits for is no error, and a dialog ends with its screen', async () => {
  const screen = new Screen()
  const unhandled = vi.fn((event: PromiseRejectionEvent) => event.defaultPrevented)
  window.addEventListener('unhandledrejection', unhandled)
  // The promise that `then` returns rejects with the same `Dismissed`, and nobody handles it. The
  // listener above notes whether the event's default was already prevented when it ran.
  void open({ screen }).then((name) => name.trim())
  screen.end()
  await vi.waitFor(() => expect(unhandled).toHaveReturnedWith(true))
  window.removeEventListener('unhandledrejection', unhandled)
})

test('a dialog keeps to what the keyboard of an iPhone leaves of the page', async () => {
  followKeyboard()
  const dialog = open()
  const view = visualViewport!
  for (const [top, height] of [
    [60, 200],
    [0, innerHeight],
  ]) {
    // Properties on the object itself hide the getters of its prototype. They must be
    // configurable, because the second round defines them again.
    Object.defineProperty(view, 'height', { configurable: true, value: height })
    Object.defineProperty(view, 'offsetTop', { configurable: true, value: top })
    view.dispatchEvent(new Event('resize'))
    await vi.waitFor(() => {
      const window = windows()[0].getBoundingClientRect()
      expect([window.top, window.height]).toEqual([top, height])
    })
  }
  dialog.close('')
})
