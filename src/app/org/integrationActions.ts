import { write, type OnRefused } from '@/app/common/records/write'
import { Injectable } from '@/app/registry'
import type { IntegrationType, OrgIntegration } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    integrationActions: IntegrationActions
  }
}

type OrgRef = { id: number }

/** Switches integrations on and off in an organisation. Some ask the other side first, in a window of its own. */
export class IntegrationActions extends Injectable(
  'baseUrl',
  'browserPopup',
  'integrationStore',
  'integrationStoreLoader',
  'org_integrationsService',
  'projectIntegrationStore',
) {
  /** The types that are being activated, each with its organisation: a double click must not make two. */
  private readonly activating = new Set<string>()

  /** After an authorisation the callback hears of the newest integration of the type, if there is one. */
  activate(
    org: OrgRef,
    { name, needs_authorization }: Pick<IntegrationType, 'name' | 'needs_authorization'>,
    done?: (integration?: OrgIntegration) => void,
    failed?: OnRefused,
  ): void {
    const { authorize_integration, create_integration } = this.org_integrationsService
    if (!needs_authorization) {
      const key = `${org.id} ${name}`
      if (this.activating.has(key)) return
      this.activating.add(key)
      const request = create_integration.prepare({ org_id: org.id, name })
      const save = (answer: OrgIntegration) => this.integrationStore.upsert(answer)
      void write({ send: request.post, save, done, failed }, { release: () => this.activating.delete(key) })
      return
    }
    this.authorize(authorize_integration.url({ org_id: org.id, name }), () => {
      void this.integrationStoreLoader.loadAll(
        org,
        () => done?.(this.integrationStore.scopedByOrg(org).query({ name }).sortBy('-id').first()),
        failed as never,
      )
    })
  }

  reauthorize(
    org: OrgRef,
    { id }: Pick<OrgIntegration, 'id'>,
    done?: (integration: OrgIntegration) => void,
  ): void {
    const { reauthorize_integration } = this.org_integrationsService
    this.authorize(reauthorize_integration.url({ org_id: org.id, instance_id: id }), () => {
      void this.integrationStoreLoader.get.load(org, id, done)
    })
  }

  /** The workspaces that use it lose it as well. */
  remove({ id, org_id }: OrgIntegration, done?: () => void, failed?: OnRefused): void {
    const request = this.org_integrationsService.remove_integration.prepare({ org_id, instance_id: id })
    const save = () => {
      this.integrationStore.removeAll({ id })
      this.projectIntegrationStore.removeAll({ instance_id: id })
    }
    void write({ send: request.delete, save, done, failed })
  }

  /** The user has read what went wrong. */
  clearError({ id, org_id }: OrgIntegration): void {
    const request = this.org_integrationsService.clear_integration_error.prepare({ org_id, instance_id: id })
    void write({ send: request.delete, save: () => this.integrationStore.upsert({ id, error: '' }) })
  }

  /** Whoever closes the window has changed nothing, and needs no word about it. */
  private authorize(address: string, done: () => void): void {
    const { baseUrl, browserPopup } = this
    const url = `${baseUrl.absolute(address)}?next=${browserPopup.getCallbackUrl()}`
    void browserPopup.open(url).then(done, () => {})
  }
}
