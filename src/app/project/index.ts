import { module } from '@/app/registry'
import { ProjectStore, ProjectStoreLoader } from './projectStore'

declare module '@/app/registry' {
  interface Services {
    projectStore: ProjectStore
    projectStoreLoader: ProjectStoreLoader
  }
}

export default module('project')
  .store('projectStore', ProjectStore)
  .storeLoader('projectStore', ProjectStoreLoader)
