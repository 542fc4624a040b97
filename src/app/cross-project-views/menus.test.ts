/*
 * Tests the group-by menu, the search helper menu and the choice of a mode for a view without one.
 * The menus are built as plain data, and the tests call the actions of their items directly
 * instead of rendering anything.
 */
import 'fake-indexeddb/auto'
import { expect, test, vi } from 'vitest'
import type { MenuItemButton, MenuItemSpec } from '@/app/common/menu'
import { replaceService, services } from '@/app/registry'
import type { View } from '@/services/records'
import './testWorkspaces'
import { helperMenu } from './search-box/helperMenu'

const { cardsViewGroupByMenu, cardsViewsViewWrapper } = services
const run = (action: unknown) => (action as () => void)()

function groupByRows(mode: string, onChange = vi.fn()) {
  const choices = ['Sprint 10', 'sprint 9', 'Étape'].map((id) => ({
    type: 'name' as const,
    id,
    types: ['context'],
  }))
  const items = cardsViewGroupByMenu.getMenuItems(
    choices,
    cardsViewsViewWrapper({ mode } as View, {}),
    onChange,
  )
  // Keys each row by the label of its first button. Separators and subheaders have no buttons and
  // drop out.
  const rows = items.flatMap(({ buttons }) => (buttons ? [[buttons[0].label, buttons]] : []))
  return Object.fromEntries(rows) as Record<string, MenuItemButton[]>
}

test('a list offers one button a row, and its names in the order of the language', () => {
  const rows = groupByRows('checklist')
  // The first three rows are Nothing, Organizations and Teams. The names follow in an order that
  // ignores case and accents and puts 9 before 10.
  expect(Object.keys(rows).slice(3)).toEqual(['Workspaces', 'Étape', 'sprint 9', 'Sprint 10'])
  expect(rows.Étape).toHaveLength(1)
})

test('columns and swimlanes are chosen in a row, never by the same name, and the lanes taken back', () => {
  const onChange = vi.fn()
  const rows = groupByRows('kanban', onChange)
  const [stage, sprint] = [
    { type: 'name', id: 'Étape' },
    { type: 'name', id: 'sprint 9' },
  ]
  run(rows.Étape[0].action)
  run(rows['sprint 9'][1].action)
  expect(onChange).toHaveBeenLastCalledWith([stage, sprint])
  // Étape is the column now, so its first button stays enabled and its swimlane button is
  // disabled.
  expect(rows.Étape.map(({ disabled }) => disabled!())).toEqual([false, true])
  // The same swimlane button again: a second click on a chosen lane sets that level back to
  // nothing, and the column stays.
  run(rows['sprint 9'][1].action)
  expect(onChange).toHaveBeenLastCalledWith([stage, { type: 'nothing' }])
})

test('the helper writes conditions that no name can break out of, and that a new name leaves true', async () => {
  const ben = { id: 2, username: 'ben', display_name: 'Ben Okafor', avatar: '' }
  services.projectMemberStore.upsertMany([1, 2].map((project_id) => ({ project_id, user: ben })))
  // The second name holds braces, which would end the `{...}` of a condition early; the terms
  // expected below have it as `x or y`.
  const get = () => Promise.resolve({ data: ['Ben Okafor', 'x} or {y'] })
  replaceService('searchService', { list_group_by_groups: { prepare: () => ({ get }) } } as never)
  const terms: string[] = []
  // `Odd` has a type that the helper doesn't offer, so it is missing from the labels, and the
  // brace in `St}age` is dropped only in the written term.
  const fields = { type: 'model', 'St}age': 'context', Odd: 'unknown', Owner: 'members' }
  const items = helperMenu(fields, null, (term) => terms.push(term))
  expect(items.map((item) => item.label ?? item).slice(0, 5)).toEqual([
    'Owner',
    '--',
    'St}age',
    '--',
    'For me',
  ])

  // Items 0 and 2 are Owner and St}age, with a separator between them. The submenu is read after
  // `fetchData` has reported back, and its last two entries are the fetched names.
  for (const { options, submenu } of [items[0], items[2]]) {
    await new Promise<void>((loaded) => options!.fetchData!(loaded))
    for (const { action } of (submenu as () => () => MenuItemSpec[])()().slice(-2)) run(action)
  }
  run((items[4].submenu as MenuItemSpec[])[0].action)
  // In a members field Ben Okafor becomes his username, `ben`; in a context the name stays as it
  // was fetched.
  expect(terms).toEqual([
    '@{ben} in {Owner}',
    '@{x or y} in {Owner}',
    '#{Stage}:{Ben Okafor}',
    '#{Stage}:{x or y}',
    '(@me or mentions?(@me))',
  ])
})

test('takes a view without a mode for a dashboard, never for the first mode of cards', () => {
  const { cardsViewsUtils } = services
  expect(cardsViewsUtils.getViewMode(null).name).toBe(cardsViewsUtils.getViewMode('report').name)
})
