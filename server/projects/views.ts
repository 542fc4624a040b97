/*
 * Keeps the saved views of projects and people: it lists, creates, changes, reorders and deletes
 * them. A request's view comes through viewIn, which checks reading, or editableView, which also
 * checks changing. Changes are made on the stored record and then passed to announceView, which
 * picks the listeners by whether the view is public. A view of mode "form" is tied to a request
 * form through formId in its options, and creating or renaming such a view acts on the form too.
 */
import type { RequestForm } from '../../src/services/records.ts'
import type { Call } from '../call.ts'
import { db, type StoredProject, type StoredView } from '../db.ts'
import { push } from '../push.ts'
import { badRequest, forbidden } from '../refusal.ts'
import { demand, demandProject } from '../rights.ts'
import { route } from '../routes.ts'
import { mayReadView, projectIn, viewAnswer } from './answers.ts'
import { createForm } from './requestForms.ts'

/**
 * The fields that a request may set directly. Name, public flag, author and position are missing
 * here because they need checks or are worked out.
 */
const viewFields = [
  'icon',
  'mode',
  'mode_options',
  'group_by',
  'group_type_id',
  'group_by_attribute_id',
  'filter',
  'filter_scopes',
  'include_archived',
  'include_descendants',
  'card_ref',
  'limit_to_ref',
] as const

/** What a view is until somebody says otherwise. */
export const newView = () => ({
  icon: null,
  mode_options: {},
  group_by: null,
  filter: null,
  filter_scopes: null,
  include_archived: false,
  include_descendants: false,
  card_ref: null,
  limit_to_ref: false,
})

/**
 * A global view has no project, so callers must expect undefined.
 */
const projectOf = (view: StoredView): StoredProject | undefined => db.projects.get(view.project_id)

/** The views that are ordered together: those of one project, or one person's own across projects. */
const siblingsOf = ({ project_id, created_by }: Pick<StoredView, 'project_id' | 'created_by'>) =>
  db.views
    .where((other) =>
      project_id === undefined
        ? other.project_id === undefined && other.created_by === created_by
        : other.project_id === project_id,
    )
    .sort((a, b) => a.position - b.position)

/**
 * The first view of a list gets position 1. A view that is already stored counts among its own
 * siblings, so resetting the last one from 5 makes it 6.
 */
const placeAfterAll = (view: Parameters<typeof siblingsOf>[0]): number =>
  (siblingsOf(view).at(-1)?.position ?? 0) + 1

function viewIn(call: Call): StoredView {
  const view = db.views.need(call.number('view_id'))
  const project = projectOf(view)
  if (project) demandProject(call.user, project)
  if (!mayReadView(call.user, view)) throw forbidden()
  return view
}

/** Private views belong to their author; public ones to whoever manages the project's views. */
function editableView(call: Call): StoredView {
  const view = viewIn(call)
  const project = projectOf(view)
  // The author of a public view has no special right to it; without the permission even they are
  // refused.
  if (project && view.is_public) demand(call.user, project, 'project', 'MANAGE_SHARED_VIEWS')
  else if (view.created_by !== call.user.id) throw forbidden()
  return view
}

/** Only those hear of a view who may read it. */
export function announceView(event: string, view: StoredView, call?: Call): void {
  const project = projectOf(view)
  // Views outside projects are not announced.
  if (!project) return
  if (view.is_public) push.toRoom(project, event, view.id, call?.sid)
  else push.toUser(view.created_by, `${project.push_id}:${event}`, view.id, call?.sid)
}

route('views.list_global_views', 'GET', ({ user }) =>
  db.views
    .where(({ project_id, created_by }) => project_id === undefined && created_by === user.id)
    .map(viewAnswer),
)

route('views.get_view', 'GET', (call) => viewAnswer(viewIn(call)))

route('views.create_view', 'POST', (call) => {
  // Without a project id the view becomes a global one of its author.
  const project = call.optionalNumber('project_id') === null ? undefined : projectIn(call)
  const is_public = call.flag('public')
  if (project && is_public) demand(call.user, project, 'project', 'MANAGE_SHARED_VIEWS')
  // Checked before the insert, because the form itself is made after it and a refusal then would
  // leave a view without a form.
  if (project && call.value('mode') === 'form') demand(call.user, project, 'request_form', 'CREATE')
  const created_by = call.user.id
  // Later entries win: the defaults come first, then the sender's fields, then what the server
  // decides itself.
  const view = db.views.insert({
    ...newView(),
    mode: 'kanban',
    ...(call.given(...viewFields) as Partial<StoredView>),
    name: call.nameOf('A view'),
    created_by,
    ...(project ? { project_id: project.id } : { org_id: call.optionalNumber('org_id') }),
    is_public,
    position: placeAfterAll({ project_id: project?.id, created_by }),
  })
  // The form takes its name from the stored view, and its id is added to whatever options were
  // sent.
  if (project && view.mode === 'form') {
    view.mode_options = { ...view.mode_options, formId: createForm(project, { name: view.name }).id }
  }
  announceView('view_created', view, call)
  return viewAnswer(view)
})

/** The form for which a view stands: both have one name. */
function formOf({ mode, mode_options, name }: StoredView, { user }: Call): RequestForm | undefined {
  const form = mode === 'form' ? db.requestForms.get(Number(mode_options.formId)) : undefined
  // Renaming the view would rename the form, so it asks for the right to edit that form. An equal
  // name asks for nothing.
  if (form && form.name !== name)
    demand(user, db.projects.need(form.project_id), 'request_form', 'EDIT', form.id)
  return form
}

route('views.update_view', 'PUT', (call) => {
  const view = editableView(call)
  const project = projectOf(view)
  const changes = {
    ...(call.given(...viewFields) as Partial<StoredView>),
    ...(call.has('name') && { name: call.nameOf('A view') }),
  }
  // The form is looked up as the view will be after the change, and before anything is written, so
  // a refusal leaves both untouched.
  const form = formOf({ ...view, ...changes }, call)
  if (call.has('public')) {
    if (project && call.flag('public')) demand(call.user, project, 'project', 'MANAGE_SHARED_VIEWS')
    // Those who lose sight of the view are told that it is gone. This must happen while is_public
    // still holds the old value; the later announcement then reaches the author alone.
    if (project && view.is_public && !call.flag('public')) {
      push.toRoomWithout(view.created_by, project, 'view_deleted', view.id)
    }
    view.is_public = call.flag('public')
  }
  Object.assign(view, changes)
  if (form) form.name = view.name
  if (call.flag('reset_position')) view.position = placeAfterAll(view)
  announceView('view_updated', view, call)
  return viewAnswer(view)
})

export function deleteView(view: StoredView, call?: Call): void {
  db.views.delete(view.id)
  // Links to the view go with it. The type is compared as well, since a card may have the same id.
  db.shares.deleteWhere(({ object_type, object_id }) => object_type === 'view' && object_id === view.id)
  // The record in hand still knows its project and author, so it can be announced after its
  // deletion.
  announceView('view_deleted', view, call)
}

route('views.delete_view', 'DELETE', (call) => deleteView(editableView(call), call))

/** The view takes the place of the named one (none: the end); those between move up by one. */
route('views.reorder_view', 'POST', (call) => {
  const view = viewIn(call)
  const project = projectOf(view)
  if (project) demand(call.user, project, 'project', 'MANAGE_SHARED_VIEWS')
  const order = siblingsOf(view)
  const targetId = call.optionalNumber('before_view_id')
  // The index is taken while the moved view is still in the list. A target from another list gives
  // -1 and is refused.
  const target = targetId === null ? order.length - 1 : order.findIndex(({ id }) => id === targetId)
  if (target < 0) throw badRequest('This view is in another list')
  // The existing positions are kept and dealt out again in the new order, so gaps between them
  // remain. With A, B, C at 1, 2, 5, moving C to A's place gives C 1, A 2 and B 5; moving A to the
  // end gives B 1, C 2 and A 5.
  const positions = order.map(({ position }) => position)
  order.splice(order.indexOf(view), 1)
  order.splice(target, 0, view)
  order.forEach((other, index) => {
    // Views outside the moved stretch keep their position and are not announced.
    if (other.position === positions[index]) return
    other.position = positions[index]
    announceView('view_updated', other, call)
  })
  return { position: view.position }
})
