/*
 * Runs `dropCard` against the test server while requests are refused or delayed and a second user,
 * ben, changes the same card. `openBoard` gives ada's client with helpers that name cells by their
 * titles. A test usually sets a rule for one request, starts the drop without awaiting it, lets
 * someone interfere and then awaits it. `here` reads the card from the client's store and `there`
 * asks the server, so both must agree in the end.
 */
import { expect, it } from 'vitest'
import { openClient } from '@/app/card/cardActions/testClient'
import type { Card, CardGroup } from '@/services/records'
import { as, post } from '../../../../server/testServer'

/** A board in columns by status, and in lanes by a field or by market. */
async function openBoard(lane = 'Owner') {
  const client = await openClient('ada', 'spring-launch')
  const { services, project } = client
  const { attributeTypes, cardGroupStore, cardGroupTypeStore, cardModelStore, cardStore } = services
  await services.projectMemberStore.loader().loadForProject(project.id)
  const { dropCard } = await import('./dropCard')
  const board = project.top_level_card
  const model = cardModelStore
    .query(({ attributes }) => attributes.some(({ name }) => name === lane))
    .first()!
  const field = model.attributes.find(({ name }) => name === lane)!
  // The lanes get a store of their own, filled with the values of the field, while the columns
  // stay in `cardGroupStore`.
  const lanes = cardGroupStore.newInstance()
  lanes.resetWithoutLocalStorage()
  attributeTypes.get(field.type)!.fillCardGroupByStore!(board, model, field, lanes)
  const status = cardGroupTypeStore.query({ name: 'Status' }).first()!
  // An owner field holds several people, so a drop there adds one and removes one by two requests.
  // Other fields hold one value, which is replaced by one.
  const levels = [{ oneGroupPerCard: true }, { oneGroupPerCard: lane !== 'Owner' }]
  // Turns 'To do, Ada Moreau' into the column and the lane, in the order of `levels`. A title that
  // neither store has becomes null, which stands for no group.
  const cellOf = (cell: string): (CardGroup | null)[] =>
    cell
      .split(', ')
      .map((title) => [cardGroupStore, lanes].flatMap((all) => all.query({ title }).first() ?? [])[0] ?? null)
  const cardOf = (ref: number) => cardStore.query({ ref, project_id: project.id }).first()!
  return {
    ...client,
    field,
    cardOf,
    drop: (ref: number, from: string, to: string) =>
      dropCard({ card: cardOf(ref), from: cellOf(from), groups: cellOf(to), levels, isCopy: false }),
    /** The refs of the cards of a column, in their order. */
    cardsIn: (title: string) => {
      const { id } = cardGroupStore.query({ title }).first()!
      const cards = cardStore.query({ project_id: project.id }).toArray()
      // Takes the position from the card's membership in this column, not its position in the
      // workspace.
      const places = cards.flatMap(({ ref, groups }) =>
        groups.filter((held) => held.id === id).map(({ position }) => ({ ref, position })),
      )
      places.sort((a, b) => a.position - b.position)
      return places.map(({ ref }) => ref).join(' ')
    },
    /** Where a card stands here and, read anew, on the server. */
    here: (ref: number) => whereIs(cardOf(ref)),
    there: async (ref: number) => whereIs((await services.cardWriter.find(cardOf(ref)))!),
  }

  // Gives the column and then the values, such as 'To do ada ben'. User names are sorted, because
  // the order in which owners were added doesn't matter here.
  function whereIs({ groups, attributes }: Card) {
    const column = groups.find(({ type_id }) => type_id === status.id)!
    const value = (attributes.find(({ id }) => id === field.id)?.value ?? []) as
      string | { username: string }[]
    const names = typeof value === 'string' ? [value] : value.map(({ username }) => username)
    return [cardGroupStore.get(column.id).title, ...names.sort()].join(' ')
  }
}

// Each row refuses another step of the drop. For the owners the order is append, pop, relocate, so
// a refused '/relocate' has two changes to take back and a refused '/append' none. In the last row
// the column is written before the market is refused.
it.each([
  ['the column', '/relocate', 'To do, Ada Moreau', 'In review, Farid Haddad'],
  ['the new owner', '/append', 'To do, Ada Moreau', 'In review, Farid Haddad'],
  ['that the old owner goes', '/pop', 'To do, Ada Moreau', 'In review, Farid Haddad'],
  ['the market', '/add-to-group', 'To do, (no market)', 'In progress, France'],
])(
  'changes nothing when the server refuses %s, and keeps what a colleague adds',
  async (_, path, from, to) => {
    const { field, cardOf, drop, here, there, cardsIn, alerts } = await openBoard()
    const before = cardsIn('To do')
    await post('/test/rules', { path, times: 1, delay: 200, status: 400, error: 'Not here' })
    const ben = await as('ben')
    // Started before ben writes, so that the drop's own request uses up the rule: ben's goes to
    // '/append' as well.
    const dropped = drop(24, from, to)
    const { id: value } = (await ben('/me')).data as { id: number }
    await ben(`/cards/${cardOf(24).id}/attributes/${field.id}/append`, { method: 'POST', body: { value } })
    await dropped
    // Ada is back, Farid is gone and ben's addition stays. One alert means that taking back
    // reported nothing more.
    expect([await there(24), alerts]).toEqual(['To do ada ben', ['Not here']])
    await expect.poll(() => here(24)).toBe('To do ada ben')
    expect(cardsIn('To do')).toBe(before)
  },
)

it('leaves a card the size that a colleague gives it before its column refuses it', async () => {
  const { field, cardOf, drop, here, there } = await openBoard('Effort')
  await post('/test/rules', { path: '/relocate', times: 1, delay: 200, status: 400 })
  const ben = await as('ben')
  const dropped = drop(24, 'To do, (no effort)', 'In progress, S')
  // The card shows its new column while the relocation is held up. By then S has been accepted, so
  // ben's XL is sure to come after it.
  await expect.poll(() => here(24)).toBe('In progress S')
  await ben(`/cards/${cardOf(24).id}/attributes/${field.id}`, { method: 'POST', body: { value: 'XL' } })
  await dropped
  // When the drop is taken back, the card found on the server has XL, so S no longer counts as
  // made and isn't reversed. Otherwise the field would be emptied.
  await expect.poll(() => here(24)).toBe('To do XL')
  expect(await there(24)).toBe('To do XL')
})

it('has the last word over who moved the card while it was in the hand', async () => {
  const { services, cardOf, drop, here } = await openBoard()
  const done = services.cardGroupStore.query({ title: 'Done' }).first()!
  await new Promise<void>((moved) => services.cardActions.relocate(cardOf(24), done, null, () => moved()))
  // 'To do' is out of date by now. A change whose start doesn't hold when the drop begins can't be
  // overruled later, so the relocation is written all the same.
  await drop(24, 'To do, Ada Moreau', 'In progress, Ben Okafor')
  expect(here(24)).toBe('In progress ben')
})

// The drop appends ben, pops ada and then relocates. With a slow append, both owner changes go
// through, but the relocation is skipped because the card has left 'To do'. With a refused pop,
// ben is taken out again and the relocation is never reached. Either way the card stays in 'In
// review'.
it.each([
  ['the menu', 'is still being written', { path: '/append' }, 'In review ben'],
  ['the menu', 'is refused in part', { path: '/pop', status: 400 }, 'In review ada'],
  ['a colleague', 'is still being written', { path: '/append' }, 'In review ben'],
  ['a colleague', 'is refused in part', { path: '/pop', status: 400 }, 'In review ada'],
])('leaves a card where %s moves it while its drop %s', async (who, _, rule, place) => {
  const { services, cardOf, drop, here, there } = await openBoard()
  const ben = await as('ben')
  await post('/test/rules', { times: 1, delay: 200, ...rule })
  const dropped = drop(24, 'To do, Ada Moreau', 'In progress, Ben Okafor')
  const card = cardOf(24)
  const target = services.cardGroupStore.query({ title: 'In review' }).first()!
  const body = { parent_id: card.parent_id, group_id: [target.id] }
  if (who === 'the menu') services.cardActions.relocate(card, target)
  else await ben(`/cards/${card.id}/relocate`, { method: 'POST', body })
  await dropped
  await expect.poll(() => here(24)).toBe(place)
  expect(await there(24)).toBe(place)
})
