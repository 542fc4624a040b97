import { module } from '@/app/registry'
import { makeAttributeTypeCategories } from './attributeTypeCategories'
import { AttributeTypes } from './attributeTypes'
import { AttributeTypeSelectUtils } from './attributeTypeSelectUtils'
import { AttributeTypeStore, AttributeTypeStoreLoader } from './attributeTypeStore'
import { AttributeTypesUtils } from './attributeTypesUtils'
import { defaultAttributeFilters } from './defaultAttributeFilters'
import { AttributeRepr } from './representation/attributeRepr'
import * as fieldTypes from './types'

type FieldTypes = typeof fieldTypes

declare module '@/app/registry' {
  /** `attributeTypeDate`, `attributeTypeSize`, … */
  interface Services extends FieldTypes {}
}

const components = {
  'attribute-repr': () => import('./representation/AttributeRepr.vue'),
  'attribute-table': () => import('./representation/AttributeTable.vue'),
}

declare module '@/app/registry' {
  interface Components extends Named<typeof components> {}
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
  .components(components)

for (const [name, type] of Object.entries(fieldTypes)) {
  attributes.factory(name as keyof FieldTypes, () => type as never)
}

export default attributes
