/*
 * Builds the sample projects through createProject, gives them members, and returns them under
 * fixed keys so that later sample data can refer to them. The people and organizations must exist
 * beforehand, as their ids become owners, teams and members. Each project is created before its
 * members are added, because roles are looked up by name among those that apply to that project.
 * Between them the projects cover different owners, archiving, templates and unfinished states.
 * Tests rely on some of the titles, roles and counts.
 */
import { db, type StoredProject, type StoredUser } from '../db.ts'
import { coverUrl } from '../files/files.ts'
import { addProjectMember, createProject } from '../projects/create.ts'
import { isRoleOf } from '../rights.ts'
import { daysAgo } from './days.ts'
import type { addOrganizations } from './organizations.ts'
import type { People } from './people.ts'

/**
 * The name must match exactly: when no role that applies to the project has it, the result is
 * null, not an error.
 */
const roleOf = (project: StoredProject, name: string): number | null =>
  db.roles.first((role) => isRoleOf(project, role) && role.name === name)?.id ?? null

/**
 * Takes the role by name, so one call such as addMembers(launch, 'Collaborator', ben, chiara) adds
 * several users with the same role.
 */
export function addMembers(project: StoredProject, roleName: string, ...users: StoredUser[]): void {
  for (const user of users) addProjectMember(project, user, roleOf(project, roleName))
}

/**
 * Its lines start at the left margin because indentation inside a template literal would become
 * part of the text.
 */
const launchGuide = `# How we launch

1. Everything that must happen before the launch day is a card here.
2. Move a card to **In progress** when you begin, not when you plan to.
3. Ask in a comment; mention who should answer.
`

export function addWorkspaces(people: People, orgs: ReturnType<typeof addOrganizations>) {
  const { ada, ben, chiara, dieter, elif_92, farid, kim, mo, nora } = people
  // Without "as const", type would widen to string and no longer fit an owner that is either 'org'
  // or 'user'.
  const acme = { type: 'org', id: orgs.acme.id } as const
  const harbour = { type: 'org', id: orgs.harbour.id } as const
  const { design, logistics } = orgs.teams

  // Server tests address this project as "spring-launch", and expect its copy to be
  // "spring-launch-2".
  const launch = createProject(ada, {
    title: 'Spring launch',
    owner: acme,
    color: '#11606b',
    guide: launchGuide,
    image_cover_url: coverUrl('spring launch'),
    last_activity_at: daysAgo(0.1),
  })
  addMembers(launch, 'Collaborator', ben, chiara, elif_92, farid)
  // An Observer may read but not change: server tests expect kim to get 200 for the board and 403
  // for a new colour.
  addMembers(launch, 'Observer', kim)
  // Inserted directly because addProjectMember takes a stored user, and this member has only an
  // email address.
  db.projectMembers.insert({
    project_id: launch.id,
    user_id: null,
    email: 'sofia.reyes@example.com',
    role_id: roleOf(launch, 'Collaborator'),
  })

  const support = createProject(ben, {
    title: 'Support desk',
    owner: acme,
    color: '#1d5a9e',
    guide: 'Every ticket gets a first answer **within a day**. Take the oldest one in **New** first.',
    team_members_can_observe: true,
    team_members_can_autojoin: true,
    image_cover_url: coverUrl('bread'),
    last_activity_at: daysAgo(0.3),
  })
  addMembers(support, 'Collaborator', ada, dieter)

  const brand = createProject(chiara, {
    title: 'Brand refresh',
    owner: acme,
    team_id: design.id,
    color: '#9b2f5a',
    team_members_can_observe: true,
    use_org_attributes: false,
    last_activity_at: daysAgo(2),
  })
  addMembers(brand, 'Collaborator', ada)

  const warehouse = createProject(ben, { title: 'Warehouse move', owner: acme, team_id: logistics.id })

  // Owned by harbour but shared with ada, so that her searches reach across more than one
  // organization.
  const editorial = createProject(nora, {
    title: 'Editorial calendar',
    owner: harbour,
    color: '#4a6d3a',
    image_cover_url: coverUrl('fog'),
    guide: 'Articles go from **Idea** to **Published**. The due date is the day of publication.',
    last_activity_at: daysAgo(0.6),
  })
  addMembers(editorial, 'Collaborator', ada, elif_92, chiara)

  const roadmap = createProject(nora, {
    title: 'Open roadmap',
    owner: { type: 'user', id: nora.id },
    is_public: true,
    color: '#2f6f4f',
    last_activity_at: daysAgo(1.2),
    guide: 'What readers asked for, and what comes next. Everybody may look.',
  })

  const exhibition = createProject(ada, {
    title: 'Exhibition',
    owner: { type: 'org', id: orgs.mill.id },
    color: '#6b5b95',
    last_activity_at: daysAgo(200),
  })

  const notebook = createProject(ada, {
    title: 'Notebook',
    owner: { type: 'user', id: ada.id },
    color: '#8a6d3b',
    last_activity_at: daysAgo(0.2),
  })
  const scratchpad = createProject(ada, { title: 'Scratchpad', owner: { type: 'user', id: ada.id } })
  // A personal project with a second member: the owner is a user, so an "org" search scope leaves
  // it out whatever the ids are.
  const band = createProject(ben, {
    title: 'Band rehearsals',
    owner: { type: 'user', id: ben.id },
    color: '#9b3d6e',
    last_activity_at: daysAgo(0.08),
  })
  addMembers(band, 'Collaborator', ada)

  // The paging test reads 5001 cards from this project, as "parts-catalogue".
  const parts = createProject(ben, {
    title: 'Parts catalogue',
    owner: acme,
    color: '#52606d',
    last_activity_at: daysAgo(4),
    guide: 'Five thousand parts in thirty shelves: what a board looks like after some years.',
  })
  addMembers(parts, 'Collaborator', ada, chiara)

  const tradeFair = createProject(ada, { title: 'Autumn trade fair', owner: acme, is_archived: true })
  // Project and top-level card are separate records with a flag each, so both are set to agree.
  db.cards.need(tradeFair.top_level_card_id).is_archived = true

  // As a template it stays out of searches, unless a "project" scope names it.
  const eventPlan = createProject(ada, {
    title: 'Event plan',
    owner: acme,
    is_template: true,
    include_in_template_library: true,
    template_tags: ['Marketing', 'Project management'],
    template_description: 'From the first idea to the thank-you notes.',
    template_locale: 'en',
    template_author: 'Acme',
  })

  // This project and the next have a status, which keeps them out of searches even when named.
  // Neither is returned.
  createProject(ben, { title: 'Roadmap from the old tool', owner: acme, status: 'importing' })
  createProject(ada, {
    title: 'Supplier list',
    owner: acme,
    status: 'error',
  })

  // A role that may do very little; what it may, the cards' sample data adds once there are fields and groups.
  const proofReader = db.roles.insert({
    name: 'Careful "Proof" Reader',
    description: 'Comments, fills in one field and moves cards in one group',
    owner: acme,
    is_builtin: false,
    is_authorized_as_guest: true,
    project_ids_with_specific_permissions: [],
    permissions: [
      {
        id: 1,
        object_type: 'card_comment',
        project_id: null,
        object_id: null,
        actions: ['CREATE', 'DELETE_MINE'],
      },
    ],
  })
  // Uses the id of the role just inserted, so no lookup by name is needed.
  addProjectMember(launch, mo, proofReader.id)

  return {
    launch,
    support,
    brand,
    warehouse,
    editorial,
    roadmap,
    exhibition,
    notebook,
    scratchpad,
    band,
    parts,
    eventPlan,
    tradeFair,
  }
}
