import type { PermissionAction, PermissionObject, PermissionRecord, Role } from '../src/services/records.ts'
import { db, type StoredOrgMember, type StoredProject, type StoredTeam, type StoredUser } from './db.ts'
import { ownedBy } from './ownedBy.ts'
import { forbidden } from './refusal.ts'

/** Levels in an organisation, and (from 1 to 3) in a team. */
export const Level = { contractor: 0, user: 1, manager: 2, admin: 3, owner: 4 } as const

type Person = StoredUser | null

/** Every right there is, by the kind of object it concerns. */
export const allRights: Record<PermissionObject, PermissionAction[]> = {
  card: ['CREATE', 'EDIT', 'SWITCH_MODEL', 'ARCHIVE', 'DELETE'],
  attribute: ['EDIT'],
  card_comment: ['CREATE', 'EDIT', 'DELETE', 'DELETE_MINE'],
  card_log: ['CREATE', 'EDIT', 'DELETE', 'DELETE_MINE'],
  request: ['CREATE', 'DELETE'],
  card_group: ['CREATE', 'EDIT', 'MOVE_CARDS', 'DELETE'],
  card_group_type: ['CREATE', 'EDIT', 'DELETE'],
  card_model: ['CREATE', 'EDIT', 'DELETE'],
  card_log_type: ['CREATE', 'EDIT', 'DELETE'],
  request_form: ['CREATE', 'EDIT', 'DELETE'],
  project: [
    'MANAGE_SUB_BOARDS',
    'MANAGE_RECURRING',
    'MANAGE_REMINDERS',
    'MANAGE_SHARED_VIEWS',
    'MANAGE_AUTO_ACTIONS',
    'ACCESS',
    'OPTIONS',
    'MANAGE_PII_DATA',
    'MANAGE_ATTRIBUTES',
    'IMPORT_DATA',
    'EXPORT_DATA',
    'MANAGE_EMAIL_TEMPLATES',
  ],
}

export const roleRecords = (
  rights: Partial<Record<PermissionObject, PermissionAction[]>>,
): PermissionRecord[] =>
  Object.entries(rights).map(([object_type, actions]) => ({
    object_type: object_type as PermissionObject,
    project_id: null,
    object_id: null,
    actions,
  }))

const everything = roleRecords(allRights)

export const orgMember = (user: Person, orgId: number): StoredOrgMember | undefined =>
  user ? db.orgMembers.first((member) => member.org_id === orgId && member.user_id === user.id) : undefined

/** The person's level in an organisation; null for strangers. */
export const orgLevel = (user: Person, orgId: number): number | null =>
  orgMember(user, orgId)?.permission ?? null

export function teamLevel(user: Person, teamId: number | null): number | null {
  const team = db.teams.get(teamId)
  const member = team && orgMember(user, team.org_id)
  if (!member) return null
  const membership = db.teamMembers.first(
    ({ team_id, org_member_id }) => team_id === team.id && org_member_id === member.id,
  )
  return membership?.permission ?? null
}

/** Administrators see every team; other members of the organisation, except contractors, those that let them. */
export function canOpenTeam(user: StoredUser, team: StoredTeam): boolean {
  if (user.is_morvane_admin || teamLevel(user, team.id) !== null) return true
  return (orgLevel(user, team.org_id) ?? -1) >= (team.org_members_can_observe ? Level.user : Level.admin)
}

/** A locked organisation can still be read, and its data taken out. */
export function demandOrgLevelToRead(user: StoredUser, orgId: number, level: number): void {
  if (!user.is_morvane_admin && (orgLevel(user, orgId) ?? -1) < level) throw forbidden()
}

export function demandOrgLevel(user: StoredUser, orgId: number, level: number): void {
  if (user.is_morvane_admin) return
  demandOrgLevelToRead(user, orgId, level)
  if (level > Level.user && db.orgs.need(orgId).locked) throw forbidden('This team is locked')
}

export const projectMember = (user: Person, project: StoredProject) =>
  user
    ? db.projectMembers.first((member) => member.project_id === project.id && member.user_id === user.id)
    : undefined

/** Owners and administrators may do everything in a project, whatever their role there. */
export function isProjectManager(user: Person, project: StoredProject): boolean {
  if (!user) return false
  if (user.is_morvane_admin) return true
  if (project.owner.type === 'user') return project.owner.id === user.id
  const level = orgLevel(user, project.owner.id) ?? -1
  if (level >= Level.admin) return true
  return project.team_id === null
    ? level >= Level.manager
    : (teamLevel(user, project.team_id) ?? -1) >= Level.manager
}

export const isProjectMember = (user: Person, project: StoredProject): boolean =>
  projectMember(user, project) !== undefined || (!user?.is_morvane_admin && isProjectManager(user, project))

export function demandProjectManager(user: Person, project: StoredProject): void {
  if (!isProjectManager(user, project)) throw forbidden('Only its managers may do this to a workspace')
}

/** Members of the owning team (or of the whole organisation) who don't belong to the project itself. */
function isNearby(user: Person, project: StoredProject): boolean {
  if (!user || project.owner.type === 'user') return false
  if (project.team_id !== null) return teamLevel(user, project.team_id) !== null
  return (orgLevel(user, project.owner.id) ?? -1) >= Level.user
}

export const canJoinProject = (user: Person, project: StoredProject): boolean =>
  !user?.is_observer &&
  !isProjectMember(user, project) &&
  project.team_members_can_autojoin &&
  isNearby(user, project)

/** Whoever could open the project also if it weren't public. The others are strangers there. */
export const isInsider = (user: Person, project: StoredProject): boolean =>
  isProjectManager(user, project) ||
  projectMember(user, project) !== undefined ||
  ((project.team_members_can_observe || project.is_template) && isNearby(user, project))

export const canOpenProject = (user: Person, project: StoredProject): boolean =>
  project.is_public || isInsider(user, project)

export const isRoleOf = ({ owner }: StoredProject, role: Role): boolean => ownedBy(owner)(role)

/** The role that new members get when none is named. */
export function defaultRole(project: StoredProject): Role | undefined {
  return (
    db.roles.get(project.default_org_member_role_id) ??
    db.roles.first((role) => role.is_builtin && role.name === 'Collaborator' && isRoleOf(project, role))
  )
}

/**
 * What the person may do in the project. Order is meaning: of the records without an object the last decides, so the
 * role's own come first and the project's after them.
 */
export function permissionsIn(user: Person, project: StoredProject): PermissionRecord[] {
  if (isProjectManager(user, project)) return everything
  // Observers look on, whatever role somebody gives them.
  if (user?.is_observer) return []
  const member = projectMember(user, project)
  const role = db.roles.get(member ? member.role_id : project.is_public ? project.public_role_id : null)
  const records = role?.permissions ?? []
  return [
    ...records.filter(({ project_id }) => project_id === null),
    ...records.filter(({ project_id }) => project_id === project.id),
  ]
}

function allows(
  records: PermissionRecord[],
  objectType: PermissionObject,
  action: PermissionAction,
  objectId?: number | null,
): boolean {
  const concerned = records.filter(({ object_type }) => object_type === objectType)
  const own = objectId ? concerned.find(({ object_id }) => Number(object_id) === objectId) : undefined
  return (own ?? concerned.findLast(({ object_id }) => !object_id))?.actions.includes(action) ?? false
}

export function may(
  user: Person,
  project: StoredProject,
  objectType: PermissionObject,
  action: PermissionAction,
  objectId?: number | null,
): boolean {
  // Rights on the whole project are asked with its own id.
  const id = objectType === 'project' ? (objectId ?? project.id) : objectId
  return allows(permissionsIn(user, project), objectType, action, id)
}

/** Refuses with 403 who may not do this. */
export function demand(
  user: Person,
  project: StoredProject,
  objectType: PermissionObject,
  action: PermissionAction,
  objectId?: number | null,
): void {
  if (!may(user, project, objectType, action, objectId)) throw forbidden()
}

export function demandProject(user: Person, project: StoredProject): StoredProject {
  if (!canOpenProject(user, project)) throw forbidden('You have no access to this workspace')
  return project
}
