/*
 * Runs the menu factories against a test client and uses their items as a user would: clicking, or
 * typing into the creation field. Some tests give a card, so that picks change its groups and the
 * outcome is read from the records. Others give callbacks and check who hears of which group.
 * Items are built anew for nearly every step, since they list the groups as they are at that
 * moment.
 */
import { expect, it, vi } from 'vitest'
import { acceptWrites, refuseWrites } from '@/app/card/cardActions/testClient'
import type { Card } from '@/services/records'
import { itemsOf, labelsOf, openMenus, row, use } from './testMenus'

const isIn = (card: Card, { id }: { id: unknown }) => card.groups.some((held) => held.id === id)

it('moves a card between groups, and makes a group only of a title that none has', async () => {
  const { services, board, group, type, cardIn, alerts } = await openMenus()
  const card = cardIn('Ideas')
  const items = (name: string) =>
    services.groupsMenuFactory.getItems({ card, parent: board, groupType: type(name) })

  // Blanks and case are ignored: `TO DO ` and `To do` both compare as `to do`, so the existing
  // group is picked.
  await use(row(items('Status'), 'Add new column'), 'TO DO ')
  await vi.waitFor(() =>
    expect([isIn(card, group('To do')), isIn(card, group('Ideas'))]).toEqual([true, false]),
  )
  expect(group('TO DO ')).toBeFalsy()
  // At false, the menu would stay open for the next text.
  expect(await use(row(items('Status'), 'Add new column'), 'To do')).toBeUndefined()

  // No market is called Italy yet, so the text creates the group and then puts the card in it.
  // Nordics joins it, because a card may be in several groups of this type.
  await use(row(items('Market'), 'Add new market'), 'Italy')
  use(row(items('Market'), 'Nordics'))
  await vi.waitFor(() => expect(isIn(card, group('Italy')) && isIn(card, group('Nordics'))).toBe(true))
  use(row(items('Market'), 'None'))
  await vi.waitFor(() => expect(isIn(card, group('Italy')) || isIn(card, group('Nordics'))).toBe(false))
  // Waits for the card's lock to go before writes are refused, so that the step before cannot run
  // into the refusal.
  await vi.waitFor(() => expect(services.cardStore.isLocked(card)).toBe(false))

  await refuseWrites()
  // Creation fails before the pick is reached; the error passes through `submit` and the user gets
  // a single alert.
  await expect(use(row(items('Market'), 'Add new market'), 'Greece')).rejects.toThrow()
  await acceptWrites()
  expect(alerts).toHaveLength(1)
})

it('takes the only group that a typed text leaves, and asks before it makes one of a text that leaves several', async () => {
  const { services, board, group, type } = await openMenus()
  // A rejected question stands for a user who declines.
  const ask = vi.spyOn(services.swalService, 'ask').mockRejectedValue(new Error('No'))
  const toggled = vi.fn()
  const field = () =>
    row(
      services.groupsMenuFactory.getItems({ parent: board, groupType: type('Market'), toggled }),
      'Add new market',
    )
  // Only Germany contains `ger`, so it is taken without a question.
  await use(field(), 'ger')
  expect(toggled).toHaveBeenLastCalledWith(group('Germany'))
  // `an` is in both Germany and France and is the whole title of neither, so the question comes
  // up. Its rejection ends `submit` before anything is created or picked.
  await expect(use(field(), 'an')).rejects.toThrow('No')
  expect([toggled.mock.calls.length, group('an')]).toEqual([1, undefined])
  ask.mockResolvedValue()
  await use(field(), 'an')
  expect(toggled).toHaveBeenLastCalledWith(group('an'))
  // No title contains `Peru`, so it is created unasked and the count of questions stays at two.
  await use(field(), 'Peru')
  expect(ask).toHaveBeenCalledTimes(2)
})

it('offers somebody who may move cards in one group that group alone', async () => {
  const { services, group, cardIn, allowOnly } = await openMenus()
  const card = cardIn('Ideas')
  allowOnly(['card_group', 'MOVE_CARDS', group('To do').id])

  // An empty label from `setLabel` gives way to the default one.
  const types = services.groupTypesMenuFactory.getItems({ card, setLabel: () => '' })
  expect(labelsOf(types)).toEqual(['Set column'])
  // Groups without the right stay listed but disabled. The one left has no edit button, as moving
  // cards does not include editing the group.
  const active = itemsOf(types[0].submenu).filter(({ isDisabled }) => !isDisabled)
  expect(labelsOf(active)).toEqual(['To do'])
  expect(active[0].buttons).toBeUndefined()
  // Without the check for moving cards, types come back that the single right had ruled out.
  expect(services.groupTypesMenuFactory.getItems({ card, handleCardRelocate: false }).length).toBeGreaterThan(
    3,
  )
})

it('hands picks to the caller by the kind of the type', async () => {
  const { services, board, group, type } = await openMenus()
  const [relocated, toggled] = [vi.fn(), vi.fn()]
  const items = (name: string, callbacks: object) =>
    services.groupsMenuFactory.getItems({ parent: board, groupType: type(name), ...callbacks })

  use(row(items('Status', { relocated, toggled }), 'Done'))
  use(row(items('Market', { relocated, toggled }), 'France'))
  // Given `relocated` alone, a type with several groups per card can still be picked from, yet
  // that callback is not told.
  use(row(items('Market', { relocated }), 'Germany'))
  expect([relocated.mock.calls, toggled.mock.calls]).toEqual([[[group('Done')]], [[group('France')]]])
  // With no callbacks nothing can be picked, and neither "None" nor the creation field is listed,
  // as they would not be disabled.
  expect(items('Market', {}).every(({ isDisabled }) => isDisabled)).toBe(true)
})

it.each([
  { orderBy: { value: 'ref', reverse: true }, label: 'Title', told: [['title', true]] },
  { orderBy: { value: 'ref', reverse: true }, label: 'Reverse', told: [['ref', false]] },
  { orderBy: { value: 'ref', reverse: true }, label: 'Custom ordering', told: [[null, false]] },
  { orderBy: null, label: 'Reverse', told: [] },
] as const)('orders by $label after $orderBy', async ({ orderBy, label, told }) => {
  const { OrderByMenuFactory } = await import('./orderByMenuFactory')
  const orderByChanged = vi.fn()
  // The stub needs only `isActive`: at false, the model store is not asked for.
  const factory = new OrderByMenuFactory({ boardContext: { isActive: () => false } })
  use(row(factory.getItems({ orderBy, orderByChanged }), label))
  expect(orderByChanged.mock.calls).toEqual(told)
})
