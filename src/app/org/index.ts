/*
 * Registers the stores, loaders and actions for organisations, teams, members and integrations
 * under the names by which other code asks for them. The interface gives the stores and loaders
 * their types in the registry and has to agree with the registrations below; integrationActions
 * declares its type beside its own class.
 */
import { module } from '@/app/registry'
import { IntegrationActions } from './integrationActions'
import { IntegrationStore, IntegrationStoreLoader } from './integrationStore'
import { IntegrationTypeStore, IntegrationTypeStoreLoader } from './integrationTypeStore'
import { OrgActions } from './orgActions'
import { OrgFeaturedItemStore } from './orgFeaturedItemStore'
import { OrgMemberStore, OrgMemberStoreLoader } from './orgMemberStore'
import { OrgStore, OrgStoreLoader } from './orgStore'
import { TeamActions } from './teamActions'
import { TeamStore, TeamStoreLoader } from './teamStore'

declare module '@/app/registry' {
  interface Services {
    orgStore: OrgStore
    orgStoreLoader: OrgStoreLoader
    teamStore: TeamStore
    teamStoreLoader: TeamStoreLoader
    orgMemberStore: OrgMemberStore
    orgMemberStoreLoader: OrgMemberStoreLoader
    orgFeaturedItemStore: OrgFeaturedItemStore
    integrationStore: IntegrationStore
    integrationStoreLoader: IntegrationStoreLoader
    integrationTypeStore: IntegrationTypeStore
    integrationTypeStoreLoader: IntegrationTypeStoreLoader
  }
}

/**
 * A loader is registered under the name of its store, not its own: 'orgStore' with OrgStoreLoader
 * provides what the interface calls orgStoreLoader. The featured items have a store but no loader
 * here.
 */
export default module('org')
  .store('orgStore', OrgStore)
  .storeLoader('orgStore', OrgStoreLoader)
  .service('orgActions', OrgActions)
  .store('teamStore', TeamStore)
  .storeLoader('teamStore', TeamStoreLoader)
  .service('teamActions', TeamActions)
  .store('orgMemberStore', OrgMemberStore)
  .storeLoader('orgMemberStore', OrgMemberStoreLoader)
  .store('orgFeaturedItemStore', OrgFeaturedItemStore)
  .store('integrationStore', IntegrationStore)
  .storeLoader('integrationStore', IntegrationStoreLoader)
  .store('integrationTypeStore', IntegrationTypeStore)
  .storeLoader('integrationTypeStore', IntegrationTypeStoreLoader)
  .service('integrationActions', IntegrationActions)
