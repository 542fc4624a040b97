/*
 * Serves the requests that list, open, create, change, archive, copy and relocate projects.
 * Handlers that change a project find it, demand a right, alter the stored records in place and,
 * as a rule, tell the project's room before they answer. Creating, copying and relocating share
 * one path for the destination: `placeIn` reads it from the request, `demandPlace` refuses it or
 * lets it pass, and `targetIn` joins the two. Access settings go through `applyAccess`, which ties
 * joining to looking on. Order matters most in `changeOwner`, whose early steps read the former
 * owner from the project and whose later steps read the new one.
 */
import type { CardGroupType } from '../../src/services/records.ts'
import { resources } from '../../src/services/resources/index.ts'
import type { Call } from '../call.ts'
import { ownedBy } from '../ownedBy.ts'
import { copyProject } from './copy.ts'
import {
  boardPayload,
  findProject,
  membersOf,
  openProjects,
  projectAnswer,
  projectAllowing,
  projectIn,
} from './answers.ts'
import { addProjectMember, closeProject, createProject } from './create.ts'
import { addFirstView } from './firstView.ts'
import { copyFields, copyTypes, newIds, takeNewIds } from './newIds.ts'
import { canCopyProject } from './templateLibrary.ts'
import type { Visit } from '../cards/access.ts'
import { cardAnswer } from '../cards/answers.ts'
import { announceChange } from '../cards/changed.ts'
import { archive, rename, restore } from '../cards/rules/changes.ts'
import { recount } from '../cards/rules/counters.ts'
import { keepOwnFields, orgFields } from '../cards/rules/fields.ts'
import { addContext } from '../cards/rules/groups.ts'
import { settleLabels } from '../cards/rules/labels.ts'
import { ancestorsOf, isLive, topCardOf } from '../cards/rules/tree.ts'
import { db, type StoredProject, type StoredUser } from '../db.ts'
import { storeFile } from '../files/files.ts'
import { demandPicture } from '../files/isPicture.ts'
import { takeImportErrors } from '../importers/runImport.ts'
import { startJob } from '../jobs.ts'
import { orgAnswer, orgIn, teamAnswers } from '../organizations/answers.ts'
import { push } from '../push.ts'
import { badRequest, forbidden } from '../refusal.ts'
import {
  canOpenProject,
  demand,
  demandProjectManager,
  isRoleOf,
  Level,
  may,
  orgLevel,
  projectMember,
  teamLevel,
} from '../rights.ts'
import { openRoute, route } from '../routes.ts'

const announce = (project: StoredProject, event: string, call: Call) =>
  push.toRoom(project, event, undefined, call.sid)

/** The person's projects that are in use, in the order in which lists show them. */
const byTitle = (a: StoredProject, b: StoredProject) => a.title.localeCompare(b.title)
const isListed = ({ is_template, is_archived }: StoredProject) => !is_template && !is_archived

/**
 * Membership alone is not enough: the project must also lie outside the places where the person is
 * at home. For a personal project that means another owner, for an organisation's project that the
 * person has no level in that organisation. Someone who has one finds the project under the
 * organisation instead.
 */
const isShared = (project: StoredProject, user: StoredUser) =>
  projectMember(user, project) !== undefined &&
  (project.owner.type === 'user' ? project.owner.id !== user.id : orgLevel(user, project.owner.id) === null)

const isOwn = (project: StoredProject, { id }: StoredUser) => ownedBy({ type: 'user', id })(project)

/** With their members, whose faces the tiles show. */
const answers = (projects: StoredProject[], reader: StoredUser) =>
  projects
    .sort(byTitle)
    .map((project) => ({ ...projectAnswer(project, reader), members: membersOf(project, reader) }))

route('user.list_projects', 'GET', ({ user }) =>
  answers(
    db.projects.where((project) => isListed(project) && isOwn(project, user)),
    user,
  ),
)

route('user.list_shared_projects', 'GET', ({ user }) =>
  answers(
    db.projects.where((project) => isListed(project) && isShared(project, user)),
    user,
  ),
)

// The groups don't overlap: `isOwn` and `isShared` exclude each other, and `isShared` takes an
// organisation's project only where the person has no level in it, while `orgs` holds those where
// there is one. A project that is open to somebody without membership or such a level appears in
// no group.
route('user.list_projects_grouped', 'GET', ({ user }) => {
  const listed = openProjects(user).filter((project) => !project.is_template)
  // Chosen by level and not by projects, so an organisation without a listed project still gets
  // its entry, with an empty list.
  const orgs = db.orgs.where(({ id }) => orgLevel(user, id) !== null)
  // A pin can outlast the right to open its project. Such a pin is left out of the answer, but its
  // record stays.
  return {
    pins: db.pins
      .where(({ user_id }) => user_id === user.id)
      .map(({ card_id }) => db.cards.need(card_id))
      .filter(({ project_id }) => canOpenProject(user, db.projects.need(project_id)))
      .map((card) => cardAnswer(card, user)),
    user: answers(
      listed.filter((project) => isOwn(project, user)),
      user,
    ),
    shared: answers(
      listed.filter((project) => isShared(project, user)),
      user,
    ),
    // Clients forget every organisation that isn't named here.
    orgs: orgs.map((org) => [
      orgAnswer(org, user),
      answers(listed.filter(ownedBy(org)), user),
      teamAnswers(org, user),
    ]),
  }
})

openRoute('projects.get_project', 'GET', (call) => projectAnswer(projectIn(call), call.user))

/** No other request tells that somebody makes a card a board: they go there. */
function makeBoard({ user, sid }: Visit, project: StoredProject, ref: number | null): void {
  const card = db.cards.first((one) => one.project_id === project.id && one.ref === ref)
  // A card inside something archived must not become a board, so the ancestors have to be live as
  // well as the card itself. A card that is a board already stops here too, which keeps repeated
  // visits from announcing it again.
  if (!card || card.board_created || card.is_link || ![...ancestorsOf(card), card].every(isLive)) return
  // Returns quietly instead of refusing, because the visit itself is allowed: people without the
  // right, or without an account, still get to see the board.
  if (!user || !may(user, project, 'project', 'MANAGE_SUB_BOARDS')) return
  card.board_created = true
  announceChange({ user, sid }, card, 'board')
}

openRoute('projects.get_board', 'GET', (call) => {
  const project = findProject(call.value('project_id'))
  // Visitors learn no more than strangers do.
  projectIn(call)
  // Has to come before `boardPayload`, so that the answer is built from the card as this visit
  // leaves it.
  makeBoard(call, project, call.optionalNumber('ref'))
  const board = boardPayload(project, call.optionalNumber('ref'), call.user)
  return { ...board, import_errors: takeImportErrors(project, call.user) }
})

/** Where a project stands: in somebody's own space, an organisation or a team of it. */
type Place = Pick<StoredProject, 'owner' | 'team_id'>

function placeIn(call: Call): Place {
  // Without an organisation a `team_id` in the request is ignored: the place is the sender's own
  // space, with no team.
  if (!call.value('org_id')) return { owner: { type: 'user', id: call.user.id }, team_id: null }
  const { id } = orgIn(call)
  const team_id = call.optionalNumber('team_id')
  // The team has to belong to the organisation that was named. With organisation 3 and a team
  // whose `org_id` is 4, the request is refused before any right is looked at.
  if (team_id !== null && db.teams.need(team_id).org_id !== id) throw badRequest('No such group here')
  return { owner: { type: 'org', id }, team_id }
}

/** Refuses who may not create projects there. */
export function demandPlace(user: StoredUser, { owner, team_id }: Place, needsPrivate = false): void {
  if (owner.type === 'user') {
    // A personal space takes projects from its owner alone, whatever rights somebody else has.
    if (!user.can_create_projects || owner.id !== user.id) throw forbidden('You cannot create workspaces')
    if (needsPrivate && !user.can_create_private_projects) {
      throw forbidden('You cannot create private workspaces')
    }
    return
  }
  const org = db.orgs.need(owner.id)
  const inOrg = orgLevel(user, org.id) ?? -1
  // Inside a team the level in the team counts, not the one in the organisation, unless the person
  // is at least an admin there. A manager of the organisation for whom `teamLevel` gives null thus
  // ends at -1 in that team, though the same person passes when no team is named.
  const level = team_id === null || inOrg >= Level.admin ? inOrg : (teamLevel(user, team_id) ?? -1)
  // The flag lifts the lock, the level and the limit on private projects together. It has no
  // effect on personal spaces, which have been dealt with above.
  if (!user.is_morvane_admin) {
    if (org.locked) throw forbidden(`“${org.name}” is locked`)
    if (!org.can_create_projects || level < Level.manager) {
      throw forbidden(`You cannot create workspaces in “${org.name}”`)
    }
    if (needsPrivate && !org.can_create_private_projects) {
      throw forbidden(`Private workspaces are not allowed in “${org.name}”`)
    }
  }
}

/** The place that a request names, if its sender may create projects there. */
export function targetIn(call: Call, needsPrivate = false): Place {
  const place = placeIn(call)
  demandPlace(call.user, place, needsPrivate)
  return place
}

/**
 * Shared by creating, `update` and the access route. A name added here can be set through all
 * three, and makes `update` demand the ACCESS right.
 */
const accessFields = [
  'is_public',
  'public_role_id',
  'team_members_can_observe',
  'team_members_can_autojoin',
  'default_org_member_role_id',
] as const

/** The settings that `update` reads by itself. It keeps all others as they were sent. */
const readApart = ['project_id', 'title', 'image_cover', 'template_preview_media', 'keep_failed_import']
/**
 * Taken from the parameters that the client's resource declares. A parameter added there is
 * written straight onto the project by `update`, so one that needs handling of its own must be
 * named in `readApart`.
 */
const settingFields = resources.projects.update_project.params.filter((name) => !readApart.includes(name))

/** Who cannot look at a project cannot join it alone. */
function applyAccess(project: StoredProject, changes: object): void {
  // Assigned first and checked afterwards, so the rule holds for the outcome and not just for what
  // was sent. If joining is stored as true and the changes hold only `team_members_can_observe:
  // false`, joining turns false as well. Sending joining as true for a project that can't be
  // observed has no effect either.
  Object.assign(project, changes)
  if (!project.team_members_can_observe) project.team_members_can_autojoin = false
}

/** The other names of two access fields. */
const accessOfOrgMembers = (call: Call) =>
  call.has('org_members_can_observe') && {
    team_members_can_observe: call.flag('org_members_can_observe'),
    team_members_can_autojoin: call.flag('org_members_can_autojoin'),
  }

/** What somebody who starts with an empty kanban drags cards through. */
function firstColumns(project: StoredProject): CardGroupType {
  const [{ type_id }] = addContext(
    project,
    { name: 'Status', singular_name: 'column', plural_name: 'columns', icon: 'columns' },
    [
      'To do',
      { title: 'In progress', card_state: 'in_progress' },
      { title: 'Done', card_state: 'completed' },
    ],
  )
  return db.groupTypes.need(type_id)
}

/** Makes a workspace in the place, and with the access, that the request names. */
export function createFromCall(
  call: Call,
  { title = call.text('title'), isTemplate = false } = {},
): StoredProject {
  // The later spread wins: when a request uses both names of a setting, the one from
  // `accessFields` counts.
  const access = { ...accessOfOrgMembers(call), ...call.given(...accessFields) }
  // A project counts as private when none of the three flags is set. The right to create private
  // ones is then demanded, except for templates.
  const isOpen =
    call.flag('is_public') || call.flag('team_members_can_observe') || call.flag('org_members_can_observe')
  // Rights to the place and to the template are settled before a record is made, so that a refusal
  // leaves no half-made project behind.
  const place = targetIn(call, !isOpen && !isTemplate)
  const wishes = { ...call.given('color'), is_template: isTemplate } as Partial<StoredProject>
  const template = db.projects.get(call.optionalNumber('template_id'))
  // Despite the name, `template_id` may point to an ordinary project, as long as the person may
  // copy it.
  if (template && !canCopyProject(call.user, template)) throw forbidden()
  const withCards = !call.has('include_cards') || call.flag('include_cards')
  const project = template
    ? copyProject(template, { ...place, title, isTemplate, withCards }, call.user)
    : createProject(call.user, { title, ...place })
  // Runs after copying, so what the request asks for replaces settings that came from the
  // template.
  applyAccess(project, { ...wishes, ...access })
  // Copies of ordinary projects are not counted as uses of a template.
  if (template?.is_template) db.templateUses.insert({ user_id: call.user.id, template_id: template.id })
  const mode = call.optionalText('default_view_mode')
  // A copy gets no view from here, even if the request names a mode. A new kanban needs a group
  // type to take its columns from; other modes do without.
  if (mode && !template) addFirstView(project, mode, mode === 'kanban' ? firstColumns(project) : undefined)
  push.toUser(call.user, 'join_project')
  return project
}

/**
 * The place depends on `org_id` in the request and not on which route was called, so
 * `user.create_project` can also create in an organisation.
 */
const create = (call: Call, isTemplate: boolean) =>
  projectAnswer(createFromCall(call, { isTemplate }), call.user)

route('user.create_project', 'POST', (call) => create(call, false))
route('organizations.create_project', 'POST', (call) => create(call, false))
route('organizations.create_template', 'POST', (call) => create(call, true))

function update(call: Call): unknown {
  const project = projectAllowing(call, 'OPTIONS')
  // Naming an access field is enough to need this second right, even if its value would stay the
  // same.
  if (accessFields.some((name) => call.has(name))) demand(call.user, project, 'project', 'ACCESS')
  // Checks all files before the first change, so one bad file can't leave the project half
  // updated.
  call.files.forEach(demandPicture)
  const team = db.teams.get(call.optionalNumber('team_id'))
  // A project in a personal space can't be given a team, and an organisation's project takes only
  // teams of that organisation. An empty `team_id` skips the check, since it names no team.
  if (call.value('team_id') && (project.owner.type !== 'org' || team?.org_id !== project.owner.id)) {
    throw badRequest('No such group here')
  }
  if (call.has('title')) rename(topCardOf(project), call.text('title'))
  if (call.flag('keep_failed_import')) project.status = null
  for (const file of call.files) {
    const { url } = storeFile(file, project)
    if (file.field === 'image_cover') project.image_cover_url = url
    else project.template_preview_media_url = url
  }
  // Compares strictly with null, because null is the wish to remove the picture; other values
  // leave it as it is.
  if (call.value('image_cover') === null) project.image_cover_url = null
  if (call.value('template_preview_media') === null) project.template_preview_media_url = null
  applyAccess(project, call.given(...settingFields))
  // Follows `applyAccess`, so that the labels are settled with the new value of the setting.
  if (call.has('use_org_attributes')) settleLabels()
  // The top card holds this setting as well, so both have to be changed together. The value is
  // read back from the project, which already has the new one.
  if (call.has('default_child_card_model_id')) {
    topCardOf(project).default_child_card_model_id = project.default_child_card_model_id
  }
  announce(project, 'project_updated', call)
  return projectAnswer(project, call.user)
}

route('projects.update_project', 'PUT', update)
route('projects.update_project', 'POST', update)

route('projects.update_project_access', 'PUT', (call) => {
  // Asks for ACCESS alone, so people who may not change the other options can still use this
  // route.
  const project = projectAllowing(call, 'ACCESS')
  applyAccess(project, call.given(...accessFields))
  announce(project, 'project_updated', call)
  return projectAnswer(project, call.user)
})

openRoute('projects.get_project_guide', 'GET', (call) => projectIn(call).guide)

route('projects.update_project_guide', 'POST', (call) => {
  const project = projectAllowing(call, 'OPTIONS')
  // Missing content empties the guide, and what is kept is a string in either case.
  project.guide = call.optionalText('content') ?? ''
  announce(project, 'project_guide_updated', call)
  return project.guide
})

route('projects.archive_project', 'POST', (call) => {
  const project = projectIn(call)
  demandProjectManager(call.user, project)
  archive(topCardOf(project))
  announce(project, 'project_status_changed', call)
  return projectAnswer(project, call.user)
})

route('projects.restore_project', 'DELETE', (call) => {
  const project = projectIn(call)
  demandProjectManager(call.user, project)
  restore(topCardOf(project))
  announce(project, 'project_status_changed', call)
  return projectAnswer(project, call.user)
})

route('projects.delete_project', 'DELETE', (call) => {
  const project = projectIn(call)
  demandProjectManager(call.user, project)
  closeProject(project)
})

route('projects.copy_project', 'POST', (call) => {
  const project = projectIn(call)
  const title = call.optionalText('title') ?? project.title
  // The copy goes where the request says, not where the original stands: without `org_id`, a copy
  // of an organisation's project lands in the sender's own space.
  const copy = copyProject(project, { ...targetIn(call), title, withCards: true }, call.user)
  return projectAnswer(copy, call.user)
})

route('projects.relocate_project_to_other_org', 'POST', (call) => {
  const project = projectIn(call)
  demandProjectManager(call.user, project)
  // Checked before the status changes, so a refused move never shows as moving.
  const target = targetIn(call)
  project.status = 'moving'
  announce(project, 'project_status_changed', call)
  // Ends the move at the close of the work, and is handed to `startJob` too. Without it the
  // project would keep the status 'moving'.
  const end = () => {
    project.status = null
    push.toRoom(project, 'project_status_changed')
  }
  return startJob(
    call.user,
    () => {
      changeOwner(project, target)
      end()
    },
    end,
  )
})

/** Roles that people made stay with the former owner. What others use, too, comes along as a copy. */
function changeOwner(project: StoredProject, target: Place): void {
  // Within the same owner just the team changes. Fields, types, roles and card references stay
  // valid, so nothing needs copying.
  if (ownedBy(target.owner)(project)) {
    Object.assign(project, target)
    return
  }
  // Gathers which new id replaces which old one while fields and types are copied. `takeNewIds`
  // can therefore run only after both.
  const ids = newIds()
  // Looked up now, because the owner is overwritten below. Somebody who had the project by owning
  // it is then added as a member.
  const formerOwner = project.owner.type === 'user' && db.users.need(project.owner.id)
  project.attributes = [...copyFields(orgFields(project), ids), ...project.attributes]
  copyTypes(project, project, ids, ({ is_project_specific }) => !is_project_specific)
  // Both role settings are cleared, since the ids in them belong to roles of the former owner.
  Object.assign(project, { ...target, default_org_member_role_id: null, public_role_id: null })
  keepOwnFields(project)
  takeNewIds(project, ids)
  if (formerOwner) addProjectMember(project, formerOwner, null)

  const isOfIt = ({ project_id }: { project_id: number }) => project_id === project.id
  if (target.owner.type === 'user') {
    const { id } = target.owner
    // Clients take who made a personal workspace for its owner, who is no member of it.
    project.created_by = id
    db.projectMembers.deleteWhere((member) => isOfIt(member) && member.user_id === id)
  }
  // Read after the owner has changed, so these are the built-in roles that apply in the new place.
  const builtins = db.roles.where((role) => role.is_builtin && isRoleOf(project, role))
  for (const member of db.projectMembers.where(isOfIt)) {
    const former = db.roles.get(member.role_id)
    // Nobody may do more than before: of a role that stays behind, looking on is left.
    const name = former?.is_builtin ? former.name : 'Observer'
    // Built-in roles are matched by name, as their ids differ between owners. Where the new place
    // has no role of that name, the member is left with null.
    member.role_id = builtins.find((role) => role.name === name)?.id ?? null
  }
  renumber(project)
  recount()
}

/** The references of its cards begin anew, without gaps. */
function renumber({ id }: StoredProject): void {
  const cards = db.cards.where(({ project_id }) => project_id === id).sort((a, b) => a.ref - b.ref)
  // Must be built before the cards change, as it needs their old references. Cards 0, 3 and 7
  // become 0, 1 and 2, and a view of card 7 then points to 2. A view whose card is gone gets null.
  const refs = new Map(cards.map(({ ref }, index) => [ref, index]))
  cards.forEach((card, index) => (card.ref = index))
  for (const view of db.views.where(({ project_id }) => project_id === id)) {
    if (view.card_ref) view.card_ref = refs.get(view.card_ref) ?? null
  }
}
