import { alerting, write } from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { Send } from '@/services/apiTypes'
import type { Id, PermissionAction, PermissionObject, PermissionRecord, Role } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    roleActions: RoleActions
  }
}

type Draft = Pick<Role, 'name'> & Partial<Pick<Role, 'description' | 'permissions'>>
type AvailableActions = Record<PermissionObject, PermissionAction[]>

/** Actions on a kind of object: everywhere, in one project, or on one object there. */
interface Grant {
  objectType: PermissionObject
  actions: PermissionAction[]
  project?: { id: number } | null
  object?: { id: Id } | null
}

const bodyOf = ({ name, description, permissions = [] }: Draft) => ({ name, description, permissions })

const recordOf = (role: Role, { objectType, actions, project, object }: Grant) => ({
  role_id: role.id,
  object_type: objectType,
  actions,
  project_id: project?.id ?? null,
  object_id: object?.id ?? null,
})

export class RoleActions extends Injectable('roleStore', 'rolesService', 'swalService') {
  private availableActions?: AvailableActions

  getAvailableActions(done: (actions: AvailableActions) => void): void {
    if (this.availableActions) return done(this.availableActions)
    void this.rolesService.get_available_actions
      .prepare({})
      .get<AvailableActions>((actions) => done((this.availableActions = actions)))
  }

  createInOrg(role: Draft, org: { id: number }): Promise<Role> {
    return this.save(this.rolesService.create.prepare({ org_id: org.id, ...bodyOf(role) }).post)
  }

  update(role: Role): Promise<Role> {
    return this.save(this.rolesService.update.prepare({ role_id: role.id, ...bodyOf(role) }).put)
  }

  /** Replaces all that the role says about the project and its objects. */
  updateProjectPermissions(
    role: Role,
    project: { id: number },
    permissions: PermissionRecord[],
  ): Promise<Role> {
    const values = { role_id: role.id, project_id: project.id, permissions }
    return this.save(this.rolesService.update_project_permissions.prepare(values).put)
  }

  addPermission(role: Role, grant: Grant): Promise<Role> {
    return this.save(this.rolesService.add_permission.prepare(recordOf(role, grant)).post)
  }

  upsertPermission(role: Role, grant: Grant): Promise<Role> {
    return this.save(this.rolesService.upsert_permission.prepare(recordOf(role, grant)).put)
  }

  deletePermission(role: Role, permission: { id: number }): Promise<Role> {
    const values = { role_id: role.id, permission_id: permission.id }
    return this.save(this.rolesService.delete_permission.prepare(values).delete)
  }

  duplicate(role: Role): Promise<Role> {
    return this.save(this.rolesService.duplicate.prepare({ role_id: role.id }).post)
  }

  resetRoleForProject(role: Role, project: { id: number }): Promise<Role> {
    return this.save(this.rolesService.reset.prepare({ role_id: role.id, project_id: project.id }).put)
  }

  delete(role: Role): Promise<void> {
    const explain = () =>
      void this.swalService.error(
        _('This role is being used. You cannot delete it.'),
        _('This role cannot be deleted'),
      )
    return write<unknown, void>({
      send: this.rolesService.delete.prepare({ role_id: role.id }).delete,
      save: () => void this.roleStore.remove(role),
      // The question before it is still closing.
      alert: (failure) => (failure.status === 412 ? void setTimeout(explain, 500) : alerting()(failure)),
    })
  }

  private save(send: Send): Promise<Role> {
    return write<Role>({ send, save: (role) => this.roleStore.upsert(role) })
  }
}
