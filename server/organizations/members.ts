/*
 * Lists, invites, changes and removes the members of an organisation. An invitation to somebody
 * without an account is a member row with a null user_id and an e-mail address, so members and
 * invitations share one table. Rights are measured against the level being given, in levelIn(),
 * and against the level that the other member already holds. demandAnotherOwner() keeps the last
 * owner from being demoted or removed.
 */
import type { Call } from '../call.ts'
import { db, type StoredOrg, type StoredOrgMember } from '../db.ts'
import { push } from '../push.ts'
import { badRequest, forbidden, Refusal } from '../refusal.ts'
import { demandOrgLevel, Level } from '../rights.ts'
import { route } from '../routes.ts'
import { invitees } from '../user/invitations.ts'
import { findLogin } from '../user/users.ts'
import { orgIn, orgMemberAnswer } from './answers.ts'
import { ownedBy } from '../ownedBy.ts'

const membersOf = (org: StoredOrg) => db.orgMembers.where(({ org_id }) => org_id === org.id)

route('org_members.list_members', 'GET', (call) => membersOf(orgIn(call)).map(orgMemberAnswer))
route('org_members.list_invites', 'GET', (call) =>
  membersOf(orgIn(call))
    .filter(({ user_id }) => user_id === null)
    .map(orgMemberAnswer),
)

/** Nobody gives more than they have. */
function levelIn(call: Call, org: StoredOrg): number {
  const level = call.optionalNumber('perm') ?? Level.user
  if (level < Level.contractor || level > Level.owner) throw badRequest('There is no such role')
  // Administrator is the least that is needed: giving out the contractor role still takes an
  // administrator, giving out ownership takes an owner.
  demandOrgLevel(call.user, org.id, Math.max(level, Level.admin))
  return level
}

route('org_members.invite', 'POST', (call) => {
  const org = orgIn(call)
  const permission = levelIn(call, org)
  const names = invitees(call)
  const find = (name: string) => {
    const user = findLogin(name)
    return membersOf(org).find(({ user_id, email }) => (user ? user_id === user.id : email === name))
  }
  const barred = names.find((name) => !find(name) && findLogin(name)?.can_join_organizations === false)
  if (barred && !call.user.is_morvane_admin) throw forbidden(`Only an administrator can add ${barred}`)
  // Open invitations count towards the limit, and a name repeated in the request counts once. With
  // a limit of 5 and 4 rows, two new names make 6 and are refused before any row is inserted.
  const newcomers = new Set(names.filter((name) => !find(name))).size
  if (org.max_allowed_users && membersOf(org).length + newcomers > org.max_allowed_users) {
    throw forbidden(`“${org.name}” cannot have more than ${org.max_allowed_users} members`)
  }
  // find() runs again for each name, since an earlier one may have added the same user. A row
  // already held keeps its permission.
  return [...new Set(names)].map((name) => {
    const user = findLogin(name)
    const member =
      find(name) ??
      db.orgMembers.insert({
        org_id: org.id,
        user_id: user?.id ?? null,
        email: user ? null : name,
        permission,
        is_observer: user?.is_observer ?? false,
      })
    if (user) push.toUser(user, 'join_org')
    return orgMemberAnswer(member)
  })
})

function memberIn(call: Call, org: StoredOrg): StoredOrgMember {
  const member = db.orgMembers.need(call.number('member_id'))
  if (member.org_id !== org.id) throw new Refusal(404, 'There is no such member')
  return member
}

function demandAnotherOwner(member: StoredOrgMember): void {
  const owners = db.orgMembers.where(
    ({ org_id, permission, user_id }) =>
      org_id === member.org_id && permission === Level.owner && user_id !== null,
  )
  // Invitations as owner do not count, as no user stands behind them yet. With two owners either
  // may go.
  if (owners.length === 1 && owners[0] === member) throw forbidden('A team needs an owner')
}

route('org_members.update_member_permission', 'PUT', (call) => {
  const org = orgIn(call)
  const member = memberIn(call, org)
  const level = levelIn(call, org)
  // levelIn() covered the new level; this covers the present one, so an administrator cannot
  // demote an owner.
  demandOrgLevel(call.user, org.id, member.permission)
  if (level < Level.owner) demandAnotherOwner(member)
  member.permission = level
  return orgMemberAnswer(member)
})

route('org_members.remove_member', 'DELETE', (call) => {
  const org = orgIn(call)
  const member = memberIn(call, org)
  // Members may leave by themselves at any level; removing somebody else takes administrator level
  // or that member's own, whichever is higher.
  if (member.user_id !== call.user.id) {
    demandOrgLevel(call.user, org.id, Math.max(Level.admin, member.permission))
  }
  demandAnotherOwner(member)
  db.teamMembers.deleteWhere(({ org_member_id }) => org_member_id === member.id)
  db.projectMembers.deleteWhere(({ project_id, user_id }) => {
    // An open invitation has a null user_id. Without the null test, removing it would also match
    // the workspace member rows whose user_id is null.
    return user_id !== null && user_id === member.user_id && ownedBy(org)(db.projects.need(project_id))
  })
  db.orgMembers.delete(member.id)
  if (member.user_id) push.toUser(member.user_id, 'leave_org')
})
