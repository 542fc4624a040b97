import type { OwnerRef } from '../../src/services/records.ts'
import type { Call } from '../call.ts'
import { db, type StoredProject, type StoredUser } from '../db.ts'
import { orgIn } from '../organizations/answers.ts'
import { ownedBy } from '../ownedBy.ts'
import { projectIn } from '../projects/answers.ts'
import { push } from '../push.ts'
import { forbidden } from '../refusal.ts'
import { canOpenProject, demand, demandOrgLevel, Level, may, orgLevel } from '../rights.ts'

/**
 * Contexts, card types and log categories are used alike: one belongs to a single project, or is shared by all
 * projects of its owner, which enable it or not.
 */
export interface SharedType {
  id: number
  used_by: number[]
  is_project_specific?: boolean
  owner?: OwnerRef
}

type Kind = 'card_group_type' | 'card_model' | 'card_log_type'

export const projectsUsing = ({ used_by }: SharedType): StoredProject[] =>
  used_by.flatMap((id) => db.projects.get(id) ?? [])

/** Tells every project that uses the type. */
export function tellUsers(call: Call, event: string, type: SharedType): void {
  for (const project of projectsUsing(type)) push.toRoom(project, event, type.id, call.sid)
}

const isOwner = (user: StoredUser | null, owner: OwnerRef | undefined, level: number): boolean =>
  owner?.type === 'org'
    ? (orgLevel(user, owner.id) ?? -1) >= level
    : owner !== undefined && owner.id === user?.id

export function demandReadable(user: StoredUser | null, type: SharedType): void {
  const isUsedInReach = projectsUsing(type).some((project) => canOpenProject(user, project))
  if (!isUsedInReach && !isOwner(user, type.owner, Level.contractor) && !user?.is_morvane_admin)
    throw forbidden()
}

/** A type is changed by whoever has that right in all projects that use it, or manages its owner's types. */
export function demandType(user: StoredUser, kind: Kind, type: SharedType, right: 'EDIT' | 'DELETE'): void {
  const org = type.owner?.type === 'org' && !type.is_project_specific ? db.orgs.get(type.owner.id) : undefined
  if (org?.locked) demandOrgLevel(user, org.id, Level.manager)
  const projects = projectsUsing(type)
  if (projects.length && projects.every((project) => may(user, project, kind, right, type.id))) return
  if (!isOwner(user, type.owner, Level.manager) && !user.is_morvane_admin) throw forbidden()
}

export function demandUse(project: StoredProject, { used_by }: SharedType): void {
  if (!used_by.includes(project.id)) throw forbidden('This workspace does not use it')
}

/** For whom a new type is made: one project, a whole organisation or the person alone. */
export function homeNamed(
  call: Call,
  kind: Kind,
): { owner: OwnerRef; used_by: number[]; is_project_specific: boolean; project: StoredProject | null } {
  if (call.optionalNumber('project_id') !== null) {
    const project = projectIn(call)
    demand(call.user, project, kind, 'CREATE')
    return { owner: project.owner, used_by: [project.id], is_project_specific: true, project }
  }
  const owner: OwnerRef = { type: 'user', id: call.user.id }
  if (call.optionalText('org_id') !== null) {
    const org = orgIn(call)
    demandOrgLevel(call.user, org.id, Level.manager)
    Object.assign(owner, { type: 'org', id: org.id })
  }
  return { owner, used_by: [], is_project_specific: false, project: null }
}

/** Enables a shared type in a project of the same owner. */
export function enable(call: Call, kind: Kind, type: SharedType): StoredProject {
  const project = projectIn(call)
  demand(call.user, project, kind, 'EDIT')
  if (type.is_project_specific || !ownedBy(project.owner)(type))
    throw forbidden('This belongs to another workspace')
  if (!type.used_by.includes(project.id)) type.used_by.push(project.id)
  return project
}
