/*
 * Checks which fields VisibleFields ticks and what a press on its menu items stores. The helpers
 * checked and press build the menu afresh at each call, as items are made from the state of that
 * moment. Before each test the options are emptied and the stores filled with the same models and
 * group types. The choices land in the options of the board, or in a list that the caller passes.
 */
import 'fake-indexeddb/auto'
import { beforeEach, expect, it, vi } from 'vitest'
import '@/app/attributes'
import '@/app/card-groups'
import '@/app/card-models'
import { makeProject } from '@/app/card/store/fixtures'
import '@/app/common'
import { liveAnything } from '@/app/live'
import '@/app/project'
import { mirrored } from '@/app/project/board/ObservablePlainObject'
import type { ViewModeOptions } from '@/app/project/board/boardScope'
import { replaceService, services } from '@/app/registry'
import type { Attribute, CardGroupType } from '@/services/records'
import { VisibleFields } from './visibleFields'

const { cardGroupTypeStore, cardModelStore } = services
const project = makeProject(1)
/**
 * Pairs of the name that is stored and the label that the menu shows.
 */
const special = [['__ref__', 'Reference']] as const
const fields = new VisibleFields()
let options = mirrored<ViewModeOptions>({})
let isActive = true

const field = (id: number, name: string, type: Attribute['type'] = 'text') => ({ id, name, type })
/**
 * The labels of the ticked items, in menu order. Items without a value function are left out.
 */
const checked = (list?: string[]) =>
  fields.getMenuItems(special, list).flatMap((item) => {
    const { label, value } = item as { label: string; value?: () => boolean }
    return value?.() ? [label] : []
  })
/**
 * Uses toggle where the item has one and its action otherwise. A label that is not in the menu
 * makes the destructuring throw, so a misspelt one cannot pass unnoticed.
 */
const press = (label: string, ...more: [list?: string[], onChange?: (names?: string[]) => void]) => {
  const item = fields.getMenuItems(special, ...more).find((one) => (one as { label: string }).label === label)
  const { toggle, action } = item as { toggle?: () => void; action?: () => void }
  ;(toggle ?? action)!()
}

beforeEach(() => {
  options = mirrored<ViewModeOptions>({})
  isActive = true
  // These functions read the variables when called, so a test can set isActive later and have it
  // count.
  replaceService('boardContext', {
    isActive: () => isActive,
    getModelStore: () => cardModelStore.scopedByEnabled(project),
    getGroupTypeStore: () => cardGroupTypeStore.scopedByEnabled(project),
    getViewModeOptions: () => options,
  })
  // Both models of project 1 have an Owner, which is expected once in the menu. Elsewhere belongs
  // to project 2 and More is a header, so neither is expected.
  cardModelStore.upsertMany([
    { id: 1, used_by: [1], attributes: [field(1, 'State'), field(2, 'Owner', 'members')] },
    { id: 2, used_by: [1], attributes: [field(3, 'Owner', 'members'), field(4, 'More', 'header')] },
    { id: 3, used_by: [2], attributes: [field(5, 'Elsewhere')] },
  ])
  // Tags has an attribute_id and is not among the expected items, unlike Status.
  cardGroupTypeStore.upsertMany([
    { id: 1, name: 'Status', used_by: [1] },
    { id: 2, name: 'Tags', used_by: [1], attribute_id: 9 },
  ] as CardGroupType[])
})

it('keeps what a board shows in its view, and nothing when that is all', () => {
  const all = ['Owner', 'State', 'Status', 'Reference']
  expect(checked()).toEqual(all)
  press('State')
  expect(options.visible_attributes).toEqual(['__ref__', 'Owner', 'Status'])
  // A name that no field has any more must not get in the way: after State is ticked again, the
  // four known ones are complete and the list is dropped.
  options.update('visible_attributes', [...options.visible_attributes!, 'Deleted'])
  press('State')
  expect(options.data).toEqual({})

  // An empty list and an absent one are opposites: [] shows nothing, while no list shows
  // everything. So the first press stores [] and the second removes the option.
  press('Toggle all')
  expect([options.visible_attributes, checked()]).toEqual([[], []])
  press('Toggle all')
  expect([options.data, checked()]).toEqual([{}, all])
})

it('reads its ticks without announcing a change, at which an open menu would read them again', () => {
  const before = liveAnything()
  checked()
  expect(liveAnything()).toBe(before)
})

it('changes a list of somebody else instead', () => {
  const list = ['Owner']
  const onChange = vi.fn()
  press('State', list, onChange)
  press('Toggle all', list, onChange)
  // The first call gets the new names, the second no argument, which stands for everything. The
  // mock does nothing with them, yet the passed list is expected to tick all four afterwards, and
  // the options of the board stay empty.
  expect(onChange.mock.calls).toEqual([[['Owner', 'State']], []])
  expect([checked(list), options.data]).toEqual([['Owner', 'State', 'Status', 'Reference'], {}])
})

// With no active board there is nothing to look a choice up in, so even a name that no field has
// counts as visible.
it('shows everything where there is neither a list nor a board', () => {
  isActive = false
  expect(fields.isVisible('Whatever', special)).toBe(true)
})
