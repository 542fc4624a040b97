import { forgettable } from '@/app/common/records/forgettable'
import { foundIn, sendOnce, sendRemoval } from '@/app/common/records/sendOnce'
import { write } from '@/app/common/records/write'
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
  private readonly activating = new Map<string, Promise<OrgIntegration>>()

  /** After an authorisation this answers the newest integration of the type, if there is one. */
  activate(
    org: OrgRef,
    { name, needs_authorization }: Pick<IntegrationType, 'name' | 'needs_authorization'>,
  ): Promise<OrgIntegration | undefined> {
    const { authorize_integration, create_integration, list_integrations } = this.org_integrationsService
    if (needs_authorization) {
      const newest = () => this.integrationStore.scopedByOrg(org).query({ name }).sortBy('-id').first()
      return this.authorize(authorize_integration.url({ org_id: org.id, name }), () =>
        this.integrationStoreLoader.loadAll(org).then(newest),
      )
    }
    const key = `${org.id} ${name}`
    const running = this.activating.get(key)
    if (running) return running
    const { post } = create_integration.prepare({ org_id: org.id, name })
    // Another administrator may have been quicker.
    const find = foundIn<OrgIntegration>(list_integrations(org.id).get, { name })
    const send = sendOnce(post, { makes: 'integration', of: key, find })
    const save = (answer: OrgIntegration) => this.integrationStore.upsert(answer)
    const activation = write({ send, save }, { release: () => this.activating.delete(key) })
    this.activating.set(key, activation)
    return activation
  }

  reauthorize(org: OrgRef, { id }: Pick<OrgIntegration, 'id'>): Promise<OrgIntegration> {
    const { reauthorize_integration } = this.org_integrationsService
    return this.authorize(reauthorize_integration.url({ org_id: org.id, instance_id: id }), () =>
      this.integrationStoreLoader.get.load(org, id),
    )
  }

  /** The workspaces that use it lose it as well. */
  remove({ id, org_id }: OrgIntegration): Promise<void> {
    const request = this.org_integrationsService.remove_integration.prepare({ org_id, instance_id: id })
    const save = () => {
      this.integrationStore.removeAll({ id })
      this.projectIntegrationStore.removeAll({ instance_id: id })
    }
    return write({ send: sendRemoval(request.delete), save })
  }

  /** The user has read what went wrong. */
  clearError({ id, org_id }: OrgIntegration): void {
    const request = this.org_integrationsService.clear_integration_error.prepare({ org_id, instance_id: id })
    const save = () => this.integrationStore.upsert({ id, error: '' })
    void write({ send: sendRemoval(request.delete), save })
  }

  /** Whoever closes the window has changed nothing, and needs no word about it. */
  private authorize<Result>(address: string, read: () => Promise<Result>): Promise<Result> {
    const { baseUrl, browserPopup } = this
    const url = `${baseUrl.absolute(address)}?next=${browserPopup.getCallbackUrl()}`
    return forgettable(browserPopup.open(url).then(read))
  }
}
