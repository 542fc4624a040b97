import { module } from '@/app/registry'
import { OrgStore, OrgStoreLoader } from './orgStore'
import { TeamStore, TeamStoreLoader } from './teamStore'

declare module '@/app/registry' {
  interface Services {
    orgStore: OrgStore
    orgStoreLoader: OrgStoreLoader
    teamStore: TeamStore
    teamStoreLoader: TeamStoreLoader
  }
}

export default module('org')
  .store('orgStore', OrgStore)
  .storeLoader('orgStore', OrgStoreLoader)
  .store('teamStore', TeamStore)
  .storeLoader('teamStore', TeamStoreLoader)
