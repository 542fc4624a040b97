/*
 * Registers the role actions as a service and the exceptions modal through a factory.
 */
import { module } from '@/app/registry'
import { RoleActions } from './roleActions'
import { roleObjExceptionsModal } from './roleObjExceptionsModal'

export default module('projectRoles')
  .service('roleActions', RoleActions)
  .factory('roleObjExceptionsModal', () => roleObjExceptionsModal)
