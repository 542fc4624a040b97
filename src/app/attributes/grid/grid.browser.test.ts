/*
 * Drives the grid, the form and the editors of fields in a real browser, with real keys and
 * clicks. Most tests put one field on the page through `show`, act on it, and compare what its
 * imitated server was sent with what the page displays. Before each test local values are cleared
 * and shared services replaced, so that tests do not depend on their order. Since the page renders
 * later than the data changes, expectations about elements wait, and a list of sent values is
 * compared only once something visible has settled.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createApp, h, shallowRef, type VNode } from 'vue'
import { ModelAttributeGroup } from '@/app/card-models/ModelAttributeGroup'
import '@/app/card-models'
import '@/app/common'
import { clearLocal, writeLocal } from '@/app/common/browser/localValue'
import { Hotkeys } from '@/app/common/hotkeys/hotkeys'
import { translation } from '@/app/common/translation'
import '@/app/common/withCards'
import { replaceService, services } from '@/app/registry'
import { rootScreen } from '@/app/screen'
import type { Attribute, FieldTypeName, Project } from '@/services/records'
import '@/styles/base.css'
import '@/styles/tokens.css'
import '..'
import { AttributeGroup } from '../AttributeGroup'
import type { Done, Failed } from '../AttributeList'
import AttributeOptions from '../definition/AttributeOptions.vue'
import type { FieldOwner } from '../descriptor'
import { updateDefinition } from '../widget/updateDefinition'
import AttributeForm from './AttributeForm.vue'
import AttributeGrid from './AttributeGrid.vue'

/**
 * Exact, since "a" would otherwise also match the button "Clear".
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
/**
 * A locator searches anew on each use, so it can be made before anything is mounted.
 */
const input = page.getByRole('textbox', { name: 'Note' })
const note = (type: FieldTypeName): Attribute => ({ id: 1, name: 'Note', type })

/**
 * Replaces the whole body. The button "Elsewhere" gives tests something outside the application to
 * click on, or to open a drop at.
 */
function mount(render: () => VNode): void {
  document.body.innerHTML = '<button>Elsewhere</button><main style="padding: 2rem"></main>'
  const app = createApp(render)
  app.mount('main')
  onTestFinished(() => app.unmount())
}

/** The field of a card whose server notes what it is sent, and refuses while told to. */
function show(type: FieldTypeName, value?: unknown) {
  // Tests hold on to this object and may set `refuses` halfway.
  const server = { sent: [] as unknown[], refuses: false }
  const attribute = note(type)
  // A new id for each call, so that nothing kept under the id of a card reaches the next test.
  const obj = { id: ++cards, attributes: [] } as FieldOwner
  // Writes to the card without passing `cardActions`. It plays both the storage of the server and,
  // through `change`, a colleague whose edits are not listed in `sent`.
  const local = new AttributeGroup([attribute])
  // Notes the request before deciding on it, so a refused one is listed too but leaves the card as
  // it was. Clearing is noted as null.
  const answer = (sent: unknown, done?: Done, failed?: Failed) => {
    server.sent.push(sent)
    if (server.refuses) return failed?.()
    if (sent === null) local.clearObjAttribute(obj, attribute, done)
    else local.setObjAttribute(obj, attribute, sent, done)
  }
  replaceService('cardActions', {
    setAttribute: (_card, _field, sent, done, failed) => answer(sent, done, failed),
    clearAttribute: (_card, _field, done, failed) => answer(null, done, failed),
  })
  const change = (to: unknown) => local.setObjAttribute(obj, attribute, to)
  if (value !== undefined) change(value)
  const attributeGroup = new ModelAttributeGroup(null, null, [attribute])
  attributeGroup.refresh = () => Promise.resolve()
  mount(() => h(AttributeGrid, { attributeGroup, obj, editable: true }))
  return { server, change, place: { attributeGroup, attribute, obj } }
}
let cards = 0

// Also undoes what single tests replace, and gives `Hotkeys` a fresh start without the bindings of
// the last test.
beforeEach(() => {
  clearLocal()
  writeLocal('activeEditor', 'markdown')
  replaceService('hotkeys', new Hotkeys())
  replaceService('connectivity', { offline: false })
  replaceService('rolePermissions', { canEditAttribute: () => true, isAllowedInProject: () => true })
  replaceService('projectStore', { tryGetForCard: () => null })
})

// Each row has a title, type, stored value, the label to click, the keys, and what the server must
// have been sent. Typing "b" over "a" sends "b" and not "ab", because the old text is selected
// when the edit starts. In the third row the final blank would press "Clear" and add a null if Tab
// had stopped there.
test.for<[string, FieldTypeName, unknown, string, string, unknown[]]>([
  ['Enter saves once', 'text', 'a', 'a', 'b{Enter}', ['b']],
  ['leaving saves', 'text', 'a', 'a', 'b{Tab}{Tab}', ['b']],
  ['Tab leads past what clears the last value', 'text', 'a', 'a', 'b{Enter}{Tab} ', ['b']],
  ['Escape gives up', 'text', 'a', 'a', 'b{Escape}', []],
  ['passing through writes nothing', 'text', 'a', 'a', '{Tab}{Tab}', []],
  ['a text keeps its colour', 'text', 'a [#ff0000]', 'a', 'b{Enter}', ['b [#ff0000]']],
  ['a zero can be cleared', 'number', 0, '0', '{Backspace}{Enter}', [null]],
  ['a link keeps its label', 'url', ['Shop', 'a.example'], 'Shop', '{End}/b{Enter}', ['Shop a.example/b']],
])('%s', async ([, type, value, label, keys, sent]) => {
  const { server } = show(type, value)
  await button(label).click()
  await expect.element(input).toHaveFocus()
  await userEvent.keyboard(keys)
  // Waits until no input is left, or an empty one. Without it the rows that expect nothing to be
  // sent could pass before the edit has ended.
  await expect.poll(() => document.querySelector('input')?.value ?? '').toBe('')
  expect(server.sent).toEqual(sent)
})

test('a number reads, and is typed, as in the language of the application', async () => {
  await translation.loadAndSet('de')
  // The language is shared by the tests, so it has to be put back.
  onTestFinished(() => translation.set('en'))
  const { server } = show('number', 12.5)
  await button('12,5').click()
  await userEvent.keyboard('{End}5{Enter}')
  // Read and typed with a comma, but sent with a point.
  await expect.poll(() => server.sent).toEqual(['12.55'])
})

test('half a number does not clear the field', async () => {
  const { server } = show('number', 5)
  await button('5').click()
  // "1e" replaces the 5 and is no number. Taking it for an empty input would send null and lose
  // the value.
  await userEvent.keyboard('1e{Enter}')
  await expect.element(input).toHaveAttribute('aria-invalid', 'true')
  expect(server.sent).toEqual([])
})

test('a colour is chosen without ending the edit', async () => {
  const { server } = show('text', 'a')
  await button('a').click()
  // The click takes the focus from the input, which would normally save. Here the edit has to go
  // on, so that text and colour are sent together, once.
  await button('Background color').click()
  await button('Turquoise #009FB7').click()
  await expect.element(input).toHaveFocus()
  await userEvent.keyboard('{Enter}')
  expect(server.sent).toEqual(['a [#009fb7]'])
})

test('leaving a text for its colour saves it and waits there', async () => {
  const { server } = show('text', 'a')
  await button('a').click()
  // Going back by key does end the edit, unlike a click on the colour. The focus must survive the
  // change from input to plain value.
  await userEvent.keyboard('b{Shift>}{Tab}{/Shift}')
  await expect.poll(() => server.sent).toEqual(['b'])
  await expect.element(button('Background color')).toHaveFocus()
})

test.for([
  ['on a card', AttributeGrid],
  ['in a form', AttributeForm],
] as const)('Tab leads from a text to the next value, ready for typing, %s', async ([, grid]) => {
  const fields = (['text', 'text', 'bool'] as const).map((type, index): Attribute => ({
    id: index + 1,
    name: `Field ${index + 1}`,
    type,
  }))
  const attributeGroup = new AttributeGroup(fields)
  const obj: FieldOwner = {}
  // The second field starts with a value, so "two" shows that Tab selected the old text and did
  // not append to it.
  attributeGroup.setObjAttribute(obj, fields[1], 'old')
  mount(() => h(grid, { attributeGroup, obj, editable: true, attributesEditable: true }))
  await page.getByRole('textbox', { name: 'Field 1' }).click()
  await userEvent.keyboard('one{Enter}{Tab}two{Tab}')
  await expect.element(page.getByRole('switch')).toHaveFocus()
  const held = () => fields.map((field) => attributeGroup.getObjAttribute(obj, field)?.value)
  // Undefined for the switch: Tab gave it the focus without switching it.
  await expect.poll(held).toEqual(['one', 'two', undefined])
})

// An empty field shows its input right away, a filled one shows its value as a button. The
// arriving 5 must not cause that swap under the cursor.
test('an empty field that a colleague fills keeps the focus in its input', async () => {
  const { change } = show('number')
  await input.click()
  change(5)
  await expect.element(input).toHaveValue('5')
  await expect.element(input).toHaveFocus()
})

// Each row gives the type, the stored value, what to click to change it, and what has to be
// visible again after the refusal.
test.for([
  ['bool', true, page.getByRole('switch'), page.getByRole('switch', { checked: true })],
  ['text', 'a', button('Clear'), button('a')],
] as const)('a refused %s shows the stored value again', async ([type, value, control, stored]) => {
  const { server } = show(type, value)
  server.refuses = true
  await control.click()
  expect(server.sent).toHaveLength(1)
  await expect.element(stored).toBeVisible()
})

test('a rich text keeps its draft through a refusal and a click elsewhere', async () => {
  const { server } = show('content', 'Old')
  await button('Edit').click()
  await input.fill('New')
  server.refuses = true
  await button('Save').click()
  await button('Elsewhere').click()
  await button('View').click()
  server.refuses = false
  await button('Save').click()
  await expect.element(button('Edit')).toHaveFocus()
  // The refused attempt is listed as well, so the second "New" proves that the draft was kept.
  expect(server.sent).toEqual(['New', 'New'])
  await expect.element(button('View')).not.toBeInTheDocument()
})

test("saving an untouched rich text leaves a colleague's change alone", async () => {
  const { server, change } = show('content', 'Old')
  await button('Edit').click()
  // The draft has to exist before the colleague's change arrives, or the test would show nothing.
  await expect.element(button('Save')).toBeVisible()
  change('Theirs')
  await button('Save').click()
  await expect.element(page.getByText('Theirs')).toBeVisible()
  // Sending the untouched "Old" here would overwrite "Theirs".
  expect(server.sent).toEqual([])
})

test('an editor opens in a drop with the focus, and closes when it has saved', async () => {
  const { server, place } = show('text', 'a')
  const onDone = vi.fn()
  services.attributeEditor.open(button('Elsewhere').element() as HTMLElement, rootScreen, {
    ...place,
    onDone,
  })
  await expect.element(page.getByRole('dialog').getByRole('textbox')).toHaveFocus()
  await userEvent.keyboard('b{Enter}')
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  // Enter saves and closing takes the focus away, yet both may report the end only once.
  expect([server.sent, onDone.mock.calls.length]).toEqual([['b'], 1])
})

test('the editor of a cell gives the keys back before the server has answered', async () => {
  const { place } = show('number')
  // Replaced after `show`, which sets its own. This one never answers, so the focus can only
  // return without waiting.
  replaceService('cardActions', { setAttribute: () => {} })
  const cell = button('Elsewhere').element() as HTMLElement
  cell.role = 'cell'
  services.attributeEditor.open(cell, rootScreen, place)
  await expect.element(page.getByRole('dialog').getByRole('textbox')).toHaveFocus()
  await userEvent.keyboard('62{Enter}')
  await expect.element(cell).toHaveFocus()
})

test('an editor in a menu stays when it loses the focus, and leads back when it has saved', async () => {
  const { server, place } = show('text', 'a')
  const menu = services.attributeGroupMenuFactory.get({ ...place, project: {} as Project })
  const drop = services.menuDropdown.open(button('Elsewhere').element() as HTMLElement, menu, rootScreen)
  onTestFinished(() => drop.destroy())
  await button('Note').click()
  await expect.element(input).toHaveFocus()
  // Tab leaves the input without saving. The draft "b" stays, the later "c" is added to it, and a
  // single "bc" is sent.
  await userEvent.keyboard('b{Tab}')
  await input.click()
  await userEvent.keyboard('c{Enter}')
  await expect.element(button('Note')).toBeVisible()
  expect(server.sent).toEqual(['bc'])
})

test('a form hands on each key, files apart, and shows new and moved fields in their places', async () => {
  const files: Attribute = { id: 2, name: 'Proof', type: 'files', position: 1 }
  const attributeGroup = new AttributeGroup([{ ...note('text'), position: 0 }, files])
  const obj = { attributes: [] }
  const sent = shallowRef({ data: {}, files: {} })
  // Assigns a new object each time, because a `shallowRef` does not notice changes inside the old
  // one.
  const take = (key: string) => (value?: object) => (sent.value = { ...sent.value, [key]: value })
  const listeners = { 'onUpdate:data': take('data'), 'onUpdate:files': take('files') }
  mount(() => h(AttributeForm, { attributeGroup, obj, ...sent.value, ...listeners }))
  attributeGroup.appendObjAttribute(obj, files, { id: 9, name: 'a.txt' })
  await input.fill('x')
  // Keys are field ids. Files are handed on as a list of their ids, apart from the other data.
  expect(sent.value).toEqual({ data: { 1: 'x' }, files: { 2: [9] } })
  await input.fill('')
  expect(sent.value.data).toEqual({})

  // From Note, Proof the move makes Proof, Note, and the new field at index 1 comes between them.
  void attributeGroup.move(files, null, 0)
  void attributeGroup.create(obj, 'number', null, 1)
  const names = () => [...document.querySelectorAll('.field-name')].map((name) => name.textContent.trim())
  await expect.poll(names).toEqual(['Proof', 'number n°1', 'Note'])

  await updateDefinition({ attributeGroup, attribute: attributeGroup.get('number n°1')! }, { type: 'bool' })
  await expect.element(page.getByRole('switch')).not.toHaveAttribute('autofocus')
})

test('a new field keeps its options until it gets another type', async () => {
  const loader = { get: (id: string) => Promise.resolve({ id, options: [] }) }
  replaceService('attributeTypeStore', { loader: () => loader as never })
  const attribute = { name: 'New', type: 'date', options: { time: true } } as unknown as Attribute
  mount(() => h(AttributeOptions, { attribute, editable: true }))
  await button(/Date/).click()
  // Picking the type it already has must not reset `time`. Another type replaces the options as a
  // whole.
  expect(attribute.options).toEqual({ time: true })
  await button(/Multiple choice Choose a value/).click()
  expect([attribute.type, attribute.options]).toEqual(['group_type', { one_group_per_card: true }])
})
