/*
 * Creates and removes projects, with their addresses and members. Creation fills in defaults, lets
 * the caller's wishes override them, then adds the top card and, in an organisation, the creator's
 * membership. Removal runs through deleteWith, clears the project from shared types and drops the
 * record last; closeProject wraps it to notify the members.
 */
import { insertTopCard } from '../cards/rules/create.ts'
import { settleLabels } from '../cards/rules/labels.ts'
import { db, now, secretKey, type StoredProject, type StoredUser } from '../db.ts'
import { deleteWith } from '../deleteWith.ts'
import { push } from '../push.ts'
import { badRequest } from '../refusal.ts'
import { defaultRole, isProjectMember } from '../rights.ts'

/** A text as it may stand in addresses, different from those taken. */
export function freeSlug(title: string, isTaken: (slug: string) => boolean): string {
  // NFKD splits accented letters into letter and mark, and the marks are then removed: "Café Été!"
  // becomes "cafe-ete". A title without Latin letters or digits leaves nothing, so a fixed word
  // takes its place.
  const plain = title
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-+|-+$/g, '')
  const base = plain || 'workspace'
  let slug = base
  // Counting starts at 2, so if "trial" and "trial-2" are taken the result is "trial-3".
  for (let number = 2; isTaken(slug); number++) slug = `${base}-${number}`
  return slug
}

export const projectSlug = (title: string): string =>
  freeSlug(title, (slug) => db.projects.first((project) => project.slug === slug) !== undefined)

type NewProject = { title: string; owner: StoredProject['owner'] } & Partial<StoredProject>

/** Adds a project with its main board. Whoever creates one in an organisation becomes a member. */
export function createProject(user: StoredUser, wishes: NewProject): StoredProject {
  const title = wishes.title.trim()
  if (!title) throw badRequest('A workspace needs a title')
  const org = wishes.owner.type === 'org' ? db.orgs.need(wishes.owner.id) : undefined
  // The zero for top_level_card_id only holds the place until insertTopCard has run. The trimmed
  // title comes after the wishes, which still hold the untrimmed one.
  const project = db.projects.insert({
    slug: projectSlug(title),
    color: null,
    team_id: null,
    created_by: user.id,
    top_level_card_id: 0,
    is_archived: false,
    is_template: false,
    is_public: false,
    push_id: secretKey(),
    status: null,
    guide: '',
    attributes: [],
    attribute_containers: [],
    use_org_attributes: org !== undefined,
    image_cover_url: null,
    last_activity_at: now(),
    created_at: now(),
    send_emails: true,
    allow_anon_inbound_emails: false,
    pii_identifier_attribute_id: null,
    default_child_card_model_id: null,
    default_org_member_role_id: org?.default_org_member_role_id ?? null,
    public_role_id: org?.default_public_role_id ?? null,
    team_members_can_observe: false,
    team_members_can_autojoin: false,
    include_in_template_library: false,
    template_tags: [],
    template_description: null,
    template_locale: null,
    template_author: null,
    template_preview_media_url: null,
    ...wishes,
    title,
  })
  insertTopCard(user, project)
  settleLabels()
  if (org) addProjectMember(project, user, null)
  return project
}

/**
 * Adding someone twice returns the existing membership unchanged, even if another role is given. A
 * null role means the project's default, or none if there is no default.
 */
export function addProjectMember(project: StoredProject, user: StoredUser, roleId: number | null) {
  const held = db.projectMembers.first(
    (member) => member.project_id === project.id && member.user_id === user.id,
  )
  return (
    held ??
    db.projectMembers.insert({
      project_id: project.id,
      user_id: user.id,
      email: null,
      role_id: roleId ?? defaultRole(project)?.id ?? null,
    })
  )
}

/** Deletes a project, and tells all who could work in it. */
export function closeProject(project: StoredProject): void {
  // Collected before the deletion, because afterwards the memberships that answer this question
  // are gone.
  const members = db.users.where((user) => isProjectMember(user, project))
  deleteProject(project)
  for (const member of members) push.toUser(member, 'leave_project')
}

/** Removes a project with everything that belongs to it alone. */
export function deleteProject(project: StoredProject): void {
  deleteWith('projects', new Set([project.id]))

  const isItsOwn = (type: { is_project_specific?: boolean; used_by: number[] }) =>
    type.is_project_specific === true && type.used_by.includes(project.id)
  // Types of this project alone must go before used_by is filtered: isItsOwn looks for the
  // project's id there and would no longer find it. Shared types stay and merely lose the id.
  for (const table of [db.groupTypes, db.models, db.logTypes]) {
    table.deleteWhere(isItsOwn)
    for (const type of table.all()) type.used_by = type.used_by.filter((id) => id !== project.id)
  }
  db.projects.delete(project.id)
}
