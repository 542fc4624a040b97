/*
 * Answers requests about roles: it lists those of a person, an organization or a project's owner,
 * and creates, changes, copies and deletes them. Requests for one role go through roleIn, which
 * checks that the sender may see it, and ownRole adds the checks for changing it. Permission lists
 * pass through setPermissions, which merges duplicates, numbers the records and derives the
 * project ids. After a change to an existing role, announce tells the projects that use it.
 */
import type { OwnerRef, PermissionRecord, Role } from '../../src/services/records.ts'
import type { Call } from '../call.ts'
import { db } from '../db.ts'
import { orgIn } from '../organizations/answers.ts'
import { ownedBy } from '../ownedBy.ts'
import { push } from '../push.ts'
import { badRequest, forbidden, Refusal } from '../refusal.ts'
import { allRights, demand, demandOrgLevel, isRoleOf, Level, orgLevel } from '../rights.ts'
import { route } from '../routes.ts'
import { findProject, projectIn } from './answers.ts'

const rolesOf = (owner: OwnerRef): Role[] => db.roles.where(ownedBy(owner))

route('user.list_roles', 'GET', ({ user }) => rolesOf({ type: 'user', id: user.id }))
route('organizations.list_roles', 'GET', (call) => rolesOf({ type: 'org', id: orgIn(call).id }))
// A project offers the roles of the person or organization that owns it.
route('projects.list_roles', 'GET', (call) => rolesOf(projectIn(call).owner))
route('roles.get_available_actions', 'GET', () => allRights)

/**
 * An organization's role asks for admin level there, a personal one for being that very person.
 */
function demandOwner(call: Call, { type, id }: OwnerRef): void {
  if (type === 'org') demandOrgLevel(call.user, id, Level.admin)
  else if (id !== call.user.id) throw forbidden()
}

/** The role that a request names, if its sender may see it. */
function roleIn(call: Call): Role {
  const role = db.roles.need(call.number('role_id'))
  const { type, id } = role.owner
  // Any level in the organization lets somebody see its roles, hence the test against null.
  const isNear = type === 'org' ? orgLevel(call.user, id) !== null : id === call.user.id
  if (!isNear && !call.user.is_morvane_admin) throw forbidden()
  return role
}

/**
 * Seeing the role comes first, then owning it; even its owner is refused when it is built in.
 */
function ownRole(call: Call): Role {
  const role = roleIn(call)
  demandOwner(call, role.owner)
  if (role.is_builtin) throw forbidden('Built-in roles cannot be changed')
  return role
}

/** Of several records for one thing the last is kept. */
function setPermissions(role: Role, records: PermissionRecord[]): void {
  // A missing project or object id counts the same as null. The actions are not part of the key,
  // so a later record replaces the actions of an earlier one and does not add to them.
  const keyOf = ({ object_type, project_id, object_id }: PermissionRecord) =>
    JSON.stringify([object_type, project_id ?? null, object_id ?? null])
  // Two records for one type in project 3, first with action A and then with B, leave one record
  // with B. It stands where the first stood, because a Map keeps the position of a key's first
  // entry.
  const kept = new Map(records.map((record) => [keyOf(record), record]))
  // Ids are positions counted from 1 and are given anew on each call, so an id from an earlier
  // answer may mean another record after a change.
  role.permissions = [...kept.values()].map(({ object_type, project_id, object_id, actions }, index) => ({
    id: index + 1,
    object_type,
    project_id: project_id ?? null,
    object_id: object_id ?? null,
    actions,
  }))
  // Records without a project add nothing here: projects 3, null, 3 and 5 give [3, 5].
  role.project_ids_with_specific_permissions = [
    ...new Set(role.permissions.flatMap(({ project_id }) => project_id ?? [])),
  ]
}

/** Tells the projects where somebody has the role that rights have changed. */
function announce(role: Role, call: Call): void {
  const affected = db.projects.where(
    ({ id, public_role_id }) =>
      public_role_id === role.id ||
      db.projectMembers.first(({ project_id, role_id }) => project_id === id && role_id === role.id) !==
        undefined,
  )
  for (const project of affected) push.toRoom(project, 'project_updated', undefined, call.sid)
}

function newRole(call: Call, role: Omit<Role, 'id' | 'project_ids_with_specific_permissions'>): Role {
  demandOwner(call, role.owner)
  // The list of project ids starts empty because setPermissions fills it from the permissions
  // right afterwards.
  const created = db.roles.insert({ ...role, project_ids_with_specific_permissions: [] })
  setPermissions(created, role.permissions)
  return created
}

function permissionsIn(call: Call): PermissionRecord[] {
  return call.has('permissions') ? (call.list('permissions') as PermissionRecord[]) : []
}

route('roles.create', 'POST', (call) =>
  newRole(call, {
    name: call.nameOf('A role'),
    description: call.optionalText('description') ?? '',
    permissions: permissionsIn(call),
    owner:
      call.optionalNumber('org_id') === null
        ? { type: 'user', id: call.user.id }
        : { type: 'org', id: orgIn(call).id },
    is_builtin: false,
    is_authorized_as_guest: false,
  }),
)

route('roles.update', 'PUT', (call) => {
  const role = ownRole(call)
  if (call.has('name')) role.name = call.nameOf('A role')
  if (call.has('description')) role.description = call.optionalText('description') ?? ''
  // The given list replaces the old one as a whole; without the field the permissions stay as they
  // are.
  if (call.has('permissions')) setPermissions(role, permissionsIn(call))
  announce(role, call)
  return role
})

route('roles.duplicate', 'POST', (call) => {
  const role = roleIn(call)
  // The clone keeps the copy's permissions apart from the original's. The owner is copied too, so
  // newRole refuses whoever may see the role but not act for its owner.
  return newRole(call, { ...structuredClone(role), name: `${role.name} (copy)`, is_builtin: false })
})

route('roles.delete', 'DELETE', (call) => {
  const role = ownRole(call)
  // Members are searched first, then projects that give the role to the public or, by default, to
  // members of the organization.
  const isUsed =
    db.projectMembers.first(({ role_id }) => role_id === role.id) ??
    db.projects.first(({ public_role_id, default_org_member_role_id }) =>
      [public_role_id, default_org_member_role_id].includes(role.id),
    )
  if (isUsed) throw new Refusal(412, 'This role is being used. You cannot delete it.')
  db.roles.delete(role.id)
})

/** Replaces what the role grants in one project. */
function setInProject(call: Call, records: PermissionRecord[]): Role {
  const role = roleIn(call)
  if (role.is_builtin) throw forbidden('Built-in roles cannot be changed')
  const project = findProject(call.value('project_id'))
  demand(call.user, project, 'project', 'ACCESS')
  if (!isRoleOf(project, role)) throw badRequest('This role belongs to another team')
  // Records for other projects, and those with no project at all, survive the replacement.
  const others = role.permissions.filter(({ project_id }) => project_id !== project.id)
  // The project id is written over whatever the record names, so a request cannot reach into
  // another project. With an empty list this is the reset.
  setPermissions(role, [...others, ...records.map((record) => ({ ...record, project_id: project.id }))])
  announce(role, call)
  return role
}

route('roles.update_project_permissions', 'PUT', (call) => setInProject(call, permissionsIn(call)))
route('roles.reset', 'PUT', (call) => setInProject(call, []))

function addPermission(call: Call): Role {
  const role = ownRole(call)
  const record = call.given(
    'object_type',
    'actions',
    'project_id',
    'object_id',
  ) as unknown as PermissionRecord
  // The new record goes last, so it wins over an older one for the same thing. That is why adding
  // and upserting can share this function.
  setPermissions(role, [...role.permissions, record])
  announce(role, call)
  return role
}

route('roles.add_permission', 'POST', addPermission)
route('roles.upsert_permission', 'PUT', addPermission)

route('roles.delete_permission', 'DELETE', (call) => {
  const role = ownRole(call)
  // The remaining records are renumbered: taking 2 out of 1, 2 and 3 leaves ids 1 and 2.
  setPermissions(
    role,
    role.permissions.filter(({ id }) => id !== call.number('permission_id')),
  )
  announce(role, call)
  return role
})
