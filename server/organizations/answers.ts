/*
 * Finds the organisation or team that a request names, and shapes stored records into what clients
 * get. orgIn() tells an unknown organisation (404) from one that the user may not know of
 * (forbidden); teamIn() builds on it, so a team is sought within an organisation that has passed
 * those checks. orgAnswer() and teamAnswer() take the reader along because they include that
 * person's own permission.
 */
import type { Org, OrgMember, Team } from '../../src/services/records.ts'
import type { Params } from '../call.ts'
import { db, type StoredOrg, type StoredOrgMember, type StoredTeam, type StoredUser } from '../db.ts'
import { forbidden, Refusal } from '../refusal.ts'
import { canOpenTeam, Level, orgLevel, teamLevel } from '../rights.ts'
import { memberRef } from '../user/users.ts'
import { ownedBy } from '../ownedBy.ts'

/** The organisation that a request names by id or slug, if the person may know of it. */
export function orgIn(call: Params & { user: StoredUser }): StoredOrg {
  const key = call.value('org_id')
  // Ids are compared as text, so a key of 12 and one of "12" both find organisation 12.
  const org = db.orgs.first(({ id, slug }) => String(id) === String(key) || slug === key)
  if (!org) throw new Refusal(404, 'There is no such team')
  if (!call.user.is_morvane_admin && orgLevel(call.user, org.id) === null) throw forbidden()
  return org
}

/** The team (of an organisation) that a request names by id or slug. */
export function teamIn(call: Params & { user: StoredUser }): StoredTeam {
  const org = orgIn(call)
  const key = call.value('team_id')
  const team = db.teams.first(
    ({ id, slug, org_id }) => org_id === org.id && (String(id) === String(key) || slug === key),
  )
  if (!team) throw new Refusal(404, 'There is no such group')
  if (!canOpenTeam(call.user, team)) throw forbidden()
  return team
}

export function orgAnswer(org: StoredOrg, reader: StoredUser | null): Org {
  // The sign-on settings are taken off here; the spread would otherwise hand them to every reader.
  const { sso: _, ...stored } = org
  // Its age is told to the administration only.
  const record = { ...stored, created_at: undefined }
  // Members without a user are open invitations: three rows, one of them with a null user_id, give
  // nb_members 2 and nb_invites 1.
  const members = db.orgMembers.where(({ org_id }) => org_id === org.id)
  return {
    ...record,
    permission: orgLevel(reader, org.id),
    nb_members: members.filter(({ user_id }) => user_id !== null).length,
    nb_invites: members.filter(({ user_id }) => user_id === null).length,
    has_projects: db.projects.first(ownedBy(org)) !== undefined,
  }
}

export const teamAnswer = (team: StoredTeam, reader: StoredUser | null): Team => {
  const { org_id, ...record } = team
  const permission = teamLevel(reader, team.id)
  return { ...record, owner: { id: org_id }, is_member: permission !== null, permission }
}

/** The teams of an organisation that the person may open. */
export const teamAnswers = (org: StoredOrg, reader: StoredUser): Team[] =>
  db.teams
    .where((team) => team.org_id === org.id && canOpenTeam(reader, team))
    .map((team) => teamAnswer(team, reader))

/**
 * Each membership is joined with its team for the name, so a membership must not outlive its team.
 */
const teamsOfMember = (member: StoredOrgMember): OrgMember['teams'] =>
  db.teamMembers
    .where(({ org_member_id }) => org_member_id === member.id)
    .map(({ team_id, permission }) => ({ id: team_id, name: db.teams.need(team_id).name, perm: permission }))

export function orgMemberAnswer(member: StoredOrgMember): OrgMember {
  // A member without an account is answered by e-mail address, and is_org_admin stays false even
  // if the invitation carries administrator level.
  const user = db.users.get(member.user_id)
  return {
    id: member.id,
    ...(user ? { user: memberRef(user) } : { email: member.email ?? '' }),
    permission: member.permission,
    teams: teamsOfMember(member),
    is_observer: member.is_observer,
    is_org_admin: !!user && member.permission >= Level.admin,
  }
}
