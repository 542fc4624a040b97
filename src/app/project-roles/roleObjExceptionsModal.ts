import { lazy } from '@/app/common/lazy'
import { openModal } from '@/app/common/modal'
import type { Id, PermissionObject, Project } from '@/services/records'
import type { PermissionEntry } from './rolePermissionMap'

declare module '@/app/registry' {
  interface Services {
    roleObjExceptionsModal: typeof roleObjExceptionsModal
  }
}

export interface NamedObject {
  id: Id
  name: string
}

export interface ObjectPermissions {
  title?: string
  project: Project
  objectType: PermissionObject
  objects: readonly NamedObject[]
  /** Shows alone, until the user asks for all. */
  focusObject?: NamedObject | null
  actions: readonly PermissionEntry[]
}

const RoleObjExceptionsModal = lazy(() => import('./RoleObjExceptionsModal.vue'))

/** One right on some objects, for every role. Each click is saved. */
export const roleObjExceptionsModal = {
  open: (options: ObjectPermissions) =>
    openModal(RoleObjExceptionsModal, options, { windowClass: 'role-obj-exceptions-modal', size: 'large' }),
}
