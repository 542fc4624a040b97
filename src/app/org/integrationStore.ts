/*
 * Holds the integrations of all organisations in one store and loads them singly, for an
 * organisation or for a workspace. Readers narrow the store by org_id to see those of one
 * organisation.
 */
import { withServices } from '@/app/registry'
import type { OrgIntegration } from '@/services/records'
import { Store, StoreLoader } from '@/store'

/** The integrations that organisations use. */
export class IntegrationStore extends Store<OrgIntegration, IntegrationStoreLoader> {
  override typeName = 'integration'
  override enableLocalStorage = false

  scopedByOrg(org: { id: number }): this {
    return this.scoped({ org_id: org.id })
  }
}

export class IntegrationStoreLoader extends withServices(
  StoreLoader<IntegrationStore>,
  'org_integrationsService',
  'project_integrationsService',
) {
  /**
   * The integration's id alone is the key of the record; the organisation is needed only to make
   * the request.
   */
  get = this._getter((access, org: { id: number }, id: number) =>
    access(id, this.org_integrationsService.get_integration, { org_id: org.id, instance_id: id }),
  )

  loadAll(org: { id: number }) {
    const { list_integrations } = this.org_integrationsService
    return this._loadMany(list_integrations, { org_id: org.id })
  }

  /** Those that the workspace may use. */
  loadAllForProject(project: { id: number }) {
    const { list_available_integrations } = this.project_integrationsService
    return this._loadMany(list_available_integrations, { project_id: project.id })
  }
}
