/*
 * Lists the members of a workspace and lets people be invited, added, given a role, removed, or
 * come and go by themselves. Known users enter through `admit` and members leave through `remove`,
 * which write the journal. An invitation is a member row with an e-mail address and no user. Each
 * change is announced to the room of the project, with the `sid` of the request passed along.
 */
import type { Call } from '../call.ts'
import { recordMembership } from '../cards/rules/journal.ts'
import { db, type StoredProject, type StoredProjectMember, type StoredUser } from '../db.ts'
import { findLogin } from '../user/users.ts'
import { push } from '../push.ts'
import { badRequest, forbidden, Refusal } from '../refusal.ts'
import { canJoinProject, defaultRole, isRoleOf, projectMember } from '../rights.ts'
import { route } from '../routes.ts'
import { invitees } from '../user/invitations.ts'
import { membersOf, projectAllowing, projectIn, projectMemberAnswer } from './answers.ts'
import { addProjectMember } from './create.ts'

/** The open project of a request whose sender may manage its members. */
const managedProject = (call: Call) => projectAllowing(call, 'ACCESS')

/**
 * Member ids are looked up over all projects. Without the comparison, the right to manage one
 * workspace would reach the members of another.
 */
function memberIn(call: Call, project: StoredProject): StoredProjectMember {
  const member = db.projectMembers.need(call.number('member_id'))
  if (member.project_id !== project.id) throw new Refusal(404, 'There is no such member')
  return member
}

/**
 * Null means that no role was asked for, and the callers differ in what they make of it: an update
 * stores it, an invitation falls back on the default role.
 */
function roleFor(call: Call, project: StoredProject): number | null {
  if (call.optionalNumber('role_id') === null) return null
  const role = db.roles.need(call.number('role_id'))
  if (!isRoleOf(project, role)) throw badRequest('This role belongs to another team')
  return role.id
}

const announce = (project: StoredProject, call: Call) =>
  push.toRoom(project, 'project_updated', undefined, call.sid)

/** The journal tells of those who were not members before. */
function admit(project: StoredProject, user: StoredUser, roleId: number | null): StoredProjectMember {
  // This has to be asked before `addProjectMember` runs, after which nobody would look new. A held
  // invitation has no `user_id`, so it doesn't count as membership.
  const isNew = !db.projectMembers.first(
    ({ project_id, user_id }) => project_id === project.id && user_id === user.id,
  )
  if (isNew) recordMembership(user, project, 'JOIN')
  return addProjectMember(project, user, roleId)
}

route('project_members.list_members', 'GET', (call) => membersOf(projectIn(call), call.user))

// Members whose answer has no user are the invitations still held by address.
route('project_members.list_invites', 'GET', (call) =>
  membersOf(projectIn(call), call.user).filter(({ user }) => user === undefined),
)

route('project_members.add_user', 'POST', (call) => {
  const project = managedProject(call)
  const user = db.users.need(call.number('user_id'))
  // `roleFor` is evaluated before `admit` is entered, so a refused role leaves neither a member
  // nor a journal entry.
  const member = admit(project, user, roleFor(call, project))
  push.toUser(user, 'join_project')
  announce(project, call)
  return projectMemberAnswer(member)
})

route('project_members.invite', 'POST', (call) => {
  const project = managedProject(call)
  // Settled once before the first invitee is handled, so a refused role stops the whole request
  // with nobody let in.
  const roleId = roleFor(call, project)
  const members = invitees(call).map((invitee) => {
    const user = findLogin(invitee)
    if (user) {
      push.toUser(user, 'join_project')
      return admit(project, user, roleId)
    }
    // An address that is invited again keeps the row it has, with its old role. A new row takes
    // the role asked for, else the default one, else none.
    const held = db.projectMembers.first(
      ({ project_id, email }) => project_id === project.id && email === invitee,
    )
    return (
      held ??
      db.projectMembers.insert({
        project_id: project.id,
        user_id: null,
        email: invitee,
        role_id: roleId ?? defaultRole(project)?.id ?? null,
      })
    )
  })
  announce(project, call)
  return members.map(projectMemberAnswer)
})

route('project_members.update_member', 'PUT', (call) => {
  const project = managedProject(call)
  const member = memberIn(call, project)
  // Without a `role_id` the member loses the role; it isn't kept as it was.
  member.role_id = roleFor(call, project)
  announce(project, call)
  return projectMemberAnswer(member)
})

function remove(project: StoredProject, member: StoredProjectMember, call: Call): void {
  db.projectMembers.delete(member.id)
  // An invitation has no user, so there is nobody to tell and nothing for the journal.
  if (member.user_id) {
    recordMembership(db.users.need(member.user_id), project, 'LEFT')
    push.toUser(member.user_id, 'leave_project')
  }
  announce(project, call)
}

route('project_members.remove_member', 'DELETE', (call) => {
  const project = managedProject(call)
  remove(project, memberIn(call, project), call)
})

route('project_members.join_project', 'POST', (call) => {
  const project = projectIn(call)
  if (!canJoinProject(call.user, project)) throw forbidden('You cannot join this workspace by yourself')
  // Who joins alone cannot choose a role: a `role_id` in the request is not read, and null leaves
  // the matter to `addProjectMember`.
  const member = admit(project, call.user, null)
  push.toUser(call.user, 'join_project')
  announce(project, call)
  return projectMemberAnswer(member)
})

route('project_members.leave_project', 'POST', (call) => {
  const project = projectIn(call)
  // The membership is that of the sender, so no right to manage members is needed.
  const member = projectMember(call.user, project)
  if (!member) throw badRequest('You are no member of this workspace')
  remove(project, member, call)
})
