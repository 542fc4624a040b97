import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { replaceService } from '@/app/registry'
import { passesFilter } from './filter'
import { itemType, type ItemSpec } from './items'
import { Menu } from './Menu'
import { RenderQueue } from './renderQueue'
import type { MenuItemSpec, MenuPath, MenuSpec } from './types'

const connectivity = { offline: false }
beforeEach(() => {
  connectivity.offline = false
  replaceService('connectivity', connectivity)
})
afterEach(() => vi.unstubAllGlobals())

const build = (spec: MenuSpec, path?: MenuPath) =>
  new Menu({ ...spec, params: () => spec.params, close: vi.fn(), update: vi.fn() }, path)
const parent = (label: string, ...submenu: MenuItemSpec[]): MenuItemSpec => ({ label, submenu })
const submenus = (menu: Menu, tab = 0) => menu.shown.panel.tabs[tab].items.map(({ submenu }) => submenu)

it.each<[type: string | undefined, spec: ItemSpec]>([
  ['checkbox', { label: 'x', checkbox: true, toggle: () => {} }],
  ['input', { label: 'x', content: true }],
  ['default', { buttons: [{ label: 'x', action: 'openSubmenu' }] }],
  ['separator', { label: '--' }],
  ['subheader', { subheader: 'x' }],
  [undefined, {}],
])('reads an item as %s', (type, spec) => {
  expect(itemType(spec)).toBe(type)
})

it('types the fields of each item', () => {
  const items: MenuItemSpec[] = [
    { label: 'x', action: (event) => event?.target },
    { colorpicker: true, getValue: () => null, action: (_event, color) => color?.length },
    // @ts-expect-error a field that no item has
    { label: 'x', togle: () => {} },
    // @ts-expect-error a field of another type of item
    { label: 'x', toggle: () => {} },
  ]
  const spec: MenuSpec<{ id: number }> = {
    config: () => [{ label: 'x', action: (_e, _i, { id }) => id + 1 }],
  }
  // @ts-expect-error tabs without `withTabs`
  const tabs: MenuSpec = { config: [{ title: 'x', items: [] }] }
  expect([items, spec, tabs]).toHaveLength(3)
})

it('numbers submenus over tabs and groups, and alike each time a factory runs', () => {
  const menu = build({
    config: () => [
      { items: Array.from({ length: 12 }, (_, index) => parent(`${index}`)) },
      {
        items: () => [
          { type: 'expandable-items', label: 'group', items: [parent('a'), parent('b')] },
          parent('c'),
        ],
      },
    ],
    options: { withTabs: true },
  })
  const { panel } = menu.shown
  expect(submenus(menu).slice(9)).toEqual(['1.10', '1.11', '1.12'])
  for (let run = 0; run < 2; run++) {
    panel.updateTab(panel.tabs[1])
    expect(panel.tabs[1].items[0].items?.map(({ submenu }) => submenu)).toEqual(['1.13', '1.14'])
    expect(submenus(menu, 1)[1]).toBe('1.15')
  }
  expect(panel.find('1.1').level).toBe('1.1')
  expect(panel.find('1.13').level).toBe('1.13')
})

it('keeps the tabs of the panels on the way back, and follows the path of the host', () => {
  const menu = build({
    config: [{ items: [] }, { items: [parent('a', parent('b'))] }],
    options: { withTabs: true },
  })
  menu.selectTab(1)
  menu.forward('1.1')
  menu.forward('1.1.1')
  expect(menu.path).toEqual([
    [1, 1],
    [1, 0],
    [1, 0],
  ])
  menu.back()
  menu.back()
  expect(menu.path).toEqual([[1, 1]])

  const { shown } = menu
  menu.goTo([[1, 0]])
  expect([menu.tab, menu.shown]).toEqual([0, shown])
  menu.goTo([
    [1, 1],
    [1, 0],
  ])
  expect(menu.shown).toMatchObject({ panel: { level: '1.1' }, direction: 'right' })
})

it('selects no tab that needs the connection while there is none', () => {
  const menu = build({ config: [{ items: [] }, { items: [], offline: false }], options: { withTabs: true } })
  connectivity.offline = true
  menu.selectTab(1)
  expect(menu.tab).toBe(0)
})

it('returns to the reset level for as long as the user stays below it', () => {
  const menu = build({
    config: [
      { label: 'a', submenu: [{ label: 'b', submenu: [parent('c')], options: { resetLevel: 'parent' } }] },
      parent('d'),
    ],
  })
  const resetFrom = (...levels: string[]) => {
    for (const level of levels) menu.forward(level)
    menu.reset()
    return menu.shown.panel.level
  }
  expect(resetFrom('1.1', '1.1.1', '1.1.1.1')).toBe('1.1')
  menu.back()
  expect(resetFrom('1.2')).toBe('1')
})

it.each<[text: string, item: ItemSpec, passes: boolean]>([
  ['AL', { label: 'Amal', filterable: true }, true],
  ['x', { label: 'Amal', filterable: true }, false],
  ['x', { label: 'Add' }, true],
  ['ab', { label: 'x', filterable: true, filterPredicate: (text) => text === 'ab' }, true],
  ['-', { label: '--', filterable: true }, false],
])('filters by "%s"', (text, spec, passes) => {
  expect(passesFilter({ spec }, text)).toBe(passes)
})

it('draws one nested list in each frame, also after one was taken back', () => {
  const frames = new Map<number, () => void>()
  vi.stubGlobal('requestAnimationFrame', (step: () => void) => frames.set(frames.size, step).size - 1)
  vi.stubGlobal('cancelAnimationFrame', (frame: number) => frames.set(frame, () => {}))
  const queue = new RenderQueue()
  const drawn: string[] = []
  const [removeFirst] = ['a', 'b', 'c'].map((name) => queue.add(() => drawn.push(name)))
  removeFirst()
  for (let frame = 0; frame < 3; frame++) {
    frames.get(frame)!()
    expect(drawn).toHaveLength(frame)
  }
  expect(drawn).toEqual(['b', 'c'])
})
