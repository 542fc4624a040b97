/*
 * Sends changes of roles to the server and brings the role store in line with the outcome. A
 * method prepares a request, wraps it where repetition matters, and hands it to `save`, which
 * upserts the resulting role. Plain updates also pass a look-up that compares the role in a server
 * list with what was asked for. Deleting a role goes to `write` directly, because the role then
 * has to leave the store.
 */
import { foundIn, sendAgain, sendOnce, sendRemoval } from '@/app/common/records/sendOnce'
import { alerting, ifChanged, write, type Write } from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { Send } from '@/services/apiTypes'
import type { Id, PermissionAction, PermissionObject, PermissionRecord, Role } from '@/services/records'
import { Matchers } from '@/store'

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

/**
 * Picks the fields that a request may carry, so that a whole role can be passed in. A draft of
 * only a name, such as 'Visitor', gets an empty list of permissions, not a missing one.
 */
const bodyOf = ({ name, description, permissions = [] }: Draft) => ({ name, description, permissions })

/** The server may number the records anew. */
const withoutIds = (records: readonly PermissionRecord[]) => records.map(({ id: _, ...record }) => record)

/**
 * Writes a missing project or object as null, which is how records mark their reach. A grant on
 * 'card' with project 12 gives project_id 12 and object_id null: the role in that project. Pass
 * the project along with an object, since `getSpecificPerms` counts an object's record without a
 * project to no level.
 */
const recordOf = (role: Role, { objectType, actions, project, object }: Grant) => ({
  role_id: role.id,
  object_type: objectType,
  actions,
  project_id: project?.id ?? null,
  object_id: object?.id ?? null,
})

export class RoleActions extends Injectable(
  'organizationsService',
  'projectsService',
  'roleStore',
  'rolesService',
  'swalService',
) {
  private availableActions?: AvailableActions

  /**
   * Asks the server until an answer has been kept; from then on `done` runs at once, before this
   * method returns. All callers get the same object, so they must not change it.
   */
  getAvailableActions(done: (actions: AvailableActions) => void): void {
    if (this.availableActions) return done(this.availableActions)
    void this.rolesService.get_available_actions
      .prepare({})
      .get<AvailableActions>((actions) => done((this.availableActions = actions)))
  }

  createInOrg(role: Draft, org: { id: number }): Promise<Role> {
    const { post } = this.rolesService.create.prepare({ org_id: org.id, ...bodyOf(role) })
    // What to look for in the organization's list: the same fields as in the request, but without
    // record ids.
    const made = { ...bodyOf(role), permissions: withoutIds(role.permissions ?? []) }
    const send = sendOnce(post, {
      makes: 'role',
      of: `in ${org.id}`,
      known: this.roleStore.query(),
      find: foundIn<Role>(this.organizationsService.list_roles(org.id).get, made),
    })
    return this.save(send)
  }

  update(role: Role): Promise<Role> {
    const { id, owner, permissions } = role
    const changes = { ...bodyOf(role), id, permissions: withoutIds(permissions) }
    return this.save(
      this.rolesService.update.prepare({ role_id: id, ...bodyOf(role) }).put,
      ifChanged(this.organizationsService.list_roles(owner.id).get, changes),
    )
  }

  /** Replaces all that the role says about the project and its objects. */
  updateProjectPermissions(
    role: Role,
    project: { id: number },
    permissions: PermissionRecord[],
  ): Promise<Role> {
    const values = { role_id: role.id, project_id: project.id, permissions }
    const { put } = this.rolesService.update_project_permissions.prepare(values)
    return this.save(put, this.ifGranted(role, project, permissions))
  }

  addPermission(role: Role, grant: Grant): Promise<Role> {
    return this.save(sendAgain(this.rolesService.add_permission.prepare(recordOf(role, grant)).post))
  }

  upsertPermission(role: Role, grant: Grant): Promise<Role> {
    return this.save(sendAgain(this.rolesService.upsert_permission.prepare(recordOf(role, grant)).put))
  }

  deletePermission(role: Role, permission: { id: number }): Promise<Role> {
    const values = { role_id: role.id, permission_id: permission.id }
    // Worked out from the role as it stands at the call: with records 1, 2 and 3, removing 2
    // leaves 1 and 3 in the copy that is to be stored.
    const permissions = role.permissions.filter(({ id }) => id !== permission.id)
    const request = this.rolesService.delete_permission.prepare(values)
    return this.save(sendRemoval(request.delete, () => ({ ...role, permissions })))
  }

  duplicate(role: Role): Promise<Role> {
    const { id, name, owner, permissions } = role
    // The copy is sought by a name that contains the old one and by equal permissions. The
    // original fits that description too, so it is listed among the known roles even if the store
    // lacks it.
    const send = sendOnce(this.rolesService.duplicate(id).post, {
      makes: 'role',
      of: `from ${id}`,
      known: [role, ...this.roleStore.query()],
      find: foundIn<Role>(this.organizationsService.list_roles(owner.id).get, {
        name: Matchers.contains(name),
        permissions: withoutIds(permissions),
      }),
    })
    return this.save(send)
  }

  resetRoleForProject(role: Role, project: { id: number }): Promise<Role> {
    const { put } = this.rolesService.reset.prepare({ role_id: role.id, project_id: project.id })
    // An empty list is expected here: after a reset, no record of this project should be left in
    // the role.
    return this.save(put, this.ifGranted(role, project, []))
  }

  delete(role: Role): Promise<void> {
    const explain = () =>
      void this.swalService.error(
        _('This role is being used. You cannot delete it.'),
        _('This role cannot be deleted'),
      )
    // Only status 412 gets the explanation that the role is in use; other failures go to the usual
    // alert.
    return write<unknown, void>({
      send: sendRemoval(this.rolesService.delete.prepare({ role_id: role.id }).delete),
      save: () => void this.roleStore.removeAll({ id: role.id }),
      // The question before it is still closing.
      alert: (failure) => (failure.status === 412 ? void setTimeout(explain, 500) : alerting()(failure)),
    })
  }

  /**
   * Cuts each role found down to its id and its records for this project before the comparison. Of
   * records for no project, for 12 and for 13, only those for 12 count when project 12 is asked
   * about, so differences elsewhere in the role do not matter.
   */
  private ifGranted(
    { id }: Role,
    project: { id: number },
    permissions: readonly PermissionRecord[],
  ): Write<Role>['lookUp'] {
    const changes = { id, permissions: withoutIds(permissions) }
    return ifChanged<Role>(this.projectsService.list_roles(project.id).get, changes, (found) => ({
      id: found.id,
      permissions: found.permissions.filter(({ project_id }) => project_id === project.id),
    }))
  }

  /**
   * Requests wrapped by `sendOnce`, `sendAgain` or `sendRemoval` come without a look-up; the bare
   * `put` requests bring one.
   */
  private save(send: Send, lookUp?: Write<Role>['lookUp']): Promise<Role> {
    return write<Role>({ send, lookUp, save: (role) => this.roleStore.upsert(role) })
  }
}
