import { module } from '@/app/registry'
import { makeRoleActionLabels, makeRolePermissionMap } from './rolePermissionMap'
import { RolePermissions } from './rolePermissions'

export default module('projectRoles')
  .factory('rolePermissionMap', makeRolePermissionMap)
  .factory('roleActionLabels', makeRoleActionLabels)
  .service('rolePermissions', RolePermissions)
