/*
 * Registers what the `projectRoles` module offers: an extensible permission map, the labels of
 * role actions, the permissions service, and the role store with its loader under one name.
 */
import { ExtensionList } from '@/app/common/extensionList'
import { module } from '@/app/registry'
import { makeRoleActionLabels, makeRolePermissionMap } from './rolePermissionMap'
import { RolePermissions } from './rolePermissions'
import { RoleStore, RoleStoreLoader } from './roleStore'

export default module('projectRoles')
  .factory('rolePermissionMap', () => new ExtensionList(makeRolePermissionMap))
  .factory('roleActionLabels', makeRoleActionLabels)
  .service('rolePermissions', RolePermissions)
  .store('roleStore', RoleStore)
  .storeLoader('roleStore', RoleStoreLoader)
