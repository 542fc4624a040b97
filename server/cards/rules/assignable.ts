import type { UserRef } from '../../../src/services/records.ts'
import { db, type StoredProject } from '../../db.ts'
import { userRef } from '../../user/users.ts'

/** Whom a field of members can name in a project: its members and the person who owns it. */
export function assignable(project: StoredProject): UserRef[] {
  const members = db.projectMembers.where(({ project_id }) => project_id === project.id)
  const ids = members.map(({ user_id }) => user_id)
  if (project.owner.type === 'user') ids.unshift(project.owner.id)
  return [...new Set(ids)].flatMap((id) => db.users.get(id) ?? []).map(userRef)
}
