/*
 * Mounts the colour picker in a real browser, works it by mouse and keyboard, and checks what it
 * reports to its host. Each test compares the whole list of calls, so a report too many fails as
 * surely as a missing one.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createApp } from 'vue'
import '@/app/common'
import '@/styles/tokens.css'
import ColorPicker from './ColorPicker.vue'

/**
 * Answers the mock that collects the picker's reports. The app is unmounted when the calling test
 * ends, so a later test finds no second field or button of the same name.
 */
function show(props: object) {
  const onChange = vi.fn()
  const app = createApp(ColorPicker, { ...props, onChange })
  app.mount(document.body.appendChild(document.createElement('div')))
  onTestFinished(() => app.unmount())
  return onChange
}

// Without `showAlpha` the typed 0.5 is dropped. Enter after a colour that already counted must not
// report it again.
test('without buttons, each colour is reported once and in hex', async () => {
  const onChange = show({ showButtons: false })
  await page.getByRole('button', { name: 'Color' }).click()
  await page.getByRole('textbox').fill('rgba(255, 0, 0, 0.5)')
  await userEvent.keyboard('{Enter}')
  await page.getByRole('button', { name: '#009FB7' }).click()
  expect(onChange.mock.calls).toEqual([['#ff0000'], ['#009FB7']])
})

// Half of 255 is 127.5, rounded to 128, which is 80 in hex. Home takes the slider to 0, hence the
// final 00.
test('the opacity can be typed and slid where the host offers it', async () => {
  const onChange = show({ showButtons: false, showAlpha: true })
  await page.getByRole('button', { name: 'Color' }).click()
  await page.getByRole('textbox').fill('rgba(255, 0, 0, 0.5)')
  await userEvent.keyboard('{Enter}')
  page.getByRole('slider', { name: 'Alpha' }).element().focus()
  await userEvent.keyboard('{Home}')
  expect(onChange.mock.calls).toEqual([['#ff000080'], ['#ff000000']])
})

// "#123" already counts as #112233. "#1234" is that colour with an alpha, which is dropped, so
// nothing new is reported; "#12345" is no colour.
test('a colour counts while it is typed, and may go on', async () => {
  const onChange = show({ showButtons: false })
  await page.getByRole('button', { name: 'Color' }).click()
  await page.getByRole('textbox').click()
  await userEvent.keyboard('#123456')
  expect(onChange.mock.calls).toEqual([['#112233'], ['#123456']])
})

test('an input takes typed colours, and nothing else', async () => {
  const onChange = show({ asInput: true, color: '#123456' })
  const input = page.getByRole('textbox', { name: 'Color', exact: true })
  for (const text of ['nonsense', 'red']) {
    await input.fill(text)
    await userEvent.keyboard('{Enter}')
  }
  expect(onChange.mock.calls).toEqual([['#ff0000']])
})
