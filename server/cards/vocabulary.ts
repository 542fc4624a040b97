/*
 * Tells clients which names and functions a VQL query can use, and which options each field type
 * takes. The type list is built once, when the module loads, and both type routes answer from it.
 */
import { builtinFields } from '../../src/app/common/vql/builtinFields.ts'
import type { AttributeTypeSchema } from '../../src/services/records.ts'
import { Refusal } from '../refusal.ts'
import { openRoute } from '../routes.ts'
import { functions } from '../vql/vocabulary.ts'
import { fieldTypes } from './rules/fieldTypes/table.ts'

openRoute('vql_autocomplete.list_vql_special_card_attrs', 'GET', () => builtinFields)
openRoute('vql_autocomplete.list_vql_functions', 'GET', () => functions)

/** What can be set on the fields of each type. */
const schemas: AttributeTypeSchema[] = Object.entries(fieldTypes).map(([id, { options = [] }]) => ({
  id,
  options,
}))

openRoute('attr_types.list_attr_types', 'GET', () => schemas)
openRoute('attr_types.get_attr_type', 'GET', (call) => {
  // Types go by their keys in `fieldTypes`, compared exactly, capitals included.
  const schema = schemas.find(({ id }) => id === call.text('name'))
  if (!schema) throw new Refusal(404, 'There is no such field type')
  return schema
})
