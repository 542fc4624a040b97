/*
 * Checks the field types through the registered services: lookup by name, sums, reading of hours,
 * the order of fields, and the writes of a dynamic group. The last test replaces the card services
 * with stubs that only note their calls, so it shows which writes happen and in what order.
 */
import { expect, it, vi } from 'vitest'
import { replaceService, services } from '@/app/registry'
import type { Attribute, Card, CardModel } from '@/services/records'
import { AttributeGroup } from './AttributeGroup'
import '.'

const { attributeTypes, attributeTypesUtils } = services
const names = (types: { name: string }[]) => types.map(({ name }) => name).join(' ')

it('knows the types of fields, and nothing else, by their names', () => {
  expect(names(attributeTypes.getAll())).toBe(
    'relationships date email spacer encrypted_text files formula header indicators group_type labels likes url ' +
      'location members group_type_multiple_choice choice remote_choice card number phone remote_action_btn content ' +
      'separator size skype_username __state__ statictext text time remote_value __project__ bool',
  )
  expect(names(attributeTypes.filterSupporting('groupable'))).toBe(
    'group_type members choice remote_choice size bool',
  )
  // An alias leads to the type it stands for. Member names such as `constructor` must find
  // nothing, which the Map behind `get` ensures.
  const named = ['group_type_multiple_choice', 'getAll', 'constructor', ''].map((name) =>
    attributeTypes.get(name),
  )
  expect(named.map((type) => type?.name)).toEqual(['group_type', undefined, undefined, undefined])
  expect(attributeTypes.resolveAlias('group_type_multiple_choice')).toMatchObject({
    type: { name: 'group_type' },
    title: 'Multiple choice',
    options: { one_group_per_card: true },
  })
})

// The first sum, 1.305, is expected rounded up to two decimals. Hours run on past 24, 'soon' adds
// nothing, and 10:00 beats 9:05:07, which a comparison as text would turn round.
it.each([
  ['number', 'sum', [0.1, 0.2, 1.005], 1.31],
  ['number', 'sum', [], 0],
  ['time', 'sum', ['23:30:00', '2:00', 'soon'], '25:30:00'],
  ['time', 'max', ['9:05:07', '10:00'], '10:00:00'],
] as const)('%s: the %s of %j is %s', (type, aggregate, values, result) => {
  expect(attributeTypes.get(type)!.aggregates![aggregate]([...values])).toBe(result)
})

it('reads hours as people write them, and leaves the rest to the server', () => {
  const { readText } = attributeTypes.get('time')!.widgetOptions!
  const read = (text: string) => text.split(' | ').map(readText!).join(' | ')
  // Decimal hours take a point or a comma, so 1.5 and 1,5 both give 1:30, as 90m does. Text that
  // is no time comes back unchanged.
  expect(read('2 | 2h | 1.5 | 1,5 | 90m | 1h30 | 1:30 | 1:30:15 | soon | ')).toBe(
    '2:00 | 2:00 | 1:30 | 1:30 | 1:30 | 1:30 | 1:30 | 1:30:15 | soon | ',
  )
})

it('lays out fields around those that were given a place', () => {
  class Placed extends AttributeGroup {
    /**
     * Only 9, 5 and 7 have a place of their own; the others get null.
     */
    override getPosition = ({ id, container }: Attribute) =>
      [container ?? null, { 9: 0, 5: 0, 7: 5 }[id] ?? null, id] as [string | null, number | null, number]
  }
  const field = (id: number, position: number, more = {}) => ({ id, position, ...more }) as Attribute
  const set = new Placed([
    field(1, 2),
    field(2, 1, { container: '*' }),
    field(3, 1, { model_is_base: true }),
    field(5, 0),
    field(7, 0),
    field(9, 0),
    field(8, 0, { container: 'Details' }),
  ])
  const idsIn = (container?: string | null) =>
    attributeTypesUtils.sortAttributes(set, container).map(({ id }) => id)
  // Field 2, in container '*', appears in both lists. Fields 9 and 5 share place 0, and 9 comes
  // first though it was given later.
  expect([idsIn(null), idsIn('Details'), idsIn().length]).toEqual([[9, 5, 3, 7, 2, 1], [8, 2], 7])
})

it('gives a card the value of the group it is dropped into, and first a type that has the field', () => {
  const writes: unknown[][] = []
  // Notes the third argument, or runs it at once if it is a function, so that the write waiting
  // for a model switch follows directly.
  const write = (name: string) => (_card: Card, target: unknown, last: unknown) => {
    writes.push([name, target, typeof last === 'function' ? 'then' : last])
    if (typeof last === 'function') (last as () => void)()
  }
  replaceService('cardActions', {
    setAttribute: write('set'),
    appendAttribute: write('append'),
    popAttribute: write('pop'),
    switchModel: write('switch'),
  })
  // Only the first check says that the field is missing, so only the first entry switches the
  // model.
  const isAttributeAvailableForCard = vi.fn(() => true).mockReturnValueOnce(false)
  replaceService('cardModelStore', { isAttributeAvailableForCard })
  const groups = { createDynamicGroup: (_board: unknown, group: unknown) => group }

  const model = { id: 4 } as CardModel
  const group = attributeTypesUtils.createDynamicGroupForAttribute(
    groups as never,
    null,
    model,
    { id: 1 } as Attribute,
    { value: 7, supportsAppend: true },
  )
  const card = {} as Card
  group.handleCardEnter(card)
  group.handleCardEnter(card, true)
  group.handleCardLeave(card)
  expect(writes).toEqual([
    ['switch', model, 'then'],
    ['set', 1, 7],
    ['append', 1, 7],
    ['pop', 1, 7],
  ])
})
