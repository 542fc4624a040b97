/*
 * Turns stored projects, members and views into the records that clients receive, shaped by who
 * reads them. A request is first resolved to a project by id or slug, then checked for the right
 * to open it and, where asked, for a further right. The answer functions replace stored ids with
 * small nested records and add flags computed from the reader's rights. The board payload builds
 * on the project answer and adds the cards, groups, types, views and members that belong to one
 * board.
 */
import type {
  BoardPayload,
  CardState,
  PermissionAction,
  Project,
  ProjectMember,
  ProjectOwner,
  View,
} from '../../src/services/records.ts'
import type { Call, Params } from '../call.ts'
import { cardAnswer, groupAnswer } from '../cards/answers.ts'
import { aliasState } from '../cards/rules/states.ts'
import { db, type StoredProject, type StoredProjectMember, type StoredUser, type StoredView } from '../db.ts'
import { orgAnswer } from '../organizations/answers.ts'
import { ownedBy } from '../ownedBy.ts'
import { Refusal } from '../refusal.ts'
import {
  canJoinProject,
  canOpenProject,
  demand,
  demandProject,
  isInsider,
  isProjectManager,
  isProjectMember,
  Level,
  may,
  orgMember,
  permissionsIn,
} from '../rights.ts'
import { memberRef, userRef } from '../user/users.ts'

/**
 * Ids are compared as text, so 12 and "12" find the same project. No rights are checked here;
 * projectIn adds that check.
 */
export function findProject(key: unknown): StoredProject {
  const project = db.projects.first(({ id, slug }) => String(id) === String(key) || slug === key)
  if (!project) throw new Refusal(404, 'There is no such workspace')
  return project
}

/** The project that a request names by id or slug, if the person may open it. */
export const projectIn = (call: Params & { user: StoredUser | null }, name = 'project_id'): StoredProject =>
  demandProject(call.user, findProject(call.value(name)))

/** The project of a call that takes a right over the project itself. */
export function projectAllowing(call: Call, action: PermissionAction): StoredProject {
  // projectIn has to come first: whoever may not open the project is turned away before the
  // particular right is looked at.
  const project = projectIn(call)
  demand(call.user, project, 'project', action)
  return project
}

/**
 * For an organisation, type is written after the spread so that it wins over a field of the same
 * name. People have no colour of their own here, hence the null.
 */
function ownerAnswer({ type, id }: StoredProject['owner'], reader: StoredUser | null): ProjectOwner {
  if (type === 'org') return { ...orgAnswer(db.orgs.need(id), reader), type }
  const user = db.users.need(id)
  return { id, type, name: user.username, color: null }
}

export function projectAnswer(project: StoredProject, reader: StoredUser | null): Project {
  // These three fields leave the record because the answer gives them another form: nested records
  // for team and creator, and has_guide in place of the guide's text.
  const { team_id, created_by, guide, ...record } = project
  const team = db.teams.get(team_id)
  return {
    ...record,
    owner: ownerAnswer(project.owner, reader),
    team: team ? { id: team.id, name: team.name, slug: team.slug } : null,
    created_by: userRef(db.users.need(created_by)),
    top_level_card: cardAnswer(db.cards.need(project.top_level_card_id), reader),
    is_private: !project.is_public && !project.team_members_can_observe,
    is_member: isProjectMember(reader, project),
    is_admin: may(reader, project, 'project', 'OPTIONS'),
    can_join: canJoinProject(reader, project),
    can_edit: may(reader, project, 'card', 'EDIT'),
    has_guide: guide !== '',
    user_permissions: permissionsIn(reader, project),
  }
}

/**
 * An entry may have an account or only an invited email, so user can be undefined and the flags
 * below must allow for that. The role may be missing too and is then null.
 */
export function projectMemberAnswer(member: StoredProjectMember): ProjectMember {
  const project = db.projects.need(member.project_id)
  const user = db.users.get(member.user_id)
  const role = db.roles.get(member.role_id)
  // Stays undefined for an invitation, for a project owned by a person, and for someone outside
  // the organisation. In all three cases the organisation flags below become false and the
  // permission falls back to contractor.
  const inOrg = user && project.owner.type === 'org' ? orgMember(user, project.owner.id) : undefined
  return {
    id: member.id,
    ...(user ? { user: memberRef(user) } : { email: member.email ?? '' }),
    role: role ? { id: role.id, name: role.name } : null,
    is_observer: user?.is_observer === true,
    is_org_member: inOrg !== undefined,
    is_org_owner: inOrg?.permission === Level.owner,
    // No role binds whoever manages the workspace.
    is_org_admin: inOrg !== undefined && isProjectManager(user ?? null, project),
    permission: inOrg?.permission ?? Level.contractor,
  }
}

/** Strangers to a public project read no addresses, and people who were only invited have no other name. */
export function membersOf(project: StoredProject, reader: StoredUser | null): ProjectMember[] {
  const members = db.projectMembers
    .where(({ project_id }) => project_id === project.id)
    .map(projectMemberAnswer)
  if (isInsider(reader, project)) return members
  // Returning an empty list from flatMap drops the entry. With one account and one open
  // invitation, an insider reads two members and a stranger one, whose email is undefined and so
  // vanishes from the JSON.
  return members.flatMap(({ user, ...member }) =>
    user ? { ...member, user: { ...user, email: undefined } } : [],
  )
}

export function viewAnswer(view: StoredView): View {
  const { created_by: _, ...record } = view
  return record
}

/**
 * Without a reader the comparison is with undefined, so a private view that has a creator stays
 * hidden.
 */
export const mayReadView = (reader: StoredUser | null, view: StoredView): boolean =>
  view.is_public || view.created_by === reader?.id

/** The project with all that its screens need, so that a board opens with one request. */
export function boardPayload(
  project: StoredProject,
  ref: number | null,
  reader: StoredUser | null,
): BoardPayload {
  // With a status set, the caller gets the plain project answer and none of the board fields, so
  // clients must cope with their absence.
  const answer: BoardPayload = projectAnswer(project, reader)
  // A job works on the project: its parts may be half done.
  if (project.status) return answer

  // A null ref asks for the card with ref 0. Refs are looked up within the project, since the same
  // number can occur in others.
  const board = db.cards.first((card) => card.project_id === project.id && card.ref === (ref ?? 0))
  if (!board) throw new Refusal(404, 'There is no such card')
  const isEnabled = ({ used_by }: { used_by: number[] }) => used_by.includes(project.id)
  const groupTypes = db.groupTypes.where(isEnabled)
  // Holds nothing but ids of types in use here, so a group whose type_id is null does not pass the
  // test below.
  const typeIds = new Set<number | null>(groupTypes.map(({ id }) => id))
  const cardIds = new Set<unknown>(
    db.cards.where(({ project_id }) => project_id === project.id).map(({ id }) => id),
  )
  // A group shows if it is not archived, its type is enabled here, and it has its place: without a
  // parent_id it must belong to the project's owner, otherwise its parent must be a card of this
  // project. The groups found here also decide which states and group subscriptions are sent.
  const groups = db.groups.where(
    (group) =>
      !group.is_archived &&
      typeIds.has(group.type_id) &&
      (group.parent_id === undefined ? ownedBy(project.owner)(group) : cardIds.has(group.parent_id)),
  )
  return {
    ...answer,
    board: cardAnswer(board, reader),
    board_groups: groups.map(groupAnswer),
    board_states: groups.map(aliasState).filter((state): state is CardState => state !== null),
    models: db.models.where(isEnabled),
    group_types: groupTypes,
    log_types: db.logTypes.where(isEnabled),
    views: db.views
      .where((view) => view.project_id === project.id && mayReadView(reader, view))
      .map(viewAnswer),
    members: membersOf(project, reader),
    card_subscriptions: db.cardSubscriptions
      .where(({ user_id, card_id }) => user_id === reader?.id && cardIds.has(card_id))
      .map(({ card_id, send_emails }) => ({ card_id, send_emails })),
    group_subscriptions: db.groupSubscriptions
      .where(({ user_id, group_id }) => user_id === reader?.id && groups.some(({ id }) => id === group_id))
      .map(({ group_id, send_emails, notify_card_changes }) => ({
        group_id,
        send_emails,
        notify_card_changes,
      })),
    request_forms: db.requestForms.where(({ project_id }) => project_id === project.id),
  }
}

export const openProjects = (reader: StoredUser): StoredProject[] =>
  db.projects.where((project) => canOpenProject(reader, project))
