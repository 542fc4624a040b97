/*
 * Serves the organisation endpoints, and creates and deletes organisations together with the rows
 * that depend on them. Handlers find the organisation of the call, check the person's level or
 * admin flag where the action needs it, then assign to the stored object; no separate save
 * follows. `createOrg` and `deleteOrg` take no call and check no rights, so that stays with
 * whoever calls them. The project lists start from what the person may open, and narrow that down
 * by owner, team, template and archive state.
 */
import type { Call } from '../call.ts'
import { db, now, type StoredOrg, type StoredProject, type StoredUser } from '../db.ts'
import { storeFile } from '../files/files.ts'
import { demandPicture } from '../files/isPicture.ts'
import { openProjects, projectAnswer } from '../projects/answers.ts'
import { deleteProject, freeSlug } from '../projects/create.ts'
import { push } from '../push.ts'
import { badRequest, forbidden } from '../refusal.ts'
import { demandOrgLevel, demandOrgLevelToRead, Level } from '../rights.ts'
import { route } from '../routes.ts'
import { addBuiltinRoles } from '../projects/builtinRoles.ts'
import { orgAnswer, orgIn, orgMemberAnswer, teamIn } from './answers.ts'
import { featuredItemsOf } from './featuredItems.ts'
import { ownedBy } from '../ownedBy.ts'

/**
 * Fields in `more` are spread last and so win over the defaults, but the two default role ids are
 * set after the insert and replace whatever `more` held.
 */
export function createOrg(user: StoredUser, name: string, more: Partial<StoredOrg> = {}): StoredOrg {
  if (!name.trim()) throw badRequest('A team needs a name')
  // Names are compared trimmed and without regard to case: " Ada Team " is refused when "ada team"
  // exists.
  if (db.orgs.first((org) => org.name.toLowerCase() === name.trim().toLowerCase())) {
    throw badRequest(`There is a team called “${name.trim()}” already`)
  }
  const org = db.orgs.insert({
    slug: freeSlug(name, (slug) => db.orgs.first((other) => other.slug === slug) !== undefined),
    name: name.trim(),
    description: '',
    type: 'org',
    color: null,
    cover_color: null,
    image_cover_url: null,
    logo_url: null,
    locked: false,
    can_create_projects: true,
    can_create_private_projects: true,
    prevent_deletion: false,
    can_self_export: true,
    max_allowed_users: null,
    no_org_context: false,
    attributes: [],
    attribute_containers: [],
    default_org_member_role_id: null,
    default_public_role_id: null,
    default_template_id: null,
    created_at: now(),
    sso: {
      provider: null,
      idp_metadata_url: null,
      entity_id: null,
      login_url: null,
      x509_cert: null,
      auto_join_from_domain: null,
    },
    ...more,
  })
  // The roles carry the id of their owner, so the organisation has to be inserted first, with both
  // defaults still null.
  const { collaborator, observer } = addBuiltinRoles({ type: 'org', id: org.id })
  org.default_org_member_role_id = collaborator.id
  org.default_public_role_id = observer.id
  // The creator becomes the first member, as owner.
  db.orgMembers.insert({
    org_id: org.id,
    user_id: user.id,
    email: null,
    permission: Level.owner,
    is_observer: false,
  })
  return org
}

route('organizations.create_org', 'POST', (call) => {
  // This right is checked here and not in `createOrg`, so the demo sign-up can create an
  // organisation for a new user without it.
  if (!call.user.can_create_organizations) throw forbidden('You cannot create teams')
  const org = createOrg(call.user, call.text('name'))
  push.toUser(call.user, 'join_org')
  return orgAnswer(org, call.user)
})

route('organizations.get_org', 'GET', (call) => {
  const org = orgIn(call)
  return {
    ...orgAnswer(org, call.user),
    members: db.orgMembers.where(({ org_id }) => org_id === org.id).map(orgMemberAnswer),
    featured_items: featuredItemsOf(org),
  }
})

/**
 * Level and pictures are checked before the first assignment, so a refused picture leaves the
 * organisation as it was.
 */
function update(call: Call): unknown {
  const org = orgIn(call)
  demandOrgLevel(call.user, org.id, Level.owner)
  call.files.forEach(demandPicture)
  if (call.has('name')) org.name = call.nameOf('A team')
  // Only the fields named here are copied; the limits and locks are left to `admin.update_org`.
  Object.assign(
    org,
    call.given(
      'description',
      'color',
      'cover_color',
      'default_org_member_role_id',
      'default_public_role_id',
      'default_template_id',
    ),
  )
  // A null clears the picture. Files come afterwards, so one uploaded in the same request wins
  // over the null.
  if (call.value('logo') === null) org.logo_url = null
  if (call.value('image_cover') === null) org.image_cover_url = null
  for (const file of call.files) {
    if (file.field === 'logo') org.logo_url = storeFile(file, null).url
    if (file.field === 'image_cover') org.image_cover_url = storeFile(file, null).url
  }
  return orgAnswer(org, call.user)
}

route('organizations.update_org', 'PUT', update)
route('organizations.update_org', 'POST', update)

/** The file would come by e-mail, and this server sends none. */
route('organizations.export', 'POST', (call) => {
  const org = orgIn(call)
  demandOrgLevelToRead(call.user, org.id, Level.owner)
  // Even an owner is stopped when self-export is off; only the admin flag gets past this.
  if (!org.can_self_export && !call.user.is_morvane_admin) throw forbidden('This team cannot be exported')
})

route('admin.update_org', 'PUT', (call) => {
  // Checked before the organisation is looked up, so others get the same refusal whatever id they
  // send.
  if (!call.user.is_morvane_admin) throw forbidden()
  const org = orgIn(call)
  if (call.has('name')) org.name = call.nameOf('A team')
  // Without `has`, a request that leaves the limit out could overwrite it with null.
  if (call.has('max_allowed_users')) org.max_allowed_users = call.optionalNumber('max_allowed_users')
  Object.assign(
    org,
    call.given(
      'locked',
      'can_create_projects',
      'can_create_private_projects',
      'can_self_export',
      'prevent_deletion',
    ),
  )
  return orgAnswer(org, call.user)
})

export function deleteOrg(org: StoredOrg): void {
  // Collected now because the member rows are gone by the time the notices are sent.
  const members = db.orgMembers.where(({ org_id }) => org_id === org.id)
  for (const project of db.projects.where(ownedBy(org))) deleteProject(project)
  // Rows of team members name only their team. For teams 3 and 4 the set {3, 4} finds them, which
  // is why it is built before the teams are deleted.
  const teams = new Set(db.teams.where(({ org_id }) => org_id === org.id).map(({ id }) => id))
  db.teamMembers.deleteWhere(({ team_id }) => teams.has(team_id))
  for (const table of [db.teams, db.orgMembers, db.featuredItems, db.integrations]) {
    table.deleteWhere((row: { org_id: number }) => row.org_id === org.id)
  }
  // These tables name their owner as a type and id pair instead of an `org_id`.
  for (const table of [db.roles, db.groupTypes, db.models]) table.deleteWhere(ownedBy(org))
  db.orgs.delete(org.id)
  // Sent last, when the organisation has left the store. Members without a user have nobody to
  // tell.
  for (const { user_id } of members) if (user_id) push.toUser(user_id, 'leave_org')
}

route('organizations.delete_org', 'DELETE', (call) => {
  const org = orgIn(call)
  demandOrgLevel(call.user, org.id, Level.owner)
  // `deleteOrg` does not look at this flag, so any other caller has to.
  if (org.prevent_deletion && !call.user.is_morvane_admin) throw forbidden('This team cannot be deleted')
  deleteOrg(org)
})

/** The organisation's projects that the person may open, by the test. */
function projects(call: Call, org: StoredOrg, test: (project: StoredProject) => boolean): unknown[] {
  // Archived projects stay out unless the call asks for them, whatever `test` says.
  const withArchived = call.flag('with_archived')
  return openProjects(call.user)
    .filter(ownedBy(org))
    .filter((project) => test(project) && (withArchived || !project.is_archived))
    .map((project) => projectAnswer(project, call.user))
}

route('organizations.list_projects', 'GET', (call) =>
  projects(call, orgIn(call), ({ team_id, is_template }) => team_id === null && !is_template),
)
route('organizations.list_all_projects', 'GET', (call) =>
  projects(call, orgIn(call), ({ is_template }) => !is_template),
)
// Takes archived projects of every team, templates included, and so does not go through
// `projects`.
route('organizations.list_archived_projects', 'GET', (call) =>
  openProjects(call.user)
    .filter(ownedBy(orgIn(call)))
    .filter(({ is_archived }) => is_archived)
    .map((project) => projectAnswer(project, call.user)),
)
// Selects by team alone, so the team's templates are listed as well.
route('teams.list_projects', 'GET', (call) => {
  const team = teamIn(call)
  return projects(call, db.orgs.need(team.org_id), ({ team_id }) => team_id === team.id)
})
route('organizations.list_templates', 'GET', (call) =>
  projects(call, orgIn(call), ({ is_template }) => is_template),
)
route('organizations.list_request_forms', 'GET', (call) => {
  // A form is listed only if its project is open to the person. The local name hides the function
  // `projects` in this handler.
  const projects = new Set(openProjects(call.user).map(({ id }) => id))
  return db.requestForms.where(ownedBy(orgIn(call))).filter(({ project_id }) => projects.has(project_id))
})
