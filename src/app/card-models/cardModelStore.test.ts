/*
 * Tests how the store of card types combines fields and looks along a chain of extended types, and
 * how it follows changes. IndexedDB is imported first, so that it exists when the app's modules
 * load. The modules after it are imported for their effect, and the services are then taken from
 * the registry. Since the tests change the shared stores, these are filled anew before each one.
 */
import 'fake-indexeddb/auto'
import { beforeEach, expect, it } from 'vitest'
import '@/app/attributes'
import '@/app/card'
import '@/app/card-groups'
import '@/app/card-models'
import { makeCard, makeProject } from '@/app/card/store/fixtures'
import '@/app/common'
import '@/app/org'
import '@/app/project'
import { replaceService, services } from '@/app/registry'
import type { Attribute, CardModel } from '@/services/records'
import { lostWith } from './modelTexts'

const { cardModelStore, projectStore } = services

const field = (id: number): Attribute => ({ id, name: `Field ${id}`, type: 'text' })
/**
 * Field ids tell their owner: type 3 has field 30, type 4 has field 40.
 */
const model = (id: number, fields: Partial<CardModel> = {}): Partial<CardModel> => ({
  id,
  name: `Type ${id}`,
  used_by: [1],
  attributes: [field(id * 10)],
  ...fields,
})

/**
 * Field 1 belongs to the organisation and field 2 to the workspace.
 */
const project = makeProject(1, {
  use_org_attributes: true,
  owner: { id: 5, type: 'org', name: 'Acme', attributes: [field(1)] },
  attributes: [field(2)],
})

const fieldsOf = (model_id: number | null) =>
  cardModelStore.getCardAvailableAttributes(makeCard(3, { model_id })).map(({ id }) => id)

beforeEach(() => {
  // Returns the name it is given, so that the last test can read the class name as text.
  replaceService('stylesheetService', { createTheme: (name) => name })
  cardModelStore.clear()
  projectStore.clear()
  projectStore.upsert(project)
  cardModelStore.upsertMany(projectStore.getBaseModels(project))
  // 3 extends 4, which extends a type that isn't here.
  cardModelStore.upsertMany([
    model(3, { extends_id: 4, card_color: '#FF0000' }),
    model(4, { extends_id: 99, card_color: '#00ff00', indicator: 'bug' }),
  ])
})

it('gives cards the fields of the organisation, the workspace and all that their type extends', () => {
  // The order runs from the general to the particular: organisation, workspace, extended type, own
  // type. A card whose type is unknown, as 77, gets the same fields as one without a type.
  expect([fieldsOf(3), fieldsOf(null), fieldsOf(77)]).toEqual([
    [1, 2, 40, 30],
    [1, 2],
    [1, 2],
  ])
  // The missing type 99 keeps its place in the chain, although it has no fields to give.
  expect(cardModelStore.getIdChain(cardModelStore.get(3))).toEqual([99, 4, 3])
  const look = cardModelStore.getCardCompositeModel(makeCard(3, { model_id: 3 }))
  // Type 3 has a colour, which wins over that of type 4; it has no indicator, so 'bug' comes from
  // type 4.
  expect([look.card_color, look.indicator]).toEqual(['#FF0000', 'bug'])
  expect(cardModelStore.getCardCompositeModel(makeCard(3)).model?.name).toBe('No type')
})

it('tells before a deletion which types extend the deleted one', () => {
  cardModelStore.upsert(model(5, { extends_id: 3 }))
  // Type 3 extends type 4 directly and type 5 does so through type 3, so both are named.
  expect(lostWith(cardModelStore.get(4), 'Cards')).toMatch(/^Cards\n.*: Type 3 and Type 5$/s)
  expect(lostWith(cardModelStore.get(5), 'Cards')).toBe('Cards')
})

it('survives types that extend each other', () => {
  // Now 3 and 4 extend each other; the fields of each must still come once.
  cardModelStore.upsert(model(4, { extends_id: 3 }))
  expect(fieldsOf(3)).toEqual([1, 2, 40, 30])
})

it('shows changed fields at once', () => {
  // Read once before the change, so that a list remembered from this call would show up as
  // outdated below.
  fieldsOf(3)
  const [added, merged] = cardModelStore.addAttributes(cardModelStore.get(4), [
    { ...field(40), name: 'Renamed' },
    field(41),
  ])
  // Field 40 is held already and keeps its place under the new name; 41 goes after it, still
  // before type 3's own field 30.
  expect([added.length, merged.length, fieldsOf(3)]).toEqual([1, 1, [1, 2, 40, 41, 30]])
  expect(cardModelStore.getAttribute(40)).toMatchObject({
    name: 'Renamed',
    model_id: 4,
    model_name: 'Type 4',
  })
  cardModelStore.removeAttribute(cardModelStore.get(4), field(40))
  expect(fieldsOf(3)).toEqual([1, 2, 41, 30])
})

it('names the theme by the colour', () => {
  const red = cardModelStore.get(3)
  // '#FF0000' gives lower case without the sign, so the spelling of a colour doesn't matter.
  expect(red.style_class_name).toBe('card-model-theme-ff0000')
  expect(cardModelStore.update(red, { card_color: null }).style_class_name).toBeNull()
})
