/*
 * Runs the card type menus against a test client: switching a card's type, renaming a type and
 * choosing the default for sub-cards. Each test starts from `withNewType`, which creates the type
 * "Event" through the menu itself, and then checks the menu rows, the store records or the calls
 * to spied services.
 */
import { expect, it, vi } from 'vitest'
import { itemsOf, labelsOf, openMenus, row, use } from '@/app/card-groups/menus/testMenus'
import { acceptWrites, refuseWrites } from '@/app/card/cardActions/testClient'

async function withNewType() {
  const menus = await openMenus()
  const card = menus.cardIn('Ideas')
  const { cardModelStore, modelsMenuFactory } = menus.services
  // Says yes to every question at once, until a test puts another answer in its place.
  const confirm = vi.spyOn(menus.services.swalService, 'confirm').mockImplementation((_question, yes) => {
    yes?.()
    return Promise.resolve()
  })
  const items = () => modelsMenuFactory.getItems(card)
  await use(row(items(), 'Create new type'), 'Event')
  const model = cardModelStore.query({ name: 'Event' }).first()!
  await vi.waitFor(() => expect(card.model_id).toBe(model.id))
  // Forgets the calls made so far but keeps the yes, so that a test counts only its own questions.
  confirm.mockClear()
  return { ...menus, card, model, items, confirm }
}

it('asks before a card leaves a type that has fields, and only lists while offline', async () => {
  const { services, card, model, items, confirm, connectivity } = await withNewType()
  use(row(items(), 'None'))
  await vi.waitFor(() => expect(card.model_id).toBe(null))
  services.cardModelStore.addAttributes(model, [{ id: 9999, name: 'Guests', type: 'number' }])
  use(row(items(), 'Event'))
  await vi.waitFor(() => expect(card.model_id).toBe(model.id))
  // One switch left a type without fields and the other started from no type, so no value could
  // get lost.
  expect(confirm).not.toHaveBeenCalled()
  // From here on the question gets no yes, so the switch below must ask once and send nothing.
  confirm.mockResolvedValue()
  const switchModel = vi.spyOn(services.cardActions, 'switchModel')
  use(row(items(), 'None'))
  expect([confirm.mock.calls.length, switchModel.mock.calls.length]).toEqual([1, 0])

  connectivity.offline = true
  expect(items().filter(({ action, buttons, input }) => action ?? buttons ?? input)).toEqual([])
  expect(labelsOf(items().filter((item) => item.selected?.()))).toEqual(['Event'])
})

it('renames a type without losing a field that is not known here yet, and keeps no refused name', async () => {
  const { services, project, model } = await withNewType()
  const fields = { model_id: model.id, attributes: [{ name: 'Guests', type: 'number' }] }
  // Goes past the store, which therefore does not know the field. A rename that sent the known
  // fields along would lose it.
  await services.card_modelsService.update_model.prepare(fields).put()
  const name = () => row(itemsOf(services.modelEditorMenuFactory.getTabs(model, project)[0].items), 'Name')
  await use(name(), 'Party')
  expect(model).toMatchObject({ name: 'Party', attributes: [{ name: 'Guests' }] })

  await refuseWrites()
  await expect(use(name(), 'Fair')).rejects.toThrow()
  await acceptWrites()
  expect(model.name).toBe('Party')
})

it('keeps the types of one workspace away from a shared type', async () => {
  const { services, project, model, items } = await withNewType()
  const { cardModelStore, modelEditorMenuFactory } = services
  const shared = cardModelStore.insert({ ...model, id: 9999, name: 'Shared', is_project_specific: false })
  const offered = (of: typeof model) =>
    row(itemsOf(modelEditorMenuFactory.getTabs(of, project)[1].items), 'Default type for sub-cards')
      .selectOptions
  expect(offered(model)).toContain(shared)
  expect(offered(shared)).not.toContain(model)

  const buttons = [{ icon: 'pencil' }]
  expect(row(items(), 'Shared')).toMatchObject({ small: 'TEAM', buttons })
  expect(row(items(), 'Event')).toMatchObject({ small: undefined, buttons })
  // Takes away the right to manage the owner: the label stays, the edit button goes.
  Object.assign(project.owner, { permission: 1 })
  expect(row(items(), 'Shared')).toMatchObject({ small: 'TEAM' })
  expect(row(items(), 'Shared')).not.toHaveProperty('buttons')
})
