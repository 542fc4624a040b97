/*
 * Mounts the form controls and directives in a real browser and checks what a user sees there and
 * what an owner's callbacks receive. Each test puts its component on the page through `show`,
 * which replaces the whole body, so a second call starts from an empty page. The props it returns
 * let a test act as the owner that changes its mind. The steps within a test build on each other,
 * so their order matters.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createApp, h, nextTick, reactive, withDirectives, type Component } from 'vue'
import { StoreSearch } from '@/store'
import { CheckboxList, IconPicker, PrettyCheckbox, StoreSearchInput, vAutoGrow } from '.'
import { vLocked } from './vLocked'
import WrappingInput from './WrappingInput.vue'
import { AlertDialogs } from '../alerts/swalService'
import { ColorPickerPalette, vCustomBgcolor } from '../colorPicker'
import '..'
import '@/styles/tokens.css'

/** Shows a component alone. Its props can be changed afterwards. */
function show<Props extends object>(component: Component, props: Props): Props {
  document.body.innerHTML = '<main></main>'
  // An object that is reactive already comes back as it is, so a callback in it can change the
  // very props the component reads. `h` reads them anew at each rendering, so a change to any of
  // them shows.
  const state = reactive(props) as Props
  createApp(() => h(component, state)).mount('main')
  return state
}
const buttons = () => page.getByRole('button').elements()
const namesOf = (elements: Element[]) => elements.map(({ ariaLabel }) => ariaLabel)

test('a check box shows what its owner says, and asks for the opposite', async () => {
  const onCheck = vi.fn()
  const state = show(PrettyCheckbox, { value: () => true, disabled: false, label: 'Done', onCheck })
  const box = page.getByRole('checkbox', { name: 'Done' })
  await box.click()
  // The owner's `value` keeps answering true, so the click asks for false and the box still ends
  // up checked.
  expect(onCheck).toHaveBeenCalledExactlyOnceWith(expect.any(Event), false)
  await expect.element(box).toBeChecked()
  state.disabled = true
  await box.click({ force: true })
  expect(onCheck).toHaveBeenCalledOnce()
})

test('a list puts what is selected first and reports it in the order of its rows', async () => {
  const reports: string[] = []
  const values = ['a', 'b', 'c'].map((id) => ({ id, label: id }))
  const state = reactive({
    values,
    selected: ['c', 'a'],
    onSelectionChanged(selected: typeof values) {
      reports.push(selected.map(({ id }) => id).join(''))
      state.selected = selected.map(({ id }) => id)
    },
  })
  show(CheckboxList, state)
  await page.getByText('b', { exact: true }).click()
  await page.getByText('c', { exact: true }).click()
  // The rows stay c, a, b although c has just been deselected and b selected: the order doesn't
  // follow the clicks.
  expect(
    page
      .getByRole('checkbox')
      .elements()
      .map((row) => row.textContent?.trim())
      .join(''),
  ).toBe('cab')
  await page.getByText('Toggle select all').click()
  await page.getByText('Toggle select all').click()
  // Five reports for four clicks: 'ca' comes without one. Then b is added, c is removed, and the
  // toggle selects all and finally none.
  expect(reports).toEqual(['ca', 'cab', 'ab', 'cab', ''])
})

test('what is being sent takes no keys, and has the focus again once the word of its refusal is closed', async () => {
  const Form = ({ isSent }: { isSent: boolean }) =>
    withDirectives(h('form', [h('input')]), [[vLocked, isSent]])
  const state = show(Form, { isSent: false })
  const field = page.getByRole('textbox')
  await field.click()
  state.isSent = true
  await nextTick()
  await userEvent.keyboard('late')
  void new AlertDialogs().error('Refused')
  await expect.element(page.getByRole('alertdialog')).toBeVisible()
  // The form is unlocked while the alert is still open, so the focus has to wait until OK closes
  // it.
  state.isSent = false
  await page.getByRole('button', { name: 'OK' }).click()
  await expect.element(field).toHaveFocus()
  await expect.element(field).toHaveValue('')
})

test('a search applies once after typing, and never takes typed letters back', async () => {
  // The pause counts from the last key, however slowly the keys arrive here.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const search = new StoreSearch()
  const set = vi.spyOn(search, 'set')
  show(StoreSearchInput, { search, debounceTimeout: 700 })
  const field = page.getByRole('textbox')
  await field.click()
  await userEvent.keyboard('ab')
  vi.advanceTimersByTime(699)
  // The typed 'ab' has not reached `set` yet. Triggering the search now must not cost the field
  // these letters, which the 'abc' below proves.
  search.trigger()
  await userEvent.keyboard('c')
  vi.advanceTimersByTime(699)
  // By now 699 ms have passed since 'c' and 1398 since 'ab', yet nothing is applied: each key
  // starts the pause of 700 ms again.
  expect(set).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1)
  expect(set.mock.calls).toEqual([['abc']])
  // Escape empties the field while the pause for 'abcd' is running, and its end must not bring
  // that text back.
  await userEvent.keyboard('d{Escape}')
  await expect.element(field).toHaveValue('')
  vi.advanceTimersByTime(700)
  expect(search.query).toBe('')
})

test('a field is as wide as its text, within its limits', () => {
  const width = (value: string) => {
    const options = { minWidth: 150, maxWidth: 500 }
    show(
      () =>
        withDirectives(h('input', { value, style: 'width: 300px; box-sizing: border-box' }), [
          [vAutoGrow, options],
        ]),
      {},
    )
    return document.querySelector('input')!.offsetWidth
  }
  // An empty input is left at its own 300 px, as `vAutoGrow` skips a text equal to the one it
  // starts with; `minWidth` comes in with the first letter.
  expect(width('')).toBe(300)
  expect([width('short'), width('long '.repeat(99))]).toEqual([150, 500])
})

test('a palette offers its colours, no colour where asked, and the current one', async () => {
  const onChange = vi.fn()
  show(ColorPickerPalette, { emptyColor: '#0e8054', onChange })
  expect(namesOf(buttons())).toHaveLength(10)
  await page.getByRole('button', { name: '#0e8054' }).click()
  // The button for no colour is named by `emptyColor` but reports null.
  expect(onChange).toHaveBeenLastCalledWith(null)
  show(ColorPickerPalette, { hideCustomColor: true, color: '#123456' })
  expect(namesOf(buttons())).toHaveLength(9)
  expect(buttons().at(-1)).toMatchObject({ ariaLabel: 'Blue #123456', ariaPressed: 'true' })
})

test('an icon from the complete set joins the row', async () => {
  const onChange = vi.fn()
  show(IconPicker, { icon: 'wrench', emptyIcon: false, onChange })
  expect(namesOf(buttons()).slice(-2)).toEqual(['wrench', 'More icons'])
  await page.getByRole('button', { name: 'More icons' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'truck' }).click()
  expect(onChange).toHaveBeenCalledExactlyOnceWith('truck')
  // Counts only inside `main`, where the picker is mounted, whereas `buttons` takes in the whole
  // page.
  expect(namesOf([...document.querySelectorAll('main button')])).toHaveLength(12)
})

test('a coloured element keeps its text readable and gets its own colours back', async () => {
  const state = reactive({ color: '#272932' })
  show(() => withDirectives(h('p', 'Text'), [[vCustomBgcolor, state.color]]), {})
  const { style } = document.querySelector('p')!
  // 0x27, 0x29 and 0x32 are 39, 41 and 50; on so dark a ground the text turns white.
  expect([style.backgroundColor, style.color]).toEqual(['rgb(39, 41, 50)', 'rgb(255, 255, 255)'])
  state.color = ''
  await vi.waitFor(() => expect([style.backgroundColor, style.color]).toEqual(['', '']))
})

test('a long placeholder takes more lines, and gives way to what is typed without a jump', async () => {
  show(WrappingInput, { placeholder: 'Addresses or names, separated by commas (up to 20 at once)' })
  document.querySelector('main')!.style.width = '200px'
  const field = page.getByRole('textbox')
  const hint = document.querySelector<HTMLElement>('[data-text]')!
  const { offsetHeight } = field.element() as HTMLElement
  expect(hint.scrollWidth).toBeLessThanOrEqual(200)
  expect(offsetHeight).toBeGreaterThanOrEqual(hint.offsetHeight)
  await expect.element(hint).toBeVisible()

  await field.fill('ada')
  await expect.element(hint).not.toBeVisible()
  // Compared with the height measured while the hint was showing: three letters would need one
  // line, but the field must not shrink to it.
  expect(field.element()).toHaveProperty('offsetHeight', offsetHeight)
})
