/*
 * Drives whole menus in a real browser page, from a spec to the focus, the fields and the calls
 * that come out. Each test hands a spec to one helper, which mounts the menu and returns its
 * props, so that a test can also change them later like a host. Closing and updates are reported
 * to two mocks shared by the tests and cleared after each. Many records here are plain objects on
 * purpose: a change to them shows only once the menu is told, by a loaded callback, a watch or
 * `touch`. Results that arrive after a slide or a redraw are polled for, not read at once.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createApp, h, reactive, shallowReactive, shallowRef, type App } from 'vue'
import '@/styles/tokens.css'
import '@/styles/base.css'
import '@/app/common'
import { touch } from '@/app/live'
import { replaceService } from '@/app/registry'
import { keepTypedAhead } from '../layers/typeAhead'
import { combinedWatch, valueWatch, type MenuItemSpec, type MenuSpec } from '.'
import PrettyMenu from './PrettyMenu.vue'

/**
 * Reactive, so that a mounted menu can follow it, and shared by all tests, which is why it is set
 * back to online before each.
 */
const connectivity = reactive({ offline: false })
const onClose = vi.fn()
const onUpdate = vi.fn()
let app: App | undefined

/**
 * The props are reactive only at the top: replacing `config` or `actionParams` reaches the menu,
 * while the specs inside stay the very objects that the test wrote.
 */
function show({ params, ...spec }: MenuSpec) {
  const props = shallowReactive({ ...spec, actionParams: params, onClose, onUpdate })
  app = createApp(() => h(PrettyMenu, props))
  app.mount(document.body.appendChild(document.createElement('div')))
  return props
}
const button = (name: string) => page.getByRole('button', { name, exact: true })
/**
 * The text of whatever has the focus. For a button that is its label; for an element around the
 * items it is all their labels run together.
 */
const focused = () => document.activeElement?.textContent?.trim()

beforeEach(() => {
  connectivity.offline = false
  replaceService('connectivity', connectivity)
})
afterEach(() => {
  app?.unmount()
  document.body.replaceChildren()
  // Without this, calls of `onClose` and `onUpdate` would be counted on into the next test.
  vi.clearAllMocks()
})

it('is used by keyboard alone', async () => {
  const action = vi.fn()
  const submit = vi.fn()
  show({
    config: [
      { label: 'Open', action: () => {} },
      { label: 'At least', submenu: [{ input: true, inputType: 'number', submit }] },
      { label: 'Note', submenu: [{ content: true, submit }] },
      { label: 'Hidden', enabled: () => false, action: () => {} },
      {
        label: 'Move',
        submenu: [
          { label: 'Left', action },
          { colorpicker: true, getValue: () => null, action },
        ],
      },
    ],
  })
  button('Open').element().focus()
  // Down to "At least", then right into its panel, where the field takes the focus without a
  // further key.
  await userEvent.keyboard('{ArrowDown}{ArrowRight}')
  await expect.poll(() => document.activeElement?.tagName).toBe('INPUT')
  // Enter submits the number 7, not the text, and leaves the panel open; Escape then goes back one
  // panel, to the entry that led there.
  await userEvent.keyboard('7{Enter}{Escape}')
  expect(submit.mock.calls[0][0]).toBe(7)
  await expect.poll(focused).toBe('At least')
  await userEvent.keyboard('{ArrowDown}{ArrowRight}')
  await expect.poll(() => document.activeElement?.tagName).toBe('TEXTAREA')
  await userEvent.keyboard('{Escape}')
  await expect.poll(focused).toBe('Note')
  // "Hidden" is not drawn, so one step down from "Note" is "Move".
  await userEvent.keyboard('{ArrowDown}{ArrowRight}')
  await expect.poll(focused).toBe('Left')
  await userEvent.keyboard('{Escape}')
  await expect.poll(focused).toBe('Move')
  // The letter looks the entry up, and Enter opens its submenu just as the right arrow does.
  await userEvent.keyboard('m{Enter}')
  await expect.poll(focused).toBe('Left')
  // In the colours the right arrow moves sideways to the next one, where it would open a submenu
  // on an ordinary entry.
  await userEvent.keyboard('{ArrowDown}{ArrowRight}{ArrowRight}{Enter}')
  expect(action.mock.calls[0][1]).toBe('#FED766')
  // Only the choice of a colour has closed the menu: neither the submitted number nor any Escape
  // in a submenu did.
  expect(onClose).toHaveBeenCalledOnce()
})

// Letters typed in a row make one text, matched with the start of a label: "xl" stays on "XL" and
// does not go on to "L", and "air" passes over "Rail". The same letter twice steps on, from "No"
// to "No way". A blank within the text belongs to it and does not press the button.
it.each([
  ['xl', 'XL'],
  ['air', 'Air'],
  ['no way', 'No way'],
  ['nn', 'No way'],
  ['rail ', ''],
  ['road train{Enter}', ''],
])('finds by the letters "%s" the item "%s", and presses none', async (letters, wanted) => {
  const pressed = vi.fn()
  const labels = ['L', 'XL', 'Rail', 'Air', 'No', 'No way']
  show({
    config: labels.map((label) => ({ label, noCloseAfterAction: true, action: () => void pressed(label) })),
  })
  button('L').element().focus()
  await userEvent.keyboard(letters)
  // An empty `wanted` means that nothing was found: the focus has left the buttons for an element
  // that holds them all, whose text is "LXLRailAirNoNo way". Enter then has no button to press.
  expect(focused()).toBe(wanted || labels.join(''))
  expect(pressed).not.toHaveBeenCalled()
})

it('presses what was looked up by a blank after a rest', async () => {
  const action = vi.fn()
  show({ config: [{ label: 'Ship' }, { label: 'Rail', action }] })
  button('Ship').element().focus()
  await userEvent.keyboard('r')
  // Makes every event claim to come two seconds from now, so the pause needs no waiting. The blank
  // no longer continues the "r" typed before and presses the focused button instead.
  const later = vi.spyOn(Event.prototype, 'timeStamp', 'get').mockReturnValue(performance.now() + 2000)
  await userEvent.keyboard(' ')
  later.mockRestore()
  expect(action).toHaveBeenCalledOnce()
})

it('leaves fields as they are for those who walk past them', async () => {
  const changed = vi.fn()
  // A native select changes its value on the arrow and page keys, and a number field steps on the
  // arrows, unless the menu keeps these keys from them.
  const choice = () => h('select', { onChange: changed }, [h('option', 'None'), h('option', 'Done')])
  show({
    config: [
      { label: 'First', action: () => {} },
      { component: choice },
      { input: true, inputType: 'number', submit: changed },
      { label: 'Last', action: () => {} },
    ],
  })
  button('First').element().focus()
  await userEvent.keyboard('{ArrowDown}{PageDown}{ArrowDown}{ArrowDown}')
  await expect.poll(focused).toBe('Last')
  // Three steps, one for each stop on the way back: the number field, the select, "First".
  await userEvent.keyboard('{ArrowUp}{ArrowUp}{ArrowUp}')
  await expect.poll(focused).toBe('First')
  expect(changed).not.toHaveBeenCalled()
})

it.each<[outcome: string, item: Omit<MenuItemSpec & object, 'type'>, runs: boolean, closes: boolean]>([
  ['runs and closes', {}, true, true],
  ['stays open', { noCloseAfterAction: true }, true, false],
  ['refuses the current choice', { selected: () => true }, false, false],
  ['accepts the current choice', { selected: () => true, enableActionOnselected: true }, true, true],
  ['refuses what is disabled', { disabled: () => true }, false, false],
  ['refuses what needs the connection', { offline: false }, false, false],
])('%s', async (_outcome, rules, runs, closes) => {
  // Offline in every row of the table, which shows that only an item marked `offline: false` is
  // held back by it.
  connectivity.offline = true
  const action = vi.fn()
  const item = { label: 'Item', action, ...rules } as MenuItemSpec
  const props = show({ config: [item], params: 1 })
  // Changed after mounting: the action must get 2, so the parameters are read at the click and not
  // when the menu is built.
  props.actionParams = 2
  // Forced, because an ordinary click would wait for a disabled button to become enabled.
  await button('Item').click({ force: true })
  expect(action.mock.calls).toEqual(runs ? [[expect.any(Event), item, 2]] : [])
  expect(onClose).toHaveBeenCalledTimes(closes ? 1 : 0)
})

it('shows another menu from its start when the host gives one', async () => {
  const props = show({ config: [{ label: 'A', submenu: [{ label: 'B' }] }] })
  await button('A').click()
  await expect.element(button('B')).toBeVisible()
  // The user is one panel deep at this point; the old path means nothing in the new config, so the
  // menu starts over.
  props.config = [{ label: 'C' }]
  await expect
    .poll(() =>
      page
        .getByRole('button')
        .elements()
        .map((element) => element.textContent),
    )
    .toEqual(['C'])
})

it('fetches once, and watches for as long as the panel is shown', async () => {
  // Plain, so the new label appears only because `loaded` has the items asked for again.
  const label = { now: 'Loading' }
  const stop = vi.fn()
  const watch = vi.fn(() => stop)
  const fetchData = vi.fn((loaded: () => void) => {
    label.now = 'Loaded'
    loaded()
  })
  show({
    config: [{ label: 'More', submenu: () => () => [{ label: label.now }], options: { fetchData, watch } }],
    options: { transition: 0 },
  })
  // On each visit the data are already there or come at once, but the watch starts anew: the
  // counts of fetch, watch and stop are 1, 1, 0 on the first visit and 1, 2, 1 on the second.
  for (let visit = 1; visit <= 2; visit++) {
    await page.getByText('More', { exact: true }).click()
    await expect.element(button('Loaded')).toBeVisible()
    expect([fetchData, watch, stop].map(({ mock }) => mock.calls.length)).toEqual([1, visit, visit - 1])
    // While the panels slide, "More" can be there twice, in the panel that leaves and as the way
    // back in the new one; the next click needs exactly one.
    await expect.poll(() => button('More').elements().length).toBe(1)
    await button('More').click()
    await expect.poll(() => page.getByText('Loaded').elements().length).toBe(0)
  }
  // Going back ends the watch of the panel left, so after two visits none is still running.
  expect(stop).toHaveBeenCalledTimes(2)
  expect(onUpdate.mock.calls.flat()).toContain('panelSwitchEnd')
})

it('filters by typing, and opens the groups that hold a match', async () => {
  const item = (label: string): MenuItemSpec => ({ label, filterable: true, action: () => {} })
  show({
    config: [
      item('Amal'),
      { type: 'expandable-items', label: 'Team', filterable: true, items: [item('Bruno'), item('Chloé')] },
      {
        type: 'expandable-items',
        label: 'Guests',
        filterable: true,
        items: [item('Dora'), '--', item('Emil')],
      },
    ],
  })
  button('Amal').element().focus()
  // The focus is on a button, yet the letters land in the filter field, with their case kept.
  // "Team" stays for the sake of "Bruno", while "Guests" goes: the line between its items passes
  // the filter but does not count as a match.
  await userEvent.keyboard('bRu')
  await expect.element(page.getByPlaceholder('Filter')).toHaveValue('bRu')
  await expect.element(button('Bruno')).toBeVisible()
  expect(
    page
      .getByRole('button')
      .elements()
      .map((element) => element.textContent?.trim()),
  ).toEqual(['Team', 'Bruno'])
  // This matches the label of the group and none of its items, so the group is shown closed, and
  // the click opens it.
  await page.getByPlaceholder('Filter').fill('guest')
  await button('Guests').click()
  await expect.element(button('Emil')).toBeVisible()
  await userEvent.clear(page.getByPlaceholder('Filter'))
  // "Team" was open only because of the filter, so it closes again with it.
  await expect.element(button('Bruno')).not.toBeInTheDocument()
  await expect.element(button('Amal')).toBeVisible()
})

it('takes with Enter the first entry that the filter leaves, and begins the filter anew', async () => {
  const action = vi.fn()
  const item = (label: string): MenuItemSpec => ({
    label,
    filterable: true,
    noCloseAfterAction: true,
    // Passes on the label alone and returns nothing, so the calls can be compared as a plain list
    // of names.
    action: () => void action(label),
  })
  show({
    config: [
      { label: 'Nobody', action },
      item('Amal'),
      item('Dieterich'),
      { ...(item('Dieter') as object), small: 'Guest', selected: () => true, enableActionOnselected: true },
      { type: 'expandable-items', label: 'Team', filterable: true, items: [item('Bruno'), item('Chloé')] },
    ],
  })
  await page.getByPlaceholder('Filter').click()
  // The first Enter meets an empty filter and must take nothing, although there are entries to
  // take.
  await userEvent.keyboard('{Enter}chl')
  await expect.element(button('Chloé')).toBeVisible()
  // Taking "Chloé" empties the filter, so the second Enter does nothing and "am" begins a new
  // text. "Nobody" is drawn under any filter, not being filterable, but Enter does not take it,
  // neither as the first entry above "Amal" nor by its own name.
  await userEvent.keyboard('{Enter}{Enter}am{Enter}nobody{Enter}')
  // Who has that very name comes first, and who is chosen already stays so.
  await userEvent.clear(page.getByPlaceholder('Filter'))
  // "Dieterich" stands earlier and contains the text too; had the order decided, its name would be
  // a third call.
  await userEvent.keyboard('dieter{Enter}')
  expect(action.mock.calls).toEqual([['Chloé'], ['Amal']])
})

// The fields of a row are spread over the common spec and win over it. A decimal comma is read as
// a point, so "12,5" gives 12.5; "12 13" is no number and is not taken for an empty value either;
// 0 is a value like any other.
it.each<[what: string, item: object, typed: string, submitted: unknown[]]>([
  ['a new text', {}, 'New', ['New']],
  ['no unchanged text', {}, 'Old', []],
  ['an unchanged text on demand', { allowUnchagedDefaultValue: true }, 'Old', ['Old']],
  ['no empty text', {}, '', []],
  ['an empty text on demand', { allowEmptyValue: true }, '', ['']],
  ['a number', { inputType: 'number', defaultValue: null }, '12,5', [12.5]],
  ['nothing that is no number', { inputType: 'number', allowEmptyValue: true }, '12 13', []],
  ['zero', { inputType: 'number', defaultValue: null }, '0', [0]],
])('submits %s', async (_what, fields, typed, submitted) => {
  const submit = vi.fn()
  show({
    config: [{ input: true, placeholder: 'Title', defaultValue: 'Old', submit, ...fields }],
  })
  await page.getByPlaceholder('Title').fill(typed)
  await userEvent.keyboard('{Enter}')
  expect(submit.mock.calls.map(([value]: unknown[]) => value)).toEqual(submitted)
})

it('submits once on leaving a field, but neither while the field is being cleared nor after Escape', async () => {
  const submit = vi.fn()
  show({
    config: [
      {
        input: true,
        placeholder: 'Title',
        submitOnBlur: true,
        allowEmptyValue: true,
        reset: () => {},
        submit,
      },
      { label: 'Next', noCloseAfterAction: true, action: () => {} },
    ],
  })
  await page.getByPlaceholder('Title').fill('a')
  // The click takes the focus from the field, which would submit "a" if leaving it for its own
  // button counted as leaving.
  await button('Clear').click()
  expect(submit).not.toHaveBeenCalled()
  await userEvent.keyboard('b{Enter}')
  // "b" went out with Enter, so leaving the field must not send it a second time.
  await button('Next').click()
  await page.getByPlaceholder('Title').click()
  // Escape gives "c" up, and leaving the field afterwards does not bring it back.
  await userEvent.keyboard('c{Escape}')
  await button('Next').click()
  expect(submit.mock.calls.map(([value]: unknown[]) => value)).toEqual(['b'])
})

// Blanks alone count as empty. Without `allowEmptyValue` neither Enter nor leaving the field
// submits, and the default value returns.
it.each(['', '  '])('shows the stored name again when "%s" is left in its place', async (typed) => {
  const submit = vi.fn()
  show({
    config: [
      { input: true, placeholder: 'Title', defaultValue: 'Old', submitOnBlur: true, submit },
      { label: 'Next', noCloseAfterAction: true, action: () => {} },
    ],
  })
  await page.getByPlaceholder('Title').fill(typed)
  await userEvent.keyboard('{Enter}')
  await button('Next').click()
  await expect.element(page.getByPlaceholder('Title')).toHaveValue('Old')
  expect(submit).not.toHaveBeenCalled()
})

it('does what follows a submit only once that has succeeded', async () => {
  // Two ways to refuse, a rejected promise and a returned false. From the third call on the mock
  // returns undefined, which counts as success.
  const submit = vi.fn().mockRejectedValueOnce(new Error('Refused')).mockReturnValueOnce(false)
  show({ config: [{ input: true, placeholder: 'Title', submit, afterSubmit: {} }] })
  // The text has to survive the first refusal, or the second Enter would have nothing to submit.
  await userEvent.type(page.getByPlaceholder('Title'), 'a{Enter}{Enter}')
  expect([submit.mock.calls.length, onClose.mock.calls.length]).toEqual([2, 0])
  await userEvent.keyboard('{Enter}')
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce())
})

it('returns to its first panel after a date, too', async () => {
  const select = vi.fn()
  const date: MenuItemSpec = { datepicker: true, select, afterSubmit: { resetAfterAction: true } }
  show({ config: [{ label: 'Before', submenu: [date] }] })
  await button('Before').click()
  // The 15th is in the grid of each month just once; days near either end of a month can appear
  // again from its neighbours.
  await page.getByText('15', { exact: true }).click()
  expect(select).toHaveBeenCalledOnce()
  await expect.element(page.getByRole('grid')).not.toBeInTheDocument()
})

it('keeps the focus where a date was taken away', async () => {
  show({ config: [{ datepicker: true, select: vi.fn(), defaultValue: new Date() }] })
  // Ticking the box removes the date and redraws the picker; the box must remain the same focused
  // element for keyboard users.
  const noDate = page.getByRole('checkbox', { name: 'No date' })
  await noDate.click()
  await expect.element(noDate).toBeChecked()
  await expect.element(noDate).toHaveFocus()
})

it('a field that closes its menu begins with a refused text the next time', async () => {
  const submit = vi.fn().mockRejectedValueOnce(new Error('Refused')).mockResolvedValue(undefined)
  // "Mine" is refused in the first round, so the second begins with it; there it is accepted, so
  // the third begins with the default again. The spec is built anew each time, so the text cannot
  // be kept on the spec object.
  for (const begins of ['List 2', 'Mine', 'List 2']) {
    show({
      config: [{ input: true, placeholder: 'Title', defaultValue: 'List 2', submit, closeAfterSubmit: true }],
    })
    // The menus of earlier rounds are still in the page; the newest is the last.
    const field = page.getByPlaceholder('Title').last()
    await expect.element(field).toHaveValue(begins)
    await field.fill('Mine')
    await userEvent.keyboard('{Enter}')
  }
})

it('shows a colour of its own in the last place, whatever its letter case', async () => {
  const colors = ['#aabbcc', '#112233']
  let value = '#AABBCC'
  show({
    config: [
      {
        colorpicker: true,
        colors,
        getValue: () => value,
        noCloseAfterAction: true,
        // Writes a plain variable, so the new colour shows only if the menu calls `getValue` again
        // after the action.
        action: (_event, color) => (value = color!),
        hasColorPalette: true,
      },
    ],
  })
  const pressed = () =>
    page
      .getByRole('button', { pressed: true })
      .elements()
      .map(({ ariaLabel }) => ariaLabel)
  // "#AABBCC" is recognised as the listed "#aabbcc" and so takes no extra place.
  expect(pressed()).toEqual(['Blue #aabbcc'])
  await button('More colors').click()
  await page.getByRole('textbox', { name: 'Color' }).fill('#abcdef')
  await userEvent.keyboard('{Enter}{Escape}')
  // "#abcdef" is not in the list, so it is shown in place of the last colour, "#112233", and the
  // number of places stays the same.
  await expect.poll(pressed).toEqual(['Blue #abcdef'])
  await expect.element(button('Blue #112233')).not.toBeInTheDocument()
})

it('follows records without being told', async () => {
  const card = { finished: false }
  show({
    config: [
      { label: 'Finish', enabled: () => !card.finished },
      { label: 'Done', checkbox: true, value: () => card.finished, toggle() {} },
    ],
  })
  await expect.element(button('Finish')).toBeVisible()
  card.finished = true
  // The assignment alone goes unnoticed, as the card is not reactive; `touch` announces it, and
  // both `enabled` and `value` are asked again although the spec has no watch.
  touch(card)
  await expect.element(button('Finish')).not.toBeInTheDocument()
  await expect.element(page.getByRole('checkbox')).toBeChecked()
})

it('asks the rows of a fixed list again when its data have come', async () => {
  let hasData = false
  let loaded = () => {}
  // Keeps the callback, so the test decides when the data arrive. The menu must have called this
  // while being mounted; otherwise `loaded` would still be the empty function and "Late" would not
  // appear.
  show({
    config: [{ label: 'Late', enabled: () => hasData }],
    options: { fetchData: (done) => (loaded = done) },
  })
  hasData = true
  loaded()
  await expect.element(button('Late')).toBeVisible()
})

it('leaves typed text and Enter with their field when a combined watch puts others before it', async () => {
  const list = { names: ['Old'] }
  const canAdd = shallowRef(false)
  const submit = vi.fn()
  const items = (): MenuItemSpec[] => [
    ...(canAdd.value ? [{ input: true as const, placeholder: 'Add' }] : []),
    ...list.names.map((name): MenuItemSpec => ({
      input: true,
      defaultValue: name,
      // Reports the name of the list beside the text, which tells whose field was submitted.
      submit: (text: string) => void submit(name, text),
    })),
  ]
  show({
    config: () => items,
    options: {
      watch: combinedWatch(
        list,
        valueWatch(() => canAdd.value),
      ),
    },
  })
  // The locator is evaluated anew at each use: it finds one field here, then two, then three.
  const fields = page.getByRole('textbox')
  await fields.fill('Typed')
  // Puts a field before the one being typed in, through the `list` source of the combined watch;
  // `canAdd` below does the same through the other source. If fields were matched by their
  // position, "Typed" and the focus would pass to another name.
  list.names.unshift('New')
  touch(list)
  await expect.poll(() => fields.all().length).toBe(2)
  canAdd.value = true
  await expect.poll(() => fields.all().length).toBe(3)
  await userEvent.keyboard('{Enter}')
  expect(submit.mock.calls).toEqual([['Old', 'Typed']])
})

it('goes with End to the last row of a long list', async () => {
  show({ config: Array.from({ length: 200 }, (_, index) => ({ label: `Row ${index + 1}` })) })
  button('Row 1').element().focus()
  // A long list may leave out rows at first, so the remaining ones have to be drawn before the
  // last can take the focus.
  await userEvent.keyboard('{End}')
  await expect.poll(focused).toBe('Row 200')
})

it('takes back a text, a picture and a choice that were refused, and follows a choice made elsewhere', async () => {
  // Each of the four items below gets a rejected promise, so each has to return to what it showed
  // before.
  const refuse = () => Promise.reject(new Error('No'))
  const sizes = [{ name: 'S' }, { name: 'M' }, { name: 'L' }]
  const stored = shallowRef(sizes[0])
  const box = { selectbox: true, selectOptions: sizes, optionsLabelProperty: 'name', select: refuse } as const
  show({
    config: () => () => [
      { input: true, placeholder: 'New', resetOnSubmit: true, submit: refuse },
      { ...box, defaultValue: stored.value },
      { iconpicker: true, getValue: () => 'anchor', action: refuse, noCloseAfterAction: true },
      {
        filepicker: true,
        initialFile: { url: 'data:image/gif;base64,R0lGODlhAQABAAAAACw=', name: 'Logo' },
        action: refuse,
        noCloseAfterAction: true,
      },
    ],
    options: { watch: valueWatch(() => stored.value) },
  })
  // With `resetOnSubmit` the field would be emptied; as the submit fails, "Mine" has to be there
  // again.
  await page.getByPlaceholder('New').fill('Mine')
  await userEvent.keyboard('{Enter}')
  await page.getByRole('combobox').selectOptions('M')
  await button('road').click()
  // `getValue` still says "anchor", so the refused "road" must not remain marked.
  await expect.element(button('anchor')).toHaveAttribute('aria-pressed', 'true')
  await button('Remove').click()
  await expect.element(page.getByAltText('Logo')).toBeInTheDocument()
  await expect.element(page.getByPlaceholder('New')).toHaveValue('Mine')
  await expect.element(page.getByRole('combobox')).toHaveDisplayValue('S')
  // "M" was refused and "S" shown again; a stored value that changes from outside must still get
  // through, by way of the watch, and replace it.
  stored.value = sizes[2]
  await expect.element(page.getByRole('combobox')).toHaveDisplayValue('L')
})

it('shows a file that is no picture by its name', async () => {
  const file = new File(['%PDF'], 'plan.pdf', { type: 'application/pdf' })
  show({ config: [{ filepicker: true, initialFile: file, action: () => {} }] })
  await expect.element(page.getByText('plan.pdf')).toBeVisible()
  // `query` gives null when nothing is found. Both checks are needed, since a picture with this
  // name as its alternative text would not be visible text.
  expect(page.getByRole('img', { name: 'plan.pdf' }).query()).toBeNull()
})

it('leaves all that is typed while it is busy to what comes then', async () => {
  keepTypedAhead()
  const action = vi.fn()
  show({
    config: [
      { label: 'Upload', action },
      { filepicker: true, getIsLoading: () => true, action },
    ],
  })
  const field = document.body.appendChild(document.createElement('input'))
  button('Upload').element().focus()
  await userEvent.keyboard('up')
  // The letters typed before are handed to the field once it takes the focus, in their order.
  field.focus()
  await expect.poll(() => field.value).toBe('up')
})
