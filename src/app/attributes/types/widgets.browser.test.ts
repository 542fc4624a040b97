/*
 * Mounts field widgets and editors in a real browser page and works them by role, label and
 * keyboard, as a user would. A helper builds a field, its group and its owner, and mounting
 * helpers hand back a function that reads the value held at that moment. Services that would reach
 * a server or a dialog are replaced before each test or inside it, so a test has to install its
 * own stubs before it mounts anything.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createApp, h, type Component } from 'vue'
import '@/app/card'
import '@/app/card/withCards'
import '@/app/card-groups'
import '@/app/card-groups/withCards'
import '@/app/card-models'
import '@/app/common'
import '@/app/common/withCards'
import { touch } from '@/app/live'
import { replaceService, services } from '@/app/registry'
import { rootScreen } from '@/app/screen'
import type { Attribute, FieldTypeName, Project } from '@/services/records'
import '@/styles/base.css'
import '@/styles/tokens.css'
import '..'
import { AttributeGroup } from '../AttributeGroup'
import type { FieldOwner } from '../descriptor'
import AttributeEditor from '../editor/AttributeEditor.vue'
import AttributeWidget from '../widget/AttributeWidget.vue'
import InlineText from '../widget/InlineText.vue'
import { attributeTypeRelationships } from './relationships'

// The way of each type to the server is e2e/cards/fieldTypes.spec.ts. Here values stay in memory, as in forms and automations.

const button = (name: string | RegExp) => page.getByRole('button', { name })
const project = { id: 1 } as Project

/**
 * What a test sets on top of the defaults: `choices` is what the group offers when asked, and
 * `obj` holds further properties of the owner.
 */
interface Given {
  field?: Partial<Attribute>
  value?: unknown
  choices?: unknown[]
  obj?: object
}

/**
 * Builds a field with a group around it and an owner for its value. `place` holds the props that
 * widgets and editors take, and `held` looks into the group anew at each call, so it can be asked
 * again after every click.
 */
function placeOf(type: FieldTypeName, { field, value, choices = [], obj: more }: Given = {}) {
  const attribute: Attribute = { id: 1, name: 'Note', type, ...field }
  const attributeGroup = new AttributeGroup([attribute])
  const obj: FieldOwner = { ...more }
  // The choices arrive in a later task, not within the call, so a widget also goes through the
  // time without them.
  attributeGroup.getAttributeChoices = (_obj, _field, done) => void setTimeout(() => done(choices))
  // Without a value nothing is set at all, while a null would be.
  if (value !== undefined) attributeGroup.setObjAttribute(obj, attribute, value)
  return {
    place: { attributeGroup, attribute, obj },
    held: () => attributeGroup.getObjAttribute(obj, attribute)?.value,
  }
}

/**
 * Replaces the whole page, so a second call within a test would pull the first component's element
 * out of the document.
 */
function mount(component: Component, props: object): void {
  document.body.innerHTML = '<main style="padding: 2rem"></main>'
  const app = createApp(() => h(component, props))
  app.mount('main')
  onTestFinished(() => app.unmount())
}

function inForm(type: FieldTypeName, given?: Given) {
  const { place, held } = placeOf(type, given)
  mount(AttributeWidget, {
    ...place,
    editable: true,
    attributeEditable: true,
    directiveProperty: 'formDirective',
  })
  return held
}

function inAutomation(type: FieldTypeName, given?: Given) {
  const { place, held } = placeOf(type, given)
  mount(AttributeEditor, { ...place, isTemplate: true, embedded: true })
  return held
}

// Sets up a guest who may do everything in the project but add or edit groups. Tests that need
// other answers replace a service again afterwards.
beforeEach(() => {
  replaceService('connectivity', { offline: false })
  replaceService('currentUser', { isAuthenticated: () => false })
  replaceService('projectStore', { tryGet: () => null, tryGetForCard: () => project, get: () => project })
  replaceService('rolePermissions', {
    isAllowedInProject: () => true,
    canAddGroup: () => false,
    canEditGroup: () => false,
    getGroupsEnablingCardMoving: () => true,
  })
  replaceService('cardGroupTypeGroupsModal', {})
  replaceService('card_group_typesService', {})
  // The group tests point to this type through `group_type_id: 5`. As it allows several groups per
  // card, two can be ticked at once.
  services.cardGroupTypeStore.upsert({ id: 5, name: 'Labels', one_group_per_card: false })
  replaceService('baseUrl', { join: (url) => url })
})

// Without a unit a number counts as days, so "-2" gives "-2d". The last two cases type nothing:
// setting a stored value unchanged keeps "+3w", and turns a start and an end into one text with an
// arrow.
test.each([
  { typed: '3', unit: 'Week', written: '+3w' },
  { typed: '-2', written: '-2d' },
  { typed: '+1d -> +5d', written: '+1d -> +5d' },
  { value: '+3w', written: '+3w' },
  { value: { start: '-1d', end: '+2m' }, written: '-1d -> +2m' },
])('an automation sets the interval $written', async ({ value, typed, unit, written }) => {
  const held = inAutomation('date', { value })
  if (typed) await page.getByPlaceholder('Interval').fill(typed)
  if (unit) await page.getByLabelText('Unit').selectOptions(unit)
  await button('Set').click()
  expect(held()).toBe(written)
})

test('a form takes a number as people write it, and cannot be sent with what is none', async () => {
  const held = inForm('number')
  const input = page.getByRole('textbox')
  // The order matters: the unreadable text has to drop the -12 held before it, and the last text
  // has to make the field valid again.
  for (const [typed, value, isValid] of [
    ['-12,', '-12', true],
    ['-12,x', undefined, false],
    ['-12,5', '-12.5', true],
  ] as const) {
    await input.fill(typed)
    expect([held(), (input.element() as HTMLInputElement).validity.valid]).toEqual([value, isValid])
    // The field keeps the comma as typed, though "-12.5" is what is held.
    await expect.element(input).toHaveValue(typed)
  }
})

test('members are found by username, one who has left can be removed and put back, and automations offer their user', async () => {
  // Only Ann is among the choices. Zoe is known from the stored value alone, as someone who has
  // left would be.
  const [ann, left] = [
    { id: 1, username: 'lamp', display_name: 'Ann' },
    { id: 2, username: 'zoe', display_name: 'zoe' },
  ]
  const held = inAutomation('members', { value: [left], choices: [ann] })
  await button('zoe').click()
  await button('User performing the action').click()
  await button('zoe').click()
  // Zoe was first in the list and now comes last, which shows that she was really taken out and
  // then added again.
  expect(held()).toEqual([{ id: '@me' }, left])

  // "LAM" is found in the username "lamp" regardless of case; the shown name "Ann" does not
  // contain it.
  await page.getByLabelText('Filter').fill('LAM')
  await expect.element(button('zoe')).not.toBeInTheDocument()
  await expect.element(button('Ann')).toBeVisible()
})

test('a form takes out the very file that is deleted, though none has an id yet', async () => {
  // None of the three has an id, so a search by id would match the first one each time: deleting
  // "c" and "b.txt" would take out "a.txt" and "b.txt" and leave "c".
  const files = [
    new File([''], 'a.txt'),
    new File([''], 'b.txt'),
    { name: 'c', url: 'https://example.com/c' },
  ]
  replaceService('swalService', {
    // Confirms at once by running the callback, which arrives here as the first argument.
    confirmDelete: (confirmed: unknown) => Promise.resolve((confirmed as () => void)()),
  })
  const held = inForm('files', { value: files })
  for (const name of ['c', 'b.txt']) {
    await button(`Options of ${name}`).click()
    await button('Delete').click()
  }
  expect((held() as File[]).map(({ name }) => name)).toEqual(['a.txt'])
})

test('a guest attaches what is picked at a provider, and is offered none that needs an account', async () => {
  const picked = ['a', 'b'].map((name) => ({ name, url: `https://example.com/${name}` }))
  replaceService('fileProviders', {
    get: () => [
      { label: 'Open shelf', execute: (finish) => finish(picked) },
      { label: 'Own shelf', requireAuth: true, execute() {} },
    ],
  })
  const held = inForm('files')
  await button('Attach files').click()
  // Waits for the open menu first; otherwise the next check could pass merely because nothing is
  // shown yet.
  await expect.element(button('Open shelf')).toBeVisible()
  await expect.element(button('Own shelf')).not.toBeInTheDocument()
  await button('Open shelf').click()
  expect(held()).toEqual(picked)
})

test.each([
  ['__state__', 'Waiting', 'setState'],
  ['group_type', 'None', 'removeFromGroupType'],
] as const)('the editor of %s opens in a drop and changes the card itself', async (type, label, action) => {
  const changed = vi.fn()
  services.cardStateStore.insert({ id: 'waiting', label: 'Waiting' })
  replaceService('cardActions', { [action]: changed })
  const { place } = placeOf(type, { field: { group_type_id: 5 }, obj: { state: 'undecided', groups: [] } })
  document.body.innerHTML = '<button>Cell</button>'
  // The editor is not mounted by a helper here but opened by the dropdown service, anchored to a
  // plain button that stands for a table cell.
  const drop = services.attributeDropdown.open(document.querySelector('button')!, rootScreen, {
    content: AttributeEditor,
    props: place,
  })
  onTestFinished(() => drop.destroy())
  await button(label).click()
  // Compares by identity: the action has to receive the owner itself, not a copy of it.
  expect(changed.mock.calls[0][0]).toBe(place.obj)
})

test('a form holds the groups that are ticked', async () => {
  // The index serves as id, so Red has the id 0, and a check for a truthy id would overlook it.
  const [red, blue] = ['Red', 'Blue'].map((title, id) => ({ id, title, type_id: 5 }))
  const held = inForm('group_type', { field: { group_type_id: 5 }, choices: [red, blue] })
  await button('Add').click()
  // Red is ticked, then Blue, then Red is unticked, which leaves Blue. The patterns are anchored
  // at the start so that a button such as "Remove Red" does not match.
  for (const title of [/^Red/, /^Blue/, /^Red/]) await button(title).click()
  expect(held()).toEqual([blue])
  await expect.element(button('Remove Blue')).toBeVisible()
})

// Read as a pattern, "c++" would not stand for its own characters. "c++ old" matches as well but
// is already held, so "C++ 20" is the only suggestion left.
test('labels are suggested by their literal text, and the arrow keys give the typed text back', async () => {
  const held = inForm('labels', {
    value: [['c++ old', null]],
    choices: [['c++ old'], ['C++ 20', '#ff0000'], ['css']],
  })
  const input = page.getByRole('combobox')
  await input.fill('c++')
  await expect.element(page.getByRole('listbox')).toHaveTextContent(/^C\+\+ 20$/)
  // With a single suggestion the second press has nowhere further to go, and its text stays in the
  // field.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}')
  await expect.element(input).toHaveValue('C++ 20')
  await userEvent.keyboard('{ArrowUp}')
  await expect.element(input).toHaveValue('c++')
  await page.getByRole('option').click()
  // The picked label brings its colour along, in contrast to the freely typed one below, which
  // gets null.
  expect(held()).toEqual([
    ['c++ old', null],
    ['C++ 20', '#ff0000'],
  ])
  await expect.element(input).toHaveValue('')

  // Leaving the field is enough to add what was typed; no Enter is needed.
  await input.fill('fragile')
  ;(input.element() as HTMLElement).blur()
  await expect.element(input).toHaveValue('')
  expect(held()).toContainEqual(['fragile', null])
  ;(input.element() as HTMLElement).focus()

  // In a card, a further Escape would close that.
  const outside = vi.fn()
  // A key press bubbles up to the window last, so silence here means that the field has stopped
  // the Escape on its way.
  window.addEventListener('keydown', outside)
  onTestFinished(() => window.removeEventListener('keydown', outside))
  await userEvent.keyboard('{Escape}')
  await expect.element(input).not.toHaveFocus()
  expect(outside).not.toHaveBeenCalled()
})

test('Enter counts for what is typed while an earlier text is being saved', async () => {
  // Collects the resolvers, so that the test decides when each save ends.
  const answers: ((isOver: boolean) => void)[] = []
  const save = vi.fn((_text: string) => new Promise<boolean>((resolve) => answers.push(resolve)))
  mount(InlineText, { text: 'a', focusOnLoad: true, save })
  await userEvent.keyboard('b{Enter}c{Enter}')
  // The second Enter falls into the first save and must not start another one yet. "b" has
  // replaced the "a", as the text is selected on focus.
  expect(save.mock.calls).toEqual([['b']])
  answers[0](true)
  // The next save starts only after the first promise has settled, hence the polling.
  await expect.poll(() => save.mock.calls).toEqual([['b'], ['bc']])
})

test('a line break in a stored text is a blank where that is edited', async () => {
  const save = vi.fn(() => true)
  mount(InlineText, { text: 'Hauptstr. 1\n20095 Hamburg', focusOnLoad: true, save })
  // End drops the selection first; otherwise the "!" would replace the whole text.
  await userEvent.keyboard('{End}!{Enter}')
  expect(save).toHaveBeenCalledWith('Hauptstr. 1 20095 Hamburg!')
})

test('a header is renamed by a double click, but never to nothing', async () => {
  inForm('header')
  // The first name is stored without its outer blanks. The second is blank, so "Terms" has to
  // survive it.
  for (const typed of [' Terms ', '  ']) {
    await page.getByRole('heading').dblClick()
    await page.getByRole('textbox').fill(typed)
    await userEvent.keyboard('{Enter}')
    await expect.element(page.getByRole('heading')).toHaveTextContent('Terms')
  }
})

test('a value from outside is fetched again when its source changes', async () => {
  const { place } = placeOf('remote_value')
  // Answers with the url itself, so the text on the page tells which source was asked.
  place.attributeGroup.fetchAsyncValue = (_obj, { options }, done) =>
    done?.({ status: 'success', data: options?.url ?? 'Nothing yet' })
  mount(AttributeWidget, place)
  await expect.element(page.getByText('Nothing yet')).toBeVisible()
  // The definition is changed in place and stays the same object, so `touch` has to tell its
  // readers.
  touch(Object.assign(place.attribute, { options: { url: 'Stock' } }))
  await expect.element(page.getByText('Stock')).toBeVisible()
})

test('the map of an address becomes the cover of its card, and then no longer', async () => {
  // `Object.assign` as the action writes the changes straight into the owner, where the test can
  // read them.
  const update = vi.fn(Object.assign)
  replaceService('cardActions', { update })
  const { place } = placeOf('location', { value: 'Kai 1 & 2', obj: { image_cover_url: null } })
  mount(AttributeWidget, { ...place, editable: true })
  await button('Set as image cover').click()
  // The "&" of the address has to be sent as "%26", or it would end the parameter after "Kai 1".
  expect(place.obj).toMatchObject({
    image_cover_url: expect.stringContaining('&location=Kai+1+%26+2&size=700%2C300&') as string,
  })
  // The cover is now this very map, so the same button takes it away again.
  await button('Set as image cover').click()
  expect(place.obj).toMatchObject({ image_cover_url: null })
})

test('opened from a menu, the choices of a relationship come in a dialog', async () => {
  const { place, held } = placeOf('relationships', {
    field: { options: { search: 'lamp' } },
    choices: [[7, 'Lamp']],
  })
  attributeTypeRelationships.editorOpener!(place, { screen: rootScreen })
  await page.getByRole('dialog', { name: 'Add relationship with' }).getByText('Lamp').click()
  // The choice is a pair of id and label, but only the id is held.
  expect(held()).toEqual([{ id: 7 }])
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})
