import { expect, test, vi } from 'vitest'
import type { MenuItemSpec } from '@/app/common/menu'
import { AddChartWidgetMenuFactory, type Library } from './addChartWidgetMenuFactory'

const chart = (name: string, more = {}) => ({ name, title: name, options: [], ...more })
/**
 * Covers the ways a chart can be listed: under a category, once per group type, not at all when
 * hidden, only under logs, and the three that have sections of their own.
 */
const charts = [
  chart('flow', { category: 'Time' }),
  chart('groups', { options: [{ name: 'group_type_id', required: true }] }),
  chart('retired', { hidden: true }),
  chart('logged', { available_for: 'logs' }),
  ...['query', 'progressbar_query', 'cards'].map((name) => chart(name)),
]

/**
 * Answers any of the chained store calls with the same records; sorting returns the same query and
 * so keeps their order.
 */
function holding(...records: object[]) {
  const found = { toArray: () => records, sortBy: () => found }
  return () => ({ query: () => found, getAttributesFromModels: () => found })
}

function menu(library: Partial<Library>) {
  const factory = new AddChartWidgetMenuFactory({
    attributeTypes: { get: (type: string) => ({ aggregates: type === 'number' }) },
    cardGroupTypeStore: { scopedByEnabled: holding({ id: 3, name: 'Stage' }) },
    cardGroupStore: { scopedByType: holding({ title: 'To do} later' }) },
    cardModelStore: {
      scopedByEnabled: holding({ name: 'Co}st', type: 'number' }, { name: 'Note', type: 'text' }),
    },
    projectLogTypeStore: { scopedByProject: holding({ id: 9, name: 'Calls' }) },
  } as never)
  const pick = vi.fn<Library['pick']>()
  return { pick, items: factory.getItems({ charts, pick, isSelected: () => false, ...library }) }
}

const labels = (items: MenuItemSpec[]) => items.map((item) => item.label ?? item)
/**
 * The empty `filters` matter: being present, they make "Cards" a group with "Custom filter" in it,
 * not a single entry.
 */
const inProject = { project: {}, board: {}, filters: [] } as unknown as Library

// Without a project there are no group types, so "groups" is a plain entry, and with no group
// among the sections there is no separator.
test.each([
  [{}, ['groups', 'Time', 'Query', 'Query as progress bar']],
  [inProject, ['groups', 'Time', '--', 'Query', 'Cards', 'Logs']],
])('with %j the library lists %j', (library, expected) => {
  expect(labels(menu(library).items)).toEqual(expected)
})

test.each([
  [['groups', 'Stage'], 'groups', { group_type_id: 3 }],
  [['Logs', 'Calls', 'logged'], 'logged', { log_type_id: 9 }],
  [['Cards', 'Custom filter'], 'cards', { mode: 'list' }],
  [
    ['Query', 'Co}st', 'Sum for cards in Stage', 'To do} later'],
    'query',
    { query: 'query(#{todo later}, sum({Cost}))' },
  ],
])('%j picks %s with %j', (path, name, options) => {
  // Follows the labels down through nested items to the entry itself. The labels keep the brace of
  // "Co}st", while the expected formula is free of it, as it would end the name too early.
  const { items, pick } = menu(inProject)
  const entry = path.reduce((held, label) => held.items!.find((item) => item.label === label)!, {
    items,
  } as MenuItemSpec)
  ;(entry.action as () => void)()
  expect(pick).toHaveBeenCalledWith(expect.objectContaining({ name }), options)
})
