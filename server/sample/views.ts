/*
 * Creates the saved views of the sample, along with pins, a shared link, recently opened boards
 * and the rights of one restricted role. addView stores a single view, and small helpers work out
 * its grouping, visible fields and log type from what is already in the database. Hence
 * workspaces, contexts, fields, forms and log types must all be there first. Every workspace
 * listed gets a 'Board' before a few of them get further views.
 */
import type { GroupBySpec, PermissionRecord } from '../../src/services/records.ts'
import { projectFields } from '../cards/rules/fields.ts'
import { db, secretKey, type StoredProject, type StoredUser, type StoredView } from '../db.ts'
import { newView } from '../projects/views.ts'
import { companyWidgets, launchWidgets } from './dashboards.ts'
import { day } from './days.ts'
import type { Sample } from './index.ts'
import type { People } from './people.ts'

type Wishes = Pick<StoredView, 'name' | 'mode'> & Partial<StoredView>

export function addView(author: StoredUser, project: StoredProject | null, wishes: Wishes): StoredView {
  // Views already in the same project determine the next position, so the order of calls is the
  // order of the views.
  const siblings = db.views.where(({ project_id }) => project_id === project?.id)
  return db.views.insert({
    ...newView(),
    is_public: project !== null,
    position: siblings.length + 1,
    created_by: author.id,
    ...(project ? { project_id: project.id } : {}),
    ...wishes,
  })
}

/** The contexts whose groups make good columns, the workspace's own ones first. */
const contextsOf = ({ id }: StoredProject) =>
  db.groupTypes
    .where(({ used_by, attribute_id }) => used_by.includes(id) && !attribute_id)
    .sort((a, b) => Number(b.is_project_specific) - Number(a.is_project_specific) || a.id - b.id)

/**
 * An index with no context behind it is skipped, so a workspace without contexts gets an empty
 * grouping instead of an error.
 */
const byContext = (project: StoredProject, ...indexes: number[]): GroupBySpec[] =>
  indexes.flatMap((index) => {
    const context = contextsOf(project).at(index)
    return context ? [{ type: 'group_type', id: context.id }] : []
  })

/**
 * Despite its name it tests the field's type, and returns the first that fits or undefined.
 */
const fieldNamed = (project: StoredProject, test: (type: string) => boolean) =>
  projectFields(project).find(({ type }) => test(type))

/** The few fields of the launch that one needs at a glance. */
const onTiles = (...more: string[]) => ({
  visible_attributes: [
    '__ref__',
    '__cover__',
    '__comments__',
    '__children__',
    'Owner',
    'Due date',
    'Priority',
    'Labels',
    ...more,
  ],
})

/**
 * The id is undefined when no log type has this name.
 */
const logsOf = (name: string) => ({ logsTypeId: db.logTypes.first((type) => type.name === name)?.id })

/** One view of every mode. */
function addLaunchViews({ ada, ben }: People, launch: StoredProject): void {
  const add = (name: string, mode: string, wishes: Partial<StoredView> = {}) =>
    addView(ada, launch, { name, mode, ...wishes })
  // Takes the first members field and the first date field. The assertion is not checked at run
  // time, so the launch workspace must have both.
  const [owner, due] = ['members', 'date'].map((kind) => fieldNamed(launch, (type) => type === kind)!)
  const byStatus = byContext(launch, 0)
  const showUngroupedCards = true

  add('Everything', 'table', {
    include_descendants: true,
    group_by: byStatus,
    mode_options: {
      showUngroupedCards,
      visible_attributes: ['__ref__', 'Owner', 'Due date', 'Team', 'Priority', 'Cost', 'Labels'],
    },
  })
  // Two indexes give two levels of grouping, one from each of the first two contexts.
  add('By team', 'kanban', {
    group_by: byContext(launch, 0, 1),
    mode_options: { showUngroupedCards, ...onTiles() },
  })
  add('What I must do', 'list', {
    filter: '@me state!=done',
    is_public: false,
    group_by: byStatus,
    mode_options: { showUngroupedCards, ...onTiles('Team') },
  })
  // Saved under Ben's name, while the views made through add belong to Ada.
  addView(ben, launch, {
    name: 'Only the main board',
    mode: 'list',
    card_ref: 0,
    limit_to_ref: true,
    group_by: byContext(launch, 1),
    mode_options: { showUngroupedCards, showProgress: true, ...onTiles('Status') },
  })
  add('Who does what', 'kanban', {
    group_by: [{ type: 'attribute', id: owner.id }],
    mode_options: onTiles('Status'),
  })
  add('Calendar', 'calendar', { mode_options: { active_date_attr_ids: [due.id] } })
  add('Road to launch', 'timeline', {
    group_by: byContext(launch, 1),
    mode_options: {
      activeDatesAttrId: due.id,
      dateRange: { start: `${day(-12)}T12:00:00+00:00`, end: `${day(20)}T12:00:00+00:00` },
    },
  })
  // Reads the first entry of byStatus, so here the launch workspace cannot do without a context.
  const widgets = launchWidgets({ status: byStatus[0].id, hours: logsOf('Time spent').logsTypeId })
  // Its figures count sub-cards, so the board that a figure leads to shows them too.
  add('How far are we?', 'report', {
    icon: 'bar-chart',
    include_descendants: true,
    mode_options: { widgets },
  })
  add('What happened', 'activities', { mode_options: { filters: { dates: 'last_seven_days' } } })
  add('Hours', 'logs', { mode_options: logsOf('Time spent') })
  add('Files', 'files')
  add('Forms', 'forms')
}

function addSupportViews(author: StoredUser, support: StoredProject): void {
  addView(author, support, { name: 'All tickets', mode: 'table', group_by: byContext(support, 0) })
  addView(author, support, { name: 'Phone calls', mode: 'logs', mode_options: logsOf('Phone call') })
  addView(author, support, { name: 'Forms', mode: 'forms' })
  // The support workspace must already have a form; the view takes over its name and id.
  const form = db.requestForms.first(({ project_id }) => project_id === support.id)!
  addView(author, support, { name: form.name, mode: 'form', mode_options: { formId: form.id } })
}

function addEditorialViews(author: StoredUser, editorial: StoredProject): void {
  addView(author, editorial, { name: 'Calendar', mode: 'calendar' })
  addView(author, editorial, { name: 'By topic', mode: 'list', group_by: byContext(editorial, 1) })
}

export function addViews({ people, orgs, projects }: Sample): void {
  const { ada, ben, nora } = people
  const { launch, support, editorial, brand, warehouse, roadmap, parts, exhibition, notebook, band } =
    projects

  for (const project of [
    launch,
    support,
    editorial,
    brand,
    warehouse,
    roadmap,
    parts,
    exhibition,
    notebook,
    band,
  ]) {
    // The author is whoever created the workspace. For projects other than the launch the
    // condition is false, and spreading false adds nothing.
    addView(db.users.need(project.created_by), project, {
      name: 'Board',
      mode: 'kanban',
      group_by: byContext(project, 0),
      mode_options: { showUngroupedCards: true, ...(project === launch && onTiles('Team')) },
    })
  }

  addLaunchViews(people, launch)
  addSupportViews(ben, support)
  addEditorialViews(nora, editorial)

  // Without a project the view is private by default, and its filter scopes decide where cards
  // come from: here one organization, in the next view two projects.
  addView(ada, null, {
    name: 'My week',
    mode: 'list',
    filter: '@me state!=done',
    filter_scopes: [['org', orgs.acme.id]],
    org_id: orgs.acme.id,
  })
  addView(ada, null, {
    name: 'Both teams',
    mode: 'kanban',
    filter: 'state!=done',
    group_by: [{ type: 'name', id: 'Owner' }, { type: 'projects' }],
    mode_options: { showUngroupedCards: true },
    filter_scopes: [['projects', launch.id, editorial.id]],
  })
  addView(ada, null, {
    name: 'At a glance',
    mode: 'report',
    org_id: orgs.acme.id,
    mode_options: { widgets: companyWidgets([launch.id, support.id, editorial.id]) },
  })

  restrictReader(launch)
  // Six boards are passed but five are kept, so the last one, band, drops out.
  openEarlier(ada, [launch, editorial, support, brand, notebook, band])
  openEarlier(ben, [support, launch, parts])

  // Pinned, though its workspace stands in none of Ada's lists.
  db.pins.insert({ user_id: ada.id, card_id: Number(roadmap.top_level_card_id) })
  db.pins.insert({ user_id: ada.id, card_id: Number(launch.top_level_card_id) })

  // Relies on the loop above, which gave the roadmap its board.
  const [board] = db.views.where(({ project_id }) => project_id === roadmap.id)
  board.share_token = secretKey()
  const place = { project_id: roadmap.id, object_type: 'view', object_id: board.id } as const
  // The view and the share must carry the same token, so it is made once and copied.
  db.shares.insert({ ...place, token: board.share_token, form_ids: [] })
  people.dieter.app_params.inboxAsHome = true
}

/** The careful reader may fill in one field, and move cards in one group. */
function restrictReader(project: StoredProject): void {
  const role = db.roles.first(({ name }) => name.startsWith('Careful'))
  const [context] = contextsOf(project)
  // Takes the second group of the first context.
  const group = context && db.groups.where(({ type_id }) => type_id === context.id).at(1)
  const field = fieldNamed(project, (type) => type === 'text' || type === 'choice')
  // If the role, the group or the field is missing, no rights are changed and nothing is reported.
  if (!role || !group || !field) return
  const on = (record: Pick<PermissionRecord, 'object_type' | 'object_id' | 'actions'>) =>
    role.permissions.push({ id: role.permissions.length + 1, project_id: project.id, ...record })
  on({ object_type: 'attribute', object_id: field.id, actions: ['EDIT'] })
  on({ object_type: 'card_group', object_id: group.id, actions: ['MOVE_CARDS'] })
  // Replaces the list, so this project becomes the only one with specific permissions for the
  // role.
  role.project_ids_with_specific_permissions = [project.id]
}

function openEarlier(user: StoredUser, projects: StoredProject[]): void {
  user.app_params.recently_opened = projects.slice(0, 5).map(({ top_level_card_id }) => top_level_card_id)
}
