import { module } from '@/app/registry'
import { createCardByEmailModal } from './email/createCardByEmailModal'
import { LogTypeMenuFactory } from './menus/logTypeMenuFactory'
import { ProjectActionsMenuFactory } from './menus/projectActionsMenuFactory'
import { MembersListMenuFactory } from './presence/membersListMenuFactory'
import { PresenceService } from './presence/presenceService'
import { ProjectTaskActions } from './recurring/projectTaskActions'

const components = {
  'nav-members-menu-component': () => import('./presence/NavMembersMenuComponent.vue'),
  'project-menu-header': () => import('./menus/ProjectMenuHeader.vue'),
  'project-task-editor-menu-component': () => import('./recurring/ProjectTaskEditorMenuComponent.vue'),
  'sharing-editor-menu-component': () => import('./sharing/SharingEditorMenuComponent.vue'),
}

declare module '@/app/registry' {
  interface Components extends Named<typeof components> {}
}

export default module('project')
  .service('presenceService', PresenceService)
  .service('membersListMenuFactory', MembersListMenuFactory)
  .service('projectActionsMenuFactory', ProjectActionsMenuFactory)
  .service('projectTaskActions', ProjectTaskActions)
  .service('logTypeMenuFactory', LogTypeMenuFactory)
  .factory('createCardByEmailModal', () => createCardByEmailModal)
  .components(components)
