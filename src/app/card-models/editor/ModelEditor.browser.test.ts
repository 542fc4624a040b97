/*
 * Mounts the card type editor in a real browser and works it as a user would, by labels and button
 * names. `edit` hands the editor a reactive copy and returns it, so the tests can check both the
 * page and what was written into the copy. The first test covers fields and inheritance, the
 * second the use of a shared type.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { createApp, h, reactive, type App } from 'vue'
import { replaceService, services } from '@/app/registry'
import { project } from '@/gallery/examples/workspaces'
import type { Attribute, CardModel } from '@/services/records'
import ModelEditor from './ModelEditor.vue'

const field = (id: number, name: string): Attribute => ({ id, name, type: 'number' })
/**
 * Supplier itself extends a type with the field Size, so Importer can inherit over two steps. The
 * last entry is the workspace's base model, which must not be offered as a type.
 */
const models = [
  { id: 1, name: 'Supplier', attributes: [field(1, 'Rating')], extends: { attributes: [field(2, 'Size')] } },
  { id: 2, name: 'Importer', attributes: [] },
  { id: 'project1', name: 'Workspace', attributes: [], base_model_type: 'project' },
] as unknown as CardModel[]

let app: App
// The tests find things by label on the whole page, so an editor left mounted would disturb the
// next one.
afterEach(() => app.unmount())

function edit(copy: Partial<CardModel>) {
  // Options of field types are answered here, with an empty list, instead of being loaded.
  vi.spyOn(services.attributeTypeStore.loader(), 'get').mockResolvedValue({ options: [] } as never)
  const model = reactive(copy)
  app = createApp(() => h(ModelEditor, { modelValue: model, models, project }))
  app.mount(document.body.appendChild(document.createElement('div')))
  return model
}
/**
 * Where several buttons share a name, the first one is pressed.
 */
const click = (name: string) => page.getByRole('button', { name }).first().click()
const names = () =>
  page
    .getByLabelText('Name:')
    .elements()
    .map((input) => (input as HTMLInputElement).value)

test('fields are added and removed in the copy, and inherited ones go with the extension', async () => {
  const model = edit({ name: 'Importer', extends_id: 1, attributes: [field(3, 'Duty')] })
  await click('show inherited fields')
  // The first name is the type's own; then come the fields, from the farthest extended type down
  // to the own field Duty.
  expect(names()).toEqual(['Importer', 'Size', 'Rating', 'Duty'])
  await click('Add field')
  await page.getByLabelText('Name:').last().fill('Port')
  // The first such button belongs to Duty, so the new field Port stays.
  await click('Remove')
  await click('Show advanced options')
  await page.getByLabelText('Extends from:').selectOptions('--Nothing--')
  // With the extension gone, Size and Rating vanish from the page; they were never part of the
  // copy's own fields.
  expect(model).toMatchObject({ extends_id: null, attributes: [{ name: 'Port', type: 'text' }] })
  expect(names()).toEqual(['Importer', 'Port'])
  // This copy has no `used_by`, so there is no use to tell of.
  await expect.element(page.getByRole('note')).not.toBeInTheDocument()
})

test('a shared type tells who uses it, and offers other real types for its sub-cards', async () => {
  const get = (done: (projects: object[]) => void) => done([{ id: 1, title: 'Trade', is_template: true }])
  replaceService('card_modelsService', { list_enabled_model_in_projects: () => ({ get }) } as never)
  edit({ id: 2, name: 'Importer', used_by: [1, 2, 3], children_default_model_id: 2 })
  await expect.element(page.getByRole('note')).toHaveTextContent('3 workspaces/templates are using it.')
  await click('See workspaces/templates')
  await expect.element(page.getByRole('listitem')).toHaveTextContent('Trade (template)')
  await click('Show advanced options')
  const subCards = page.getByLabelText('Default type')
  // The type being edited appears as 'This one' instead of by its name, and the base model is left
  // out.
  await expect.element(subCards).toHaveTextContent(/^None\s*This one\s*Supplier$/)
  // The default for sub-cards is 2, the id of the edited type itself.
  await expect.element(subCards).toHaveDisplayValue('This one')
})
