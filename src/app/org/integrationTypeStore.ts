/*
 * Holds and loads the kinds of integration on offer, with the name serving as the key throughout.
 */
import { withServices } from '@/app/registry'
import type { IntegrationType } from '@/services/records'
import { Store, StoreLoader } from '@/store'

/** The integrations that the server offers, by name. */
export class IntegrationTypeStore extends Store<IntegrationType, IntegrationTypeStoreLoader> {
  override typeName = 'integrationType'
  override enableLocalStorage = false
}

export class IntegrationTypeStoreLoader extends withServices(
  StoreLoader<IntegrationTypeStore>,
  'integrationsService',
) {
  get = this._getter((access, name: string) =>
    access(name, this.integrationsService.get_integration, { name }),
  )

  loadAll(): Promise<IntegrationType[]> {
    return this._loadMany(this.integrationsService.list_integrations, {})
  }

  override _processObject(type: IntegrationType): IntegrationType {
    // The name becomes the id, matching the key that get uses. It comes after the spread, so it
    // replaces an id that the answer may carry, and the answer itself is left unchanged.
    return { ...type, id: type.name }
  }
}
