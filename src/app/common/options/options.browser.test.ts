/*
 * Drives the options editor, its form, the form in a menu and the formula editor in a real
 * browser, as a user would, by labels and roles. `show` mounts a component on reactive props, and
 * `edit` builds on it to play the parent that takes each new set of values and hands it back.
 * Tests then compare those values, or the recorded reports, with what was typed or chosen.
 * Changing a property of the returned state stands for a parent that passes something new.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createApp, h, shallowReactive, type App, type Component } from 'vue'
import { replaceService } from '@/app/registry'
import { project } from '@/gallery/examples/workspaces'
import { ApiFailure, type OnFailure } from '@/services/apiTypes'
import type { OptionSpec } from '@/services/records'
import '@/styles/tokens.css'
import { shareAppContext } from '../layers/mountApart'
import PrettyMenu from '../menu/PrettyMenu.vue'
import type { OptionValues } from './formatSpec'
import FormulaEditor from './formula/FormulaEditor.vue'
import OptionsEditor from './OptionsEditor.vue'
import OptionsForm from './OptionsForm.vue'
import OptionsFormMenuComponent from './OptionsFormMenuComponent.vue'

/**
 * Holds the one app that is unmounted after a test. A second `show` in the same test would leave
 * the first app mounted.
 */
let app: App

function show<Props extends object>(component: Component, props: Props): Props {
  // The render function reads this state, so assigning to one of its properties renders the
  // component again. State that is reactive already comes back as the same proxy, which is how the
  // handlers in `edit` and the test share it.
  const state = shallowReactive(props)
  app = createApp(() => h(component, state)).use(shareAppContext)
  app.mount(document.body.appendChild(document.createElement('main')))
  return state
}
afterEach(() => {
  // Restores the clock also when a test fails before it can do so itself.
  vi.useRealTimers()
  app.unmount()
})

const spec = (name: string, widget?: string, more?: Partial<OptionSpec>): OptionSpec => ({
  name,
  title: name,
  widget,
  widget_options: {},
  ...more,
})

/**
 * The values passed in are frozen, so an editor that wrote into them would throw. It has to report
 * a new object, which replaces the old one here.
 */
function edit(options: OptionSpec[], values: OptionValues = {}, editable = true) {
  const reports: OptionValues[] = []
  const state = shallowReactive({
    options,
    project,
    editable,
    values: Object.freeze(values),
    'onUpdate:values': (changed: OptionValues) => void (state.values = changed),
    onChange: (changed: OptionValues) => void reports.push(changed),
  })
  return { state: show(OptionsEditor, state), reports }
}

const field = (name: string) => page.getByRole('group', { name: `${name}:` }).getByLabelText(`${name}:`)
/**
 * Polls, since values may arrive some time after the input. `toEqual` treats a key that is
 * undefined like one that is absent.
 */
const holds = (state: { values: OptionValues }, values: OptionValues) =>
  expect.poll(() => state.values).toEqual(values)
/**
 * The choices may still be loading, so the option must be in the list before it can be selected.
 */
const choose = async (name: string, label: string) => {
  const option = field(name).getByRole('option', { name: label, exact: true })
  await expect.element(option).toBeInTheDocument()
  await field(name).selectOptions(option)
}
const items = [
  ['d', 'Day'],
  ['w', 'Week'],
]

test('what is typed becomes the values, beside those of a kind that is unknown', async () => {
  const specs = [spec('dial', 'dial'), spec('line'), spec('long', 'text'), spec('size', 'number')]
  // No widget is known for "dial". Its 7 must survive every change of the other options.
  const { state } = edit([...specs, spec('list', 'array'), spec('flag', 'bool')], { dial: 7, size: 3 })
  await field('line').fill('One')
  await field('long').fill('Two\nlines')
  await field('size').clear()
  // The text becomes "a", an empty line and " b". The value drops the empty line but keeps the
  // leading blank, while the field goes on showing exactly what was typed.
  await userEvent.type(field('list'), 'a{Enter}{Enter} b')
  await page.getByRole('checkbox', { name: 'flag' }).click()
  await holds(state, { dial: 7, line: 'One', long: 'Two\nlines', size: null, list: ['a', ' b'], flag: true })
  await expect.element(field('list')).toHaveValue('a\n\n b')
  await expect.element(page.getByText('dial:')).toBeVisible()
  // Values that come from outside do replace the text of the field.
  state.values = { list: ['x', 'y'] }
  await expect.element(field('list')).toHaveValue('x\ny')
})

test('defaults fill what is absent, one report each, before a required list takes its first choice', async () => {
  const list = { required: true, widget_options: { items } }
  const { reports } = edit(
    [
      spec('first', 'list', list),
      spec('preset', 'list', { ...list, default: 'w' }),
      spec('zero', 'number', { default: 0 }),
      spec('cleared', 'number', { default: 1 }),
      spec('word', '', { default: 'hi' }),
    ],
    { cleared: null },
  )
  // "preset" and "word" are filled one after the other, and "first" takes "d" only after them
  // although it stands first in the form. The null of "cleared" counts as present, so its default
  // of 1 is not used. The default of "zero" causes no report.
  await expect
    .poll(() => reports)
    .toEqual([
      { cleared: null, preset: 'w' },
      { cleared: null, preset: 'w', word: 'hi' },
      { cleared: null, preset: 'w', word: 'hi', first: 'd' },
    ])
})

test('a form that cannot be edited shows its values and chooses nothing', async () => {
  const specs = [
    spec('period', 'list', { required: true, widget_options: { items } }),
    spec('people', 'members'),
  ]
  const { reports } = edit(specs, { people: [2] }, false)
  await expect.element(page.getByText('@bruno')).toBeVisible()
  await expect.element(field('period')).toBeDisabled()
  await expect.element(field('people')).toBeDisabled()
  expect(reports).toEqual([])
})

test('options follow those that they depend on', async () => {
  // Two chains hang together here: "column" reads the group type from "context", and both "only"
  // and "viz" need "group_by".
  const { state } = edit([
    spec('context', 'group_type'),
    spec('column', 'group', { required: true, widget_options: { group_type_from: 'context' } }),
    spec('group_by', 'group_by'),
    spec('only', 'group_by_groups', { widget_options: { group_by_from: 'group_by' } }),
    spec('viz', 'list', { widget_options: { items: [['bar', 'Bar']] } }),
  ])
  await choose('context', 'Stage')
  // Nobody chooses the column. It is required, so it takes the first one as soon as its group type
  // is known.
  const column = { context: { id: 1, name: 'Stage' }, column: { id: 20, name: 'Ideas' } }
  await holds(state, column)
  await expect.element(field('only')).toBeDisabled()
  await expect.element(page.getByRole('button', { name: 'Bar' })).toBeDisabled()

  await choose('group_by', 'Owner')
  // `formatSpec` gives "viz" the default "table" once `group_by` has a value. That is why it
  // appears although the only item offered is "bar".
  await holds(state, { ...column, group_by: 'attribute:1', viz: 'table' })
  await page.getByRole('button', { name: 'Bar' }).click()
  await field('only').fill('chlo')
  await userEvent.keyboard('{Enter}')
  await page.getByRole('option', { name: '(No Owner)' }).click()
  await holds(state, { ...column, group_by: 'attribute:1', viz: 'bar', only: ['@chloé', '__empty__'] })
})

test('the choices of an older search never replace those of a newer one', async () => {
  const answers: ((choices: never[]) => void)[] = []
  replaceService('cardsViewGroupByListGenerator', {
    // Each search stays open until the test resolves it, so the order of the answers is free to
    // choose.
    generateFromFilter: () => new Promise((resolve) => answers.push(resolve)),
  })
  const searching = (filter: string) => [spec('context', 'group_type', { widget_options: { filter } })]
  const { state } = edit(searching('old'))
  // The first search must be under way before the filter changes, or there would be no older
  // answer to come late.
  await expect.poll(() => answers.length).toBe(1)
  state.options = searching('new')
  await expect.poll(() => answers.length).toBe(2)
  // The newer search is answered first. If the older answer then took over, there would be no
  // option "New" to choose.
  answers[1]([{ id: 'New', types: ['context'] }] as never[])
  answers[0]([{ id: 'Old', types: ['context'] }] as never[])
  await choose('context', 'New')
  await holds(state, { context: { name: 'New' } })
})

test('menus choose an organisation and the fields to show', async () => {
  const { state } = edit([
    spec('place', 'orgs', { widget_options: { withTeams: true } }),
    spec('shown', 'visible_attributes'),
  ])
  await page.getByRole('button', { name: 'No team nor organization selected' }).click()
  await page.getByText('Acme / Design').click()
  const place = { org: { id: 5, name: 'Acme', type: 'org' }, team: { id: 1, name: 'Design' } }
  await holds(state, { place })

  await page.getByRole('button', { name: 'Select fields to show on cards' }).click()
  await page.getByText('Toggle all').click()
  await page.getByText('Estimate').click()
  await holds(state, { place, shown: ['Estimate'] })
  await page.getByText('Toggle all').click()
  // Toggling all once more takes "shown" out of the values again, rather than listing every field.
  await holds(state, { place })
})

test('dialogs choose a card and a target', async () => {
  const { state } = edit([spec('card', 'card'), spec('target', 'card_target')], { card: 10 })
  // The editor gets only the id 10, so the title has to be looked up.
  await expect.element(page.getByText('Packaging')).toBeVisible()
  for (const name of ['card:', 'target:']) {
    await page.getByRole('group', { name }).getByRole('button', { name: 'Browse' }).click()
    await page.getByRole('treeitem', { name: 'Parts catalogue' }).click()
    await expect.element(page.getByRole('treeitem', { selected: true })).toHaveTextContent('Parts catalogue')
    // Names match by substring unless they are exact, so "Select" alone could also find a button
    // with a longer name.
    await page.getByRole('button', { name: 'Select', exact: true }).click()
    await expect.element(page.getByRole('group', { name }).getByText('Parts catalogue')).toBeVisible()
  }
  // The same choice gives a bare id for a card, but an object with the card's id and its groups
  // for a target.
  await holds(state, { card: 2, target: { card_id: 2, groups: [] } })
})

test('a form is handed over once it is complete, with the text that was just typed', async () => {
  const onSubmit = vi.fn()
  const options = [
    spec('people', 'members', { required: true }),
    spec('message', 'text', { widget_options: { debounce: 60_000 } }),
  ]
  show(OptionsForm, { options, project, btnLabel: 'Send', onSubmit })
  await field('people').fill('Orlov')
  await expect.element(page.getByRole('option', { name: '@dmitri' })).toBeVisible()
  // Escape shuts the list without choosing anyone. The name is still only a search text, so the
  // required option is empty and the form is not handed over.
  await userEvent.keyboard('{Escape}')
  await page.getByRole('button', { name: 'Send' }).click()
  expect(onSubmit).not.toHaveBeenCalled()
  await field('people').fill('Orlov')
  await userEvent.keyboard('{Enter}{Escape}')
  await field('message').fill('Hello')
  await page.getByRole('button', { name: 'Send' }).click()
  expect(onSubmit).toHaveBeenCalledExactlyOnceWith({ people: [4], message: 'Hello' })
})

test('a form waits for the choices of a required list', async () => {
  const onSubmit = vi.fn()
  const list = (choices: string[][]) => [
    spec('period', 'list', { required: true, widget_options: { items: choices } }),
  ]
  // The `key` is no prop of the form but belongs to Vue: a new one makes it discard the form and
  // start another.
  const form = show(OptionsForm, { options: list([]), key: 1, onSubmit })
  await page.getByRole('button', { name: 'Save' }).click()
  expect(onSubmit).not.toHaveBeenCalled()
  // The list takes its choices when it starts.
  Object.assign(form, { options: list(items), key: 2 })
  await expect.element(page.getByRole('option', { name: 'Day' })).toBeInTheDocument()
  await page.getByRole('button', { name: 'Save' }).click()
  expect(onSubmit).toHaveBeenCalledExactlyOnceWith({ period: 'd' })
})

test('a form in a menu outlives the Escape that shuts its list, and a refusal', async () => {
  // Only the first call is refused. Later ones return undefined, which counts as success.
  const onSubmit = vi.fn().mockRejectedValueOnce(new Error('Refused'))
  const params = { options: [spec('people', 'members')], project, onSubmit }
  const form = { component: OptionsFormMenuComponent, params, backAfterAction: true }
  show(PrettyMenu, { config: [{ label: 'Notify', submenu: [form] }, { label: 'Other' }] })
  await page.getByRole('button', { name: 'Notify' }).click()
  await field('people').fill('Orlov')
  await page.getByRole('option', { name: '@dmitri' }).click()
  // This Escape is meant for the open list of people. If the menu took it too, there would be no
  // "Save" to click.
  await userEvent.keyboard('{Escape}')
  await page.getByRole('button', { name: 'Save' }).click()
  // The refused form is still there with its values, so the second click sends the same ones. Only
  // then does the menu go back to "Other".
  await page.getByRole('button', { name: 'Save' }).click()
  await expect.element(page.getByText('Other')).toBeVisible()
  expect(onSubmit.mock.calls).toEqual([[{ people: [4] }], [{ people: [4] }]])
})

test('a formula is put together in a drop and saved from there', async () => {
  const { state } = edit([spec('query', 'vql')])
  await page.getByRole('button', { name: 'Formula editor' }).click()
  await page.getByRole('button', { name: 'Due date' }).click()
  await expect.element(page.getByText('{Due date} + {other variable}')).toBeVisible()
  // The keys are typed without clicking into the editor, so the focus must have returned there
  // from the button. The blank before `sum()` is not typed either; it comes with the function.
  await userEvent.keyboard(' +')
  await page.getByRole('button', { name: 'sum' }).click()
  await page.getByRole('button', { name: 'Save' }).click()
  await holds(state, { query: '{Due date} + sum()' })
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})

test('a formula is checked when typing pauses, and only the verdict on its present text counts', async () => {
  // Keeps both callbacks of each request, so the test decides when and how it is answered.
  const asked: { q: string; done: (data: object) => void; failed: OnFailure }[] = []
  const query_project = (_id: number, q: string) => ({
    get: (done: (data: object) => void, failed: OnFailure) => asked.push({ q, done, failed }),
  })
  replaceService('projectsService', { query_project } as never)
  // Only these two are faked, so promises and Vue's updates run as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const state = show(FormulaEditor, { project, value: '1' })
  // "1" is replaced at once and "1 +" after 499 ms, one short of the delay, so neither is sent.
  // The other two rest for the full 500 ms and are.
  for (const [value, pause] of [
    ['1 +', 499],
    ['1 + (', 500],
    ['1 + 2', 500],
  ] as const) {
    state.value = value
    // Lets the watcher see the new text and start its timer before the pause is counted.
    await vi.advanceTimersByTimeAsync(0)
    await vi.advanceTimersByTimeAsync(pause)
  }
  vi.useRealTimers()
  expect(asked.map(({ q }) => q)).toEqual(['1 + (', '1 + 2'])
  const save = page.getByRole('button', { name: 'Save' })
  asked[1].failed(new ApiFailure(400, { error: 'No such thing' }))
  // This success belongs to the older text "1 + (" and comes after the failure of "1 + 2". It must
  // neither hide the error nor enable "Save".
  asked[0].done({ result: 1 })
  await expect.element(page.getByRole('status')).toHaveTextContent('No such thing')
  await expect.element(save).toBeDisabled()
  state.value = '3'
  // The clock is real again, so the request appears only after the actual half second.
  await vi.waitUntil(() => asked[2]).then(({ done }) => done({ result: 3 }))
  await expect.element(page.getByRole('status')).toHaveTextContent('= 3')
  await expect.element(save).toBeEnabled()
})
