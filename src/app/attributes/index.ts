/*
 * Registers what the rest of the application uses of fields, under the names by which `services`
 * hands it out. The fixed entries come first, then a loop adds each export of `./types` under its
 * own name. The types of `Services` are taken from the same exports, so a field type exported
 * there is both registered and typed without a change here.
 */
import { module } from '@/app/registry'
import { makeAttributeTypeCategories } from './attributeTypeCategories'
import { AttributeTypes } from './attributeTypes'
import { AttributeTypeSelectUtils } from './attributeTypeSelectUtils'
import { AttributeTypeStore, AttributeTypeStoreLoader } from './attributeTypeStore'
import { AttributeTypesUtils } from './attributeTypesUtils'
import { defaultAttributeFilters } from './defaultAttributeFilters'
import { attributeOptionsModal, attributeRolesModal } from './definition/modals'
import { AttributeDropdown } from './editor/attributeDropdown'
import { AttributeEditorService } from './editor/attributeEditor'
import { fieldComponent, fieldComponentRoles } from './fieldComponents'
import { AddAttributeMenuFactory } from './menus/addAttributeMenuFactory'
import { AttributeGroupMenuFactory } from './menus/attributeGroupMenuFactory'
import { AttributeRepr } from './representation/attributeRepr'
import * as fieldTypes from './types'

type FieldTypes = typeof fieldTypes

declare module '@/app/registry' {
  /** `attributeTypeDate`, `attributeTypeSize`, … */
  interface Services extends FieldTypes {}
}

const attributes = module('attributes')
  .service('attributeTypes', AttributeTypes)
  .factory('attributeTypeCategories', makeAttributeTypeCategories)
  .store('attributeTypeStore', AttributeTypeStore)
  .storeLoader('attributeTypeStore', AttributeTypeStoreLoader)
  .service('attributeTypesUtils', AttributeTypesUtils)
  .service('attributeTypeSelectUtils', AttributeTypeSelectUtils)
  .factory('defaultAttributeFilters', () => defaultAttributeFilters)
  .service('attributeRepr', AttributeRepr)
  .service('attributeEditor', AttributeEditorService)
  .service('attributeDropdown', AttributeDropdown)
  .service('addAttributeMenuFactory', AddAttributeMenuFactory)
  .service('attributeGroupMenuFactory', AttributeGroupMenuFactory)
  .factory('attributeOptionsModal', () => attributeOptionsModal)
  .factory('attributeRolesModal', () => attributeRolesModal)

// Components are remembered by their loading function, so later calls with the same function get
// the one made here. Roles that a type lacks are skipped.
for (const [name, type] of Object.entries(fieldTypes)) {
  // The compiler cannot tell that name and type belong together inside the loop, hence the casts.
  attributes.factory(name as keyof FieldTypes, () => type as never)
  // Known from here on, the components are fetched while the page is idle.
  for (const role of fieldComponentRoles) if (type[role]) fieldComponent(type[role])
}

export default attributes
