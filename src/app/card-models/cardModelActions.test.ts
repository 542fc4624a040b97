/*
 * Runs the card type actions through a test client and reads the results back from the stores. The
 * first test follows one new type through a chain of changes, so each step depends on the fields
 * left by those before it. The others cover a refused deletion and the loading of types that
 * extend each other.
 */
import { expect, it, vi } from 'vitest'
import { openClient } from '@/app/card/cardActions/testClient'
import type { Attribute } from '@/services/records'

it('creates fields at their place and moves them between workspace and card type', async () => {
  const { services, project } = await openClient('ada', 'spring-launch')
  const { cardModelActions, cardModelStore, cardGroupTypeStore } = services
  const model = await cardModelActions.createInProject({ name: 'Event' }, project)
  const create = (name: string, type: Attribute['type'], position: number | null) =>
    cardModelActions.createAttribute(project, model, { name, type }, position)
  const place = await create('Place', 'location', null)
  const size = await create('Guests', 'number', 0)
  const tags = await create('Tags', 'group_type', null)
  expect(
    cardModelStore
      .get(model.id)
      .attributes.map(({ name }) => name)
      .sort(),
  ).toEqual(['Guests', 'Place', 'Tags'])
  // Position 0 was asked for, outside any container; the third entry is some number that the test
  // leaves open.
  expect(size.positions?.[project.id]).toEqual([null, 0, expect.any(Number)])
  // The group type of a 'group_type' field may reach its store after `create` has resolved, hence
  // the waiting.
  await vi.waitFor(() => expect(cardGroupTypeStore.exists(tags.group_type_id)).toBe(true))

  await cardModelActions.changeOwner(project, model, project, place)
  // The workspace owns fields through a base model, whose id is 'project' followed by the
  // workspace's id.
  expect(cardModelStore.getAttribute(place.id)?.model_id).toBe(`project${project.id}`)
  expect(cardModelStore.get(model.id).attributes).toHaveLength(2)

  await cardModelActions.updateAttribute(project, model, { ...tags, name: 'Topics' })
  // Renaming the field renames its group type too, in both singular and plural.
  expect(cardGroupTypeStore.get(tags.group_type_id)).toMatchObject({ name: 'Topics', plural_name: 'Topics' })

  // Both creations are under way at once, and each must still resolve to its own field.
  const overlapping = await Promise.all([create('Host', 'text', 0), create('Room', 'text', 1)])
  expect(overlapping.map(({ name }) => name)).toEqual(['Host', 'Room'])

  await cardModelActions.change(model, { card_color: '#ff0000' })
  // Guests and Topics were left after Place moved away; Host and Room make four. Changing the
  // colour alone must not touch them.
  expect(cardModelStore.get(model.id)).toMatchObject({ card_color: '#ff0000', attributes: { length: 4 } })
})

it('says why a card type in use cannot be deleted', async () => {
  const { services, project, alerts } = await openClient('ada', 'spring-launch')
  const { cardModelActions, cardModelStore, cardStore } = services
  // Picks a type that some card of the workspace has, which is what makes the deletion fail.
  const { model_id } = cardStore
    .scopedByProject(project)
    .query(({ model_id }) => model_id !== null)
    .first()!
  await expect(cardModelActions.delete({ id: model_id! })).rejects.toMatchObject({ status: 412 })
  expect(alerts).toEqual(['This type is being used. You cannot delete it.'])
  expect(cardModelStore.exists(model_id)).toBe(true)
})

it('loads card types that extend each other, once each', async () => {
  const { cardModelStore } = (await openClient('ada', 'spring-launch')).services
  const sent = vi.spyOn(globalThis, 'fetch').mockImplementation((url) => {
    const id = (url as string).includes('/901') ? 901 : 902
    return Promise.resolve(Response.json({ id, extends_id: id === 901 ? 902 : 901, used_by: [] }))
  })
  // 901 waits for 902, which would wait for 901 again. The circle is cut there, and the chain
  // lists the extended type first.
  expect(cardModelStore.getIdChain(await cardModelStore.loader().get(901))).toEqual([902, 901])
  expect(sent).toHaveBeenCalledTimes(2)
})
