import { expect, it, vi } from 'vitest'
import { openClient } from '@/app/card/cardActions/testClient'
import type { Attribute, CardModel } from '@/services/records'

const promised = <T = void>(start: (done: (result: T) => void, failed: () => void) => void) =>
  new Promise<T>((done, failed) => start(done, () => failed(new Error('refused'))))

it('creates fields at their place and moves them between workspace and card type', async () => {
  const { services, project } = await openClient('ada', 'spring-launch')
  const { cardModelActions, cardModelStore, cardGroupTypeStore } = services
  const model = await promised<CardModel>((...ended) =>
    cardModelActions.createInProject({ name: 'Event' }, project, ...ended),
  )
  const create = (name: string, type: Attribute['type'], position: number | null) =>
    promised<Attribute>((...ended) =>
      cardModelActions.createAttribute(project, model, { name, type }, position, ...ended),
    )
  const place = await create('Place', 'location', null)
  const size = await create('Guests', 'number', 0)
  const tags = await create('Tags', 'group_type', null)
  expect(
    cardModelStore
      .get(model.id)
      .attributes.map(({ name }) => name)
      .sort(),
  ).toEqual(['Guests', 'Place', 'Tags'])
  expect(size.positions?.[project.id]).toEqual([null, 0, expect.any(Number)])
  await vi.waitFor(() => expect(cardGroupTypeStore.exists(tags.group_type_id)).toBe(true))

  await promised((...ended) => cardModelActions.changeOwner(project, model, project, place, ...ended))
  expect(cardModelStore.getAttribute(place.id)?.model_id).toBe(`project${project.id}`)
  expect(cardModelStore.get(model.id).attributes).toHaveLength(2)

  const renamed = { ...tags, name: 'Topics' }
  await promised((...ended) => cardModelActions.updateAttribute(project, model, renamed, ...ended))
  expect(cardGroupTypeStore.get(tags.group_type_id)).toMatchObject({ name: 'Topics', plural_name: 'Topics' })

  const overlapping = await Promise.all([create('Host', 'text', 0), create('Room', 'text', 1)])
  expect(overlapping.map(({ name }) => name)).toEqual(['Host', 'Room'])

  await promised<CardModel>((...ended) => cardModelActions.change(model, { card_color: '#ff0000' }, ...ended))
  expect(cardModelStore.get(model.id)).toMatchObject({ card_color: '#ff0000', attributes: { length: 4 } })
})

it('says why a card type in use cannot be deleted', async () => {
  const { services, project, alerts } = await openClient('ada', 'spring-launch')
  const { cardModelActions, cardModelStore, cardStore } = services
  const { model_id } = cardStore
    .scopedByProject(project)
    .query(({ model_id }) => model_id !== null)
    .first()!
  cardModelActions.delete({ id: model_id! })
  await vi.waitFor(() => expect(alerts).toEqual(['This type is being used. You cannot delete it.']))
  expect(cardModelStore.exists(model_id)).toBe(true)
})

it('loads card types that extend each other, once each', async () => {
  const { cardModelStore } = (await openClient('ada', 'spring-launch')).services
  const sent = vi.spyOn(globalThis, 'fetch').mockImplementation((url) => {
    const id = (url as string).includes('/901') ? 901 : 902
    return Promise.resolve(Response.json({ id, extends_id: id === 901 ? 902 : 901, used_by: [] }))
  })
  expect(cardModelStore.getIdChain(await cardModelStore.loader().get(901))).toEqual([902, 901])
  expect(sent).toHaveBeenCalledTimes(2)
})
