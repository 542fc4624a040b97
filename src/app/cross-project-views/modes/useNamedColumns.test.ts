import { beforeEach, expect, it } from 'vitest'
import { workspaces } from '../testWorkspaces'
import { makeCard } from '@/app/card/store/fixtures'
import { services } from '@/app/registry'
import { namesOf } from '@/app/view-modes/table/columnLists'
import { testSource } from '@/app/view-modes/testSource'
import type { CardModel } from '@/services/records'
import { useNamedColumns } from './useNamedColumns'

const { cardGroupTypeStore, cardModelStore } = services
// The stores are shared by the tests, so types left over from one would add columns to the next.
beforeEach(() => {
  cardModelStore.clear()
  cardGroupTypeStore.clear()
})

function addType(id: number, names: string[]): void {
  // Field ids follow from the type: type 2 gives its first field 200, the next 201.
  const attributes = names.map((name, index) => ({ id: id * 100 + index, name, type: 'text', model_id: id }))
  const owner = { id: 5, type: 'org' }
  cardModelStore.upsert({ id, name: `Type ${id}`, attributes, owner, used_by: [1] } as CardModel)
}

function columnsWith(stored?: string[]) {
  const source = testSource([])
  source.setOption('visible_attributes', stored)
  const view = { getModelStore: () => cardModelStore, getGroupTypeStore: () => cardGroupTypeStore }
  const columns = useNamedColumns(() => view, source)
  return {
    ...columns,
    // Read anew on each call, so a test can add types after the columns are made and see the
    // effect.
    names: () => namesOf(columns.shown.value),
    stored: () => source.option('visible_attributes'),
  }
}

// Three names and the two built-in columns make 5; fifteen more make 20, which still show. One
// more makes 21, and then none show until some are chosen.
it('shows up to 20 columns unasked, in the order of the alphabet, and stores nothing for that', () => {
  addType(1, ['Zone', 'step 10', 'Step 9'])
  const columns = columnsWith()
  expect(columns.names()).toEqual(['__project__', '__state__', 'Step 9', 'step 10', 'Zone'])
  addType(2, [...'ABCDEFGHIJKLMNO'])
  expect(columns.names()).toHaveLength(20)
  addType(3, ['One more'])
  expect([columns.names(), columns.stored()]).toEqual([[], undefined])
})

// `Gone` has no column, yet it has to survive a move and two toggles. C joins at the end, and B,
// chosen before, is taken out.
it('keeps the chosen names that have no column just now in their places', () => {
  addType(1, ['A', 'B', 'C'])
  const columns = columnsWith(['A', 'Gone', 'B'])
  columns.move(['B', 'A'])
  columns.toggle('C')
  columns.toggle('B')
  expect(columns.stored()).toEqual(['Gone', 'A', 'C'])
})

// Names are matched with their case, so `due` is a column of its own, and Due gathers field 100,
// field 200 and the context.
it('gathers all fields and contexts of a name, and knows which of them a card has', () => {
  addType(1, ['Due', 'due'])
  addType(2, ['Due'])
  cardGroupTypeStore.upsert({ id: 7, name: 'Due', used_by: [workspaces.launch.id] })
  const [due] = columnsWith(['Due']).shown.value
  // The card's own fields are limited to id 200. The context, with id 7, appears as -7 and only in
  // the workspace that uses it.
  const idsIn = (project_id: number) => due.fieldsOf(makeCard(1, { project_id }), [200]).map(({ id }) => id)

  expect(due.fields.map((field) => due.sourceOf!(field))).toEqual([
    'Type 1 - Acme',
    'Type 2 - Acme',
    'Due - Acme',
  ])
  expect([idsIn(workspaces.launch.id), idsIn(workspaces.desk.id)]).toEqual([[200, -7], [200]])
})
