/*
 * Holds attribute type records in a store, with a loader that fetches one by name or the whole
 * list from `attr_typesService`.
 */
import { withServices } from '@/app/registry'
import type { AttributeTypeSchema } from '@/services/records'
import { Store, StoreLoader } from '@/store'

declare module '@/app/registry' {
  interface Services {
    attributeTypeStore: AttributeTypeStore
    attributeTypeStoreLoader: AttributeTypeStoreLoader
  }
}

/** The options that the fields of each type have, as the server defines them. */
export class AttributeTypeStore extends Store<AttributeTypeSchema, AttributeTypeStoreLoader> {
  override typeName = 'attributeType'
}

export class AttributeTypeStoreLoader extends withServices(
  StoreLoader<AttributeTypeStore>,
  'attr_typesService',
) {
  /**
   * The name is both the key given to `access` and the request's parameter, so the two have to
   * agree.
   */
  get = this._getter((access, name: string) => access(name, this.attr_typesService.get_attr_type, { name }))

  loadAll() {
    return this._loadMany(this.attr_typesService.list_attr_types, {})
  }
}
