import type { GroupBySpec, PermissionRecord } from '../../src/services/records.ts'
import { projectFields } from '../cards/rules/fields.ts'
import { db, secretKey, type StoredProject, type StoredUser, type StoredView } from '../db.ts'
import { newView } from '../projects/views.ts'
import type { Sample } from './index.ts'

type Wishes = Pick<StoredView, 'name' | 'mode'> & Partial<StoredView>

function addView(author: StoredUser, project: StoredProject | null, wishes: Wishes): StoredView {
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

/** The contexts whose groups make good columns, the first one first. */
const contextsOf = ({ id }: StoredProject) =>
  db.groupTypes
    .where(({ used_by, attribute_id }) => used_by.includes(id) && !attribute_id)
    .sort((a, b) => Number(b.one_group_per_card) - Number(a.one_group_per_card) || a.id - b.id)

const byContext = (project: StoredProject, ...indexes: number[]): GroupBySpec[] =>
  indexes.flatMap((index) => {
    const context = contextsOf(project).at(index)
    return context ? [{ type: 'group_type', id: context.id }] : []
  })

const fieldNamed = (project: StoredProject, test: (type: string) => boolean) =>
  projectFields(project).find(({ type }) => test(type))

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
    addView(db.users.need(project.created_by), project, {
      name: 'Board',
      mode: 'kanban',
      group_by: byContext(project, 0),
      mode_options: { showUngroupedCards: true, showProgress: project === launch },
    })
  }

  addView(ada, launch, {
    name: 'Everything',
    mode: 'table',
    include_descendants: true,
    group_by: byContext(launch, 0),
  })
  addView(ada, launch, {
    name: 'By team',
    mode: 'kanban',
    group_by: byContext(launch, 0, 1),
    mode_options: { showUngroupedCards: true },
  })
  addView(ada, launch, { name: 'What I must do', mode: 'list', filter: '@me state!=done', is_public: false })
  addView(ben, launch, { name: 'Only the main board', mode: 'list', card_ref: 0, limit_to_ref: true })
  const whoField = fieldNamed(launch, (type) => type === 'members')
  if (whoField) {
    addView(ada, launch, {
      name: 'Who does what',
      mode: 'kanban',
      group_by: [{ type: 'attribute', id: whoField.id }],
    })
  }
  addView(ada, launch, {
    name: 'How far are we?',
    mode: 'report',
    icon: 'bar-chart',
    mode_options: {
      widgets: [
        {
          title: 'Open cards',
          chart: 'query',
          options: { query: 'query(state!=done, count())' },
          position: { x: 0, y: 0, width: 3, height: 2 },
        },
        {
          title: 'Done so far',
          chart: 'progressbar_query',
          options: { value_query: 'query(state=done, count())', total_query: 'count()' },
          position: { left: 3, top: 0, width: 5, height: 2 },
        },
        {
          title: 'Late',
          chart: 'cards',
          options: { filter: '{$date}<today() state!=done', mode: 'list' },
          position: null,
        },
      ],
    },
  })

  // Kept from earlier versions of the application.
  const [column] = byContext(support, 0)
  addView(ben, support, {
    name: 'Old checklist',
    mode: 'checklist',
    group_type_id: Number(column?.id ?? 0) || null,
  })
  addView(ben, support, { name: 'Old list', mode: 'list', group_by_attribute_id: -1 })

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
    filter_scopes: [['projects', launch.id, editorial.id]],
  })

  restrictReader(launch)
  openEarlier(ada, [launch, editorial, support, brand, notebook, band])
  openEarlier(ben, [support, launch, parts])

  // Pinned, though its workspace stands in none of Ada's lists.
  db.pins.insert({ user_id: ada.id, card_id: Number(roadmap.top_level_card_id) })
  db.pins.insert({ user_id: ada.id, card_id: Number(launch.top_level_card_id) })

  const [board] = db.views.where(({ project_id }) => project_id === roadmap.id)
  board.share_token = secretKey()
  const place = { project_id: roadmap.id, object_type: 'view', object_id: board.id } as const
  db.shares.insert({ ...place, token: board.share_token, form_ids: [] })
  nora.app_params.inboxAsHome = true
}

/** The careful reader may fill in one field, and move cards in one group. */
function restrictReader(project: StoredProject): void {
  const role = db.roles.first(({ name }) => name.startsWith('Careful'))
  const [context] = contextsOf(project)
  const group = context && db.groups.where(({ type_id }) => type_id === context.id).at(1)
  const field = fieldNamed(project, (type) => type === 'text' || type === 'choice')
  if (!role || !group || !field) return
  const on = (record: Pick<PermissionRecord, 'object_type' | 'object_id' | 'actions'>) =>
    role.permissions.push({ id: role.permissions.length + 1, project_id: project.id, ...record })
  on({ object_type: 'attribute', object_id: field.id, actions: ['EDIT'] })
  on({ object_type: 'card_group', object_id: group.id, actions: ['MOVE_CARDS'] })
  role.project_ids_with_specific_permissions = [project.id]
}

function openEarlier(user: StoredUser, projects: StoredProject[]): void {
  user.app_params.recently_opened = projects.slice(0, 5).map(({ top_level_card_id }) => top_level_card_id)
}
