import { live } from '@/app/live'
import { services } from '@/app/registry'
import type { IntegrationType, OrgIntegration } from '@/services/records'

export type IntegrationLine = OrgIntegration | IntegrationType

/** The integrations of an organisation, and after them the kinds that it has none of. */
export function integrationsOf(org: { id: number }, filter: { has_hooks?: true } = {}): IntegrationLine[] {
  const activated = live(services.integrationStore).scopedByOrg(org).query(filter).toArray()
  const types = live(services.integrationTypeStore).query(filter).toArray()
  return [...activated, ...types.filter((type) => !activated.some(({ name }) => name === type.name))]
}

export const isActivated = (line: IntegrationLine): line is OrgIntegration => 'org_id' in line
