/*
 * Serves the teams of an organisation and their membership. A team member row links a team to a
 * member row of the organisation, not to a user, so handlers go through `db.orgMembers` to reach
 * the person. Changes need an admin of the team or of the organisation, except where people join
 * or leave by themselves. People whose membership begins or ends are told by a push.
 */
import type { Call } from '../call.ts'
import { db, type StoredTeam } from '../db.ts'
import { freeSlug } from '../projects/create.ts'
import { push } from '../push.ts'
import { badRequest, forbidden, Refusal } from '../refusal.ts'
import { demandOrgLevel, Level, orgMember, teamLevel } from '../rights.ts'
import { route } from '../routes.ts'
import { orgIn, orgMemberAnswer, teamAnswer, teamAnswers, teamIn } from './answers.ts'

/** Taken by pages of the organisation. */
const pageNames = ['projects', 'members']

route('teams.list_teams', 'GET', (call) => teamAnswers(orgIn(call), call.user))
route('teams.get_team', 'GET', (call) => teamAnswer(teamIn(call), call.user))

/**
 * Checks no rights; the route does that. Fields in `more` win over the defaults.
 */
export function createTeam(orgId: number, name: string, more: Partial<StoredTeam> = {}): StoredTeam {
  if (!name.trim()) throw badRequest('A team needs a name')
  // A slug has to be unique within its organisation only, so two organisations can each have a
  // team "design". The page names count as taken in all of them.
  const isTaken = (slug: string) =>
    pageNames.includes(slug) ||
    db.teams.first((team) => team.org_id === orgId && team.slug === slug) !== undefined
  return db.teams.insert({
    org_id: orgId,
    slug: freeSlug(name, isTaken),
    name: name.trim(),
    description: '',
    color: null,
    icon: null,
    org_members_can_observe: true,
    org_members_can_autojoin: false,
    ...more,
  })
}

route('teams.create_team', 'POST', (call) => {
  const org = orgIn(call)
  demandOrgLevel(call.user, org.id, Level.admin)
  const team = createTeam(org.id, call.text('name'), call.given('icon', 'color') as Partial<StoredTeam>)
  // Somebody may pass the level check without being a member of the organisation; the team then
  // starts without members.
  const member = orgMember(call.user, org.id)
  if (member) db.teamMembers.insert({ team_id: team.id, org_member_id: member.id, permission: Level.admin })
  push.toUser(call.user, 'join_team')
  return teamAnswer(team, call.user)
})

/**
 * Clamps a requested level to the range from user to admin, so a team never gets an owner this
 * way.
 */
const givenLevel = (level: number) => Math.min(Math.max(level, Level.user), Level.admin)

/**
 * An admin of the team is enough while the organisation is unlocked. Once it is locked, only the
 * level in the organisation counts.
 */
function demandTeamAdmin(call: Call, team: StoredTeam): void {
  const isInCharge = teamLevel(call.user, team.id) === Level.admin && !db.orgs.need(team.org_id).locked
  if (!isInCharge) demandOrgLevel(call.user, team.org_id, Level.admin)
}

route('teams.update_team', 'PUT', (call) => {
  const team = teamIn(call)
  demandTeamAdmin(call, team)
  // Without a name the second argument is false, which `Object.assign` skips.
  Object.assign(
    team,
    call.has('name') && { name: call.nameOf('A team') },
    call.given('description', 'icon', 'color', 'org_members_can_autojoin', 'org_members_can_observe'),
  )
  return teamAnswer(team, call.user)
})

route('teams.delete_team', 'DELETE', (call) => {
  const team = teamIn(call)
  demandTeamAdmin(call, team)
  // Projects outlive their team: they fall back to the organisation with no team.
  for (const project of db.projects.where(({ team_id }) => team_id === team.id)) project.team_id = null
  // The notices need the membership rows, so this loop has to run before they are deleted.
  for (const { org_member_id } of db.teamMembers.where(({ team_id }) => team_id === team.id)) {
    const userId = db.orgMembers.get(org_member_id)?.user_id
    if (userId) push.toUser(userId, 'leave_team')
  }
  db.teamMembers.deleteWhere(({ team_id }) => team_id === team.id)
  db.teams.delete(team.id)
})

/** Answers the member of the organisation with its teams, and tells the person. */
function changedMember(orgMemberId: number, event?: string): unknown {
  const member = db.orgMembers.need(orgMemberId)
  if (event && member.user_id) push.toUser(member.user_id, event)
  return orgMemberAnswer(member)
}

route('teams.add_team_member', 'POST', (call) => {
  const team = teamIn(call)
  const self = orgMember(call.user, team.org_id)
  // Naming a member, even oneself, takes the admin path below. Leaving the id out means joining by
  // oneself, which the team has to allow.
  const id = call.optionalNumber('org_member_id') ?? self?.id
  if (call.optionalNumber('org_member_id') !== null) demandTeamAdmin(call, team)
  else if (!team.org_members_can_autojoin) throw forbidden('You cannot join this team by yourself')
  const member = db.orgMembers.need(id)
  // A member of another organisation, or one without a user, is answered as if it did not exist.
  if (member.org_id !== team.org_id || !member.user_id) throw new Refusal(404, 'There is no such member')
  const held = db.teamMembers.first(
    ({ team_id, org_member_id }) => team_id === team.id && org_member_id === member.id,
  )
  // Adding somebody twice keeps the existing row and its level, yet still answers and sends the
  // notice.
  if (!held) {
    // People who add themselves get the user level whatever they ask for. Rows are compared by
    // identity, so both lookups must hand out the same object.
    const permission =
      member === self ? Level.user : givenLevel(call.optionalNumber('permission') ?? Level.user)
    db.teamMembers.insert({ team_id: team.id, org_member_id: member.id, permission })
  }
  return changedMember(member.id, 'join_team')
})

function membershipIn(call: Call, team: StoredTeam) {
  // This is the id of the member in the organisation, not of the team member row, so the team is
  // needed to find the row.
  const id = call.number('org_member_id')
  const membership = db.teamMembers.first(
    ({ team_id, org_member_id }) => team_id === team.id && org_member_id === id,
  )
  if (!membership) throw new Refusal(404, 'There is no such member')
  return membership
}

route('teams.update_team_member', 'PUT', (call) => {
  const team = teamIn(call)
  demandTeamAdmin(call, team)
  const membership = membershipIn(call, team)
  membership.permission = givenLevel(call.number('permission'))
  return changedMember(membership.org_member_id)
})

route('teams.remove_team_member', 'DELETE', (call) => {
  const team = teamIn(call)
  const membership = membershipIn(call, team)
  // Leaving needs no special level; removing somebody else does. A caller outside the organisation
  // has no id to match and takes the admin check.
  if (membership.org_member_id !== orgMember(call.user, team.org_id)?.id) demandTeamAdmin(call, team)
  db.teamMembers.delete(membership.id)
  return changedMember(membership.org_member_id, 'leave_team')
})
