/*
 * Exercises a group of five fields and the values it keeps on plain objects, from lookup and list
 * changes to sorting and notices to a screen. Each test gets a new group with a listener that
 * counts its emissions. Values are changed through the group, then read back from the object's
 * `attributes` or in the form meant for the server.
 */
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { translation } from '@/app/common/translation'
import { touch } from '@/app/live'
import { Screen } from '@/app/screen'
import type { Attribute, FieldTypeName, FieldValue } from '@/services/records'
import { AttributeGroup } from './AttributeGroup'
import type { FieldOwner } from './descriptor'
import '.'

const field = (id: number, name: string, type: FieldTypeName = 'text', more = {}): Attribute => ({
  id,
  name,
  type,
  ...more,
})
const entry = (id: unknown, name: string, value?: unknown) =>
  ({ id, name, type: 'text', value }) as FieldValue
const valuesOf = ({ attributes }: FieldOwner) => attributes?.map(({ value }) => value)

const owner = field(1, 'Owner')
/**
 * An id of 0 counts as none, so this field is keyed by its name.
 */
const note = field(0, 'Note')
const tags = field(3, 'Tags', 'labels')
const picks = field(4, 'Picks', 'choice', { options: { multi: true } })
const files = field(5, 'Files', 'files')
let set: AttributeGroup
let told: number

beforeEach(() => {
  set = new AttributeGroup([owner, note, tags, picks, files])
  told = 0
  set.listen(() => told++)
})

it('finds values by id, or by name where there is none, and only those of its fields', () => {
  const object = {
    attributes: [entry(9, 'Foreign', 'x'), entry('1', 'Renamed', 'a'), entry(null, 'Note', 'b')],
  }
  // The text id "1" matches the number 1, although the names differ.
  expect(set.getObjAttribute(object, owner)?.value).toBe('a')
  expect(set.getObjAttribute(object, note)?.value).toBe('b')
  // The entry's name matches, but its id 9 belongs to no field of the group.
  expect(set.getObjAttribute(object, 'Foreign')).toBeUndefined()
  // Two missing ids do not make a match: 0 and null leave only the names to compare.
  expect(set.getObjAttribute({ attributes: [entry(null, 'Note', 'b')] }, field(0, 'Other'))).toBeUndefined()
  expect(set.formatObjToServer(object)).toEqual({ 1: 'a', Note: 'b' })
})

it('changes lists by what their items are, not by which copy', () => {
  const object: FieldOwner = {}
  set.appendObjAttribute(object, tags, ['Red', '#f00'])
  set.appendObjAttribute(object, tags, ['Blue', '#00f'])
  set.appendObjAttribute(object, tags, ['Red', '#a00'])
  // The label goes although this copy has a third item.
  set.popObjAttribute(object, tags, ['Blue', '#00f', '#fff'])
  set.appendObjAttribute(object, picks, [7, 'Seven'])
  set.appendObjAttribute(object, picks, [8, 'Eight'])
  set.popObjAttribute(object, picks, ['7', 'Seven'])
  expect(valuesOf(object)).toEqual([[['Red', '#a00']], [[8, 'Eight']]])
  expect(told).toBe(7)

  const [picked] = [new File(['x'], 'x.txt')]
  set.appendFilesObjAttribute(object, files, [{ id: 12 }, picked])
  // Five appends and two pops made 7; the two files emit once each and the batch once more.
  expect(told).toBe(10)
  const data = set.formatObjToServer(object)
  expect(set.extractFilesFromServerData(data)).toEqual([
    { 3: [['Red', '#a00']], 4: [8] },
    { 5: [12, picked] },
  ])
})

it('clears every entry of exactly that key', () => {
  const object = {
    attributes: [entry(1, 'Owner', 'a'), entry(1, 'Owner', 'b'), entry('1', 'Owner text', 'c')],
  }
  // Clearing compares strictly, so the entry with the text id "1" stays, though a lookup by 1
  // would accept it.
  set.clearObjAttribute(object, 1)
  expect(valuesOf(object)).toEqual(['c'])
})

it('names and places new fields, and keeps those it gave up', () => {
  void set.create(null, 'text')
  void set.create(null, 'group_type_multiple_choice', null, 0)
  const [choice, last] = [set[0], set.at(-1)!]
  // Two text fields exist, so this is the third. It was added at 5 and moved to 6 by the field
  // inserted at 0.
  expect([last.name, last.position]).toEqual(['text n°3', 6])
  expect(choice).toMatchObject({
    type: 'group_type',
    name: 'multiple choice n°1',
    options: { one_group_per_card: true },
  })
  // Position 2 counts without the moved field; removing the owner then brings it to index 1.
  void set.move(choice, 'Details', 2)
  void set.remove(owner)
  expect(set.map(({ name }) => name).slice(0, 2)).toEqual(['Note', 'multiple choice n°1'])
  expect([set.deleted, new AttributeGroup([owner]).deleted]).toEqual([[owner], []])
})

it('names a new field in German with a capital', async () => {
  await translation.loadAndSet('de')
  // Puts English back even when the expectation fails, as other tests expect English names.
  onTestFinished(() => translation.set('en'))
  void set.create(null, 'date')
  expect(set.at(-1)!.name).toBe('Datum Nr. 1')
})

it('orders objects by a field, those without it last', () => {
  const objects = [[], [entry(1, 'Owner', 'b')], [entry(1, 'Owner', 'a')]].map((attributes) => ({
    attributes,
  }))
  // Whole objects are sorted, because an array sort puts bare undefined last without asking the
  // comparison.
  const order = (reverse?: boolean) =>
    objects.toSorted(set.makeComparisonFunc(owner, reverse)).map((object) => valuesOf(object)![0])
  expect([order(), order(true)]).toEqual([
    ['a', 'b', undefined],
    [undefined, 'b', 'a'],
  ])
})

it('tells a screen of each new value until the screen ends', async () => {
  const screen = new Screen()
  const object: FieldOwner = {}
  const values: unknown[] = []
  const changed = vi.fn()
  set.watchObjAttributeValue(screen, object, tags, (value) => values.push(value))
  const stop = set.listenForScreen(screen, changed)
  const settle = () => new Promise((resolve) => setTimeout(resolve))

  set.appendObjAttribute(object, tags, ['Red', null])
  await settle()
  touch(object)
  await settle()
  // The touch yields a new copy of the same items, so the value is not told again.
  expect(values).toEqual([undefined, [['Red', null]]])
  expect(changed).toHaveBeenCalledTimes(1)

  // This change is still waiting to be told when the listener stops and the screen ends, so
  // neither count grows.
  set.clearObjAttribute(object, tags)
  stop()
  screen.end()
  await settle()
  expect([values.length, changed.mock.calls.length]).toEqual([2, 1])
})
