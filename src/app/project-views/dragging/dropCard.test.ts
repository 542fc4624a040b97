import { expect, it, vi } from 'vitest'
import { openClient } from '@/app/card/cardActions/testClient'
import type { Card, CardGroup } from '@/services/records'
import { post } from '../../../../server/testServer'

/** A board in columns by status, and in lanes by owner. */
async function openBoard() {
  const client = await openClient('ada', 'spring-launch')
  const { services, project } = client
  const { attributeTypes, cardGroupStore, cardGroupTypeStore, cardModelStore, cardStore } = services
  await services.projectMemberStore.loader().loadForProject(project.id)
  const { dropCard } = await import('./dropCard')
  const board = project.top_level_card
  const model = cardModelStore.getProjectModel(project)
  const owner = model.attributes.find(({ name }) => name === 'Owner')!
  const lanes = cardGroupStore.newInstance()
  attributeTypes.get('members')!.fillCardGroupByStore!(board, model, owner, lanes)
  const status = cardGroupTypeStore.query({ name: 'Status' }).first()!
  const levels = [
    { getGroupType: () => status, oneGroupPerCard: true },
    { getGroupType: () => null, oneGroupPerCard: false },
  ]
  const cellOf = (cell: string): CardGroup[] => {
    const [column, lane] = cell.split(', ')
    return [cardGroupStore.query({ title: column }).first()!, lanes.query({ title: lane }).first()!]
  }
  const cardOf = (ref: number) => cardStore.query({ ref, project_id: project.id }).first()!
  return {
    ...client,
    drop: (ref: number, from: string, to: string, position?: number) =>
      dropCard({
        card: cardOf(ref),
        from: cellOf(from),
        groups: cellOf(to),
        levels,
        position,
        isCopy: false,
      }),
    /** The refs of the cards of a column, in their order. */
    cardsIn: (title: string) => {
      const { id } = cardGroupStore.query({ title }).first()!
      const cards = cardStore.query({ project_id: project.id }).toArray()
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

  function whereIs({ groups, attributes }: Card) {
    const column = groups.find(({ type_id }) => type_id === status.id)!
    const owners = attributes.find(({ id }) => id === owner.id)?.value as { username: string }[] | undefined
    return [cardGroupStore.get(column.id).title, ...(owners ?? []).map(({ username }) => username)].join(' ')
  }
}

it.each([
  ['its only owner', 24, 'Ada Moreau', 'To do ada'],
  ['the first of its owners', 1, 'Chiara Conti', 'In progress chiara ben'],
])('leaves %s to a card that a column refuses', async (_, ref, lane, place) => {
  const { drop, here, there, alerts } = await openBoard()
  await post('/test/rules', { path: '/relocate', status: 400, error: 'Not here' })
  await drop(ref, `${place.split(' ').slice(0, 2).join(' ')}, ${lane}`, 'In review, Farid Haddad')
  expect([here(ref), await there(ref), alerts]).toEqual([place, place, ['Not here']])
})

it.each([
  ['first', [{ times: 1, status: 400 }], 'Ideas chiara'],
  ['second', [{ times: 1 }, { times: 1, status: 400 }], 'In progress ben'],
])('moves a card that is dragged twice, though the %s drop is refused', async (_, rules, place) => {
  const { drop, here, there, alerts } = await openBoard()
  await post(
    '/test/rules',
    rules.map((rule) => ({ path: '/relocate', delay: 50, error: 'Not now', ...rule })),
  )
  const drops = [drop(24, 'To do, Ada Moreau', 'In progress, Ben Okafor')]
  expect(here(24)).toBe('In progress ben')
  drops.push(drop(24, 'In progress, Ben Okafor', 'Ideas, Chiara Conti'))
  expect(here(24)).toBe('Ideas chiara')
  await Promise.all(drops)
  expect([here(24), await there(24), alerts]).toEqual([place, place, ['Not now']])
})

it('shows several cards at once where they were dropped, and sends them in turn', async () => {
  const { drop, here, there, cardsIn } = await openBoard()
  await post('/test/rules', { path: '/relocate', times: 1, delay: 300 })
  const sent = vi.spyOn(globalThis, 'fetch')
  const refs = [24, 29, 34]
  const drops = refs.map((ref) => drop(ref, 'To do, Ada Moreau', 'Ideas, Ada Moreau'))
  expect(refs.map(here)).toEqual(refs.map(() => 'Ideas ada'))
  await new Promise((resolve) => setTimeout(resolve, 100))
  const moves = () => sent.mock.calls.filter(([address]) => (address as string).endsWith('/relocate')).length
  expect(moves()).toBe(1)
  await Promise.all(drops)
  expect(moves()).toBe(3)
  sent.mockRestore()
  expect(await Promise.all(refs.map(there))).toEqual(refs.map(() => 'Ideas ada'))
  expect(cardsIn('Ideas')).toBe('7 8 9 24 29 34')
})

it('keeps the order of cards that are dragged between each other, on the screen and on the server', async () => {
  const { services, drop, cardsIn, project } = await openBoard()
  await post('/test/rules', { path: '/relocate', times: 5, delay: 50 })
  const [toDo, ideas] = ['To do, Ada Moreau', 'Ideas, Ada Moreau']
  const drops = [drop(10, toDo, ideas, 1), drop(11, toDo, ideas, 2), drop(24, toDo, ideas, 2)]
  drops.push(drop(25, toDo, ideas, 3), drop(10, ideas, ideas, 4))
  const seen = new Set([cardsIn('Ideas')])
  services.cardStore.on('changed', () => seen.add(cardsIn('Ideas')))
  await Promise.all(drops)
  await services.cardStore.loader().loadAllCardsOf(project)
  expect([...seen, cardsIn('Ideas')]).toEqual(['7 24 25 11 10 8 9', '7 24 25 11 10 8 9'])
})

it('sends also the drops that wait while their board is closed', async () => {
  const { services, project, drop, here } = await openBoard()
  await post('/test/rules', { path: '/relocate', times: 1, delay: 50 })
  const drops = [24, 29].map((ref) => drop(ref, 'To do, Ada Moreau', 'Ideas, Farid Haddad'))
  services.cardStore.removeAll()
  await Promise.all(drops)
  await services.cardStore.loader().loadAllCardsOf(project)
  expect([here(24), here(29)]).toEqual(['Ideas farid', 'Ideas farid'])
})
