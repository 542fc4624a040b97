/*
 * Gathers the stores, actions and offline handling of workspaces in the registry's module
 * 'project'. Stores hold the records and each has a loader beside it, while services carry actions
 * and other helpers. The two functions at the end are passed to run instead, so they have no name
 * by which others could ask for them.
 */
import { module } from '@/app/registry'
import { ProjectActions } from './projectActions'
import { ProjectIntegrationActions } from './projectIntegrationActions'
import { ProjectIntegrationStore, ProjectIntegrationStoreLoader } from './projectIntegrationStore'
import { ProjectLocalStorage } from './offline/projectLocalStorage'
import { saveCardsElsewhere } from './offline/saveCardsElsewhere'
import { ProjectLogTypeActions } from './projectLogTypeActions'
import { ProjectLogTypeStore, ProjectLogTypeStoreLoader } from './projectLogTypeStore'
import { ProjectMemberStore, ProjectMemberStoreLoader } from './projectMemberStore'
import { expireOfflineProjects, ProjectOfflineAvailability } from './offline/projectOfflineAvailability'
import { ProjectStore } from './projectStore'
import { ProjectStoreLoader } from './projectStoreLoader'
import { ProjectTaskStore, ProjectTaskStoreLoader } from './projectTaskStore'
import { WorkspaceLinks } from './workspaceLinks'

/**
 * Gives the compiler a type for each name and has no effect at run time, so the names must match
 * what is registered below. The type of projectLocalStorage is declared next to its class instead.
 */
declare module '@/app/registry' {
  interface Services {
    projectStore: ProjectStore
    projectStoreLoader: ProjectStoreLoader
    projectMemberStore: ProjectMemberStore
    projectMemberStoreLoader: ProjectMemberStoreLoader
    projectLogTypeStore: ProjectLogTypeStore
    projectLogTypeStoreLoader: ProjectLogTypeStoreLoader
    projectIntegrationStore: ProjectIntegrationStore
    projectIntegrationStoreLoader: ProjectIntegrationStoreLoader
    projectTaskStore: ProjectTaskStore
    projectTaskStoreLoader: ProjectTaskStoreLoader
  }
}

/**
 * A loader is registered under the name of its store, while the interface above lists it with
 * Loader added: 'projectStore' here, projectStoreLoader there. Renaming a store therefore touches
 * both of its entries in the chain and both in the interface.
 */
export default module('project')
  .store('projectStore', ProjectStore)
  .storeLoader('projectStore', ProjectStoreLoader)
  .service('projectActions', ProjectActions)
  .store('projectMemberStore', ProjectMemberStore)
  .storeLoader('projectMemberStore', ProjectMemberStoreLoader)
  .store('projectLogTypeStore', ProjectLogTypeStore)
  .storeLoader('projectLogTypeStore', ProjectLogTypeStoreLoader)
  .service('projectLogTypeActions', ProjectLogTypeActions)
  .store('projectIntegrationStore', ProjectIntegrationStore)
  .storeLoader('projectIntegrationStore', ProjectIntegrationStoreLoader)
  .service('projectIntegrationActions', ProjectIntegrationActions)
  .store('projectTaskStore', ProjectTaskStore)
  .storeLoader('projectTaskStore', ProjectTaskStoreLoader)
  .service('projectLocalStorage', ProjectLocalStorage)
  .service('projectOfflineAvailability', ProjectOfflineAvailability)
  .service('workspaceLinks', WorkspaceLinks)
  .run(expireOfflineProjects)
  .run(saveCardsElsewhere)
