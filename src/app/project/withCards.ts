/*
 * Registers further services of the project part by name; the classes are constructed when their
 * service is first read, while the modal is an existing object that its factory merely hands out.
 */
import { module } from '@/app/registry'
import { createCardByEmailModal } from './email/createCardByEmailModal'
import { LogTypeMenuFactory } from './menus/logTypeMenuFactory'
import { ProjectActionsMenuFactory } from './menus/projectActionsMenuFactory'
import { MembersListMenuFactory } from './presence/membersListMenuFactory'
import { PresenceService } from './presence/presenceService'
import { ProjectTaskActions } from './recurring/projectTaskActions'

/**
 * Names are taken as soon as this is imported, before any start, and taking one twice throws.
 */
export default module('project')
  .service('presenceService', PresenceService)
  .service('membersListMenuFactory', MembersListMenuFactory)
  .service('projectActionsMenuFactory', ProjectActionsMenuFactory)
  .service('projectTaskActions', ProjectTaskActions)
  .service('logTypeMenuFactory', LogTypeMenuFactory)
  .factory('createCardByEmailModal', () => createCardByEmailModal)
