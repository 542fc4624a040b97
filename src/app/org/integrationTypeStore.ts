import { withServices } from '@/app/registry'
import type { IntegrationType } from '@/services/records'
import { Store, StoreLoader, type OnLoaded, type OnLoadFailure } from '@/store'

/** The integrations that the server offers, by name. */
export class IntegrationTypeStore extends Store<IntegrationType, IntegrationTypeStoreLoader> {
  override typeName = 'integrationType'
  override enableLocalStorage = false
}

export class IntegrationTypeStoreLoader extends withServices(
  StoreLoader<IntegrationTypeStore>,
  'integrationsService',
) {
  get = this._getter(
    (access, name: string, callback?: OnLoaded<IntegrationType>, errorCallback?: OnLoadFailure) =>
      access(name, this.integrationsService.get_integration, { name }, callback, errorCallback),
  )

  loadAll(callback?: OnLoaded<IntegrationType[]>, errorCallback?: OnLoadFailure): Promise<IntegrationType[]> {
    return this._loadMany(this.integrationsService.list_integrations, {}, callback, errorCallback)
  }

  override _processObject(type: IntegrationType): IntegrationType {
    return { ...type, id: type.name }
  }
}
