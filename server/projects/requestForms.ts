/*
 * Manages the forms through which people send requests to a project, and decides who may open one.
 * Input passes through `changesIn`, which checks that groups and parent card fit the project, and
 * then through `changeForm`, which turns ids into the definitions kept with the form. Creating
 * uses the same path after inserting a record full of defaults. Views that show a form follow its
 * name and go when it is deleted. `openForm` has rules of its own, because people outside the
 * project may fill in a form too.
 */
import type { Attribute, Id, RequestForm, RequestFormField } from '../../src/services/records.ts'
import type { Call } from '../call.ts'
import { projectFields } from '../cards/rules/fields.ts'
import { isInReach } from '../cards/rules/membership.ts'
import { topCardOf } from '../cards/rules/tree.ts'
import { db, type StoredProject, type StoredUser } from '../db.ts'
import { badRequest, forbidden, Refusal } from '../refusal.ts'
import { demand, isProjectMember, orgLevel } from '../rights.ts'
import { openRoute, route } from '../routes.ts'
import { config } from '../user/config.ts'
import { projectIn } from './answers.ts'
import { freeSlug } from './create.ts'
import { guestField } from './guestAnswers.ts'
import { announceView, deleteView } from './views.ts'

/** A card field as a form asks for it. */
export function askedField(field: Attribute): RequestFormField['attribute'] {
  const group_type = db.groupTypes.get(field.group_type_id)
  return { ...guestField(field), ...(group_type && { group_type }) }
}

/** Fields as they are kept: with an id, and with the whole definition of the card field behind them. */
function savedFields(project: StoredProject, fields: RequestFormField[]): RequestFormField[] {
  // `attribute_id` serves only to find the card field and is not kept. A question `{ id: 12,
  // attribute_id: 5 }` is stored with id 12 and the definition of field 5. One without an id gets
  // a new one. If the project has no such field, the question is kept as it was sent.
  return fields.map(({ attribute_id, ...field }) => {
    const attribute = projectFields(project).find(({ id }) => id === (attribute_id ?? field.attribute?.id))
    return {
      ...field,
      // Answers name it, also those to a form that was opened before a question was deleted.
      id: field.id ?? db.fieldIds.insert({}).id,
      ...(attribute && { attribute: askedField(attribute) }),
    }
  })
}

/**
 * Copied from the request to the form unchanged. Name, questions and steps are missing here
 * because they need work of their own.
 */
export const settings = [
  'description',
  'header_color',
  'public_permission',
  'email_required',
  'send_confirmation_email',
  'email_message',
  'email_sender',
  'request_page',
  'allow_comments',
  'editable_after_submit',
  'tracking_group_type_id',
  'notify_requester_of_group_change',
  'anonymous_email_field_idx',
  'allow_request_via_email',
  'email_subject_field_idx',
  'email_body_field_idx',
  'email_attachments_field_idx',
  'add_card_to_group_id',
  'card_model_id',
  'add_to_parent_id',
] as const

/** The groups of a form's process, as they are now. */
export const stepsNamed = (ids: Id[]): RequestForm['tracking_groups'] =>
  ids.flatMap((id) => db.groups.get(id) ?? []).map(({ id, title, position }) => ({ id, title, position }))

export function changeForm(form: RequestForm, changes: Partial<RequestForm>): RequestForm {
  // Taken apart because these two aren't stored as sent: questions are completed first, and group
  // ids become `tracking_groups`. An empty list is a change as well and removes all questions or
  // steps, whereas a missing one leaves them alone.
  const { fields, tracking_group_ids, ...plain } = changes
  Object.assign(form, plain)
  if (fields) form.fields = savedFields(db.projects.need(form.project_id), fields)
  if (tracking_group_ids) form.tracking_groups = stepsNamed(tracking_group_ids)
  return form
}

export function createForm(
  project: StoredProject,
  wishes: Partial<RequestForm> & { name: string },
): RequestForm {
  const isTaken = (slug: string) => db.requestForms.first((form) => form.slug === slug) !== undefined
  // Made from the name once, at creation. A later change of name leaves the slug and the address
  // built from it as they are, so links to the form go on working.
  const slug = freeSlug(wishes.name, isTaken)
  // Starts with a value for each setting, so that the wishes need to name only what differs.
  const form = db.requestForms.insert({
    slug,
    project_id: project.id,
    owner: project.owner,
    name: wishes.name,
    description: null,
    header_color: null,
    public_permission: 0,
    email_required: false,
    send_confirmation_email: false,
    email_message: null,
    email_sender: null,
    request_page: true,
    allow_comments: true,
    editable_after_submit: false,
    tracking_group_type_id: null,
    tracking_groups: [],
    notify_requester_of_group_change: false,
    anonymous_email_field_idx: null,
    allow_request_via_email: false,
    inbound_email: `${slug}@${String(config.email_inbound_domain)}`,
    email_subject_field_idx: null,
    email_body_field_idx: null,
    email_attachments_field_idx: null,
    add_card_to_group_id: null,
    card_model_id: null,
    add_to_parent_id: null,
    fields: [],
  })
  return changeForm(form, wishes)
}

function formIn(call: Call): RequestForm {
  const form = db.requestForms.need(call.number('request_form_id'))
  // Rights are demanded for the project in the request, so a form of another project is treated as
  // if it didn't exist.
  if (form.project_id !== projectIn(call).id) throw new Refusal(404, 'There is no such form')
  return form
}

function changesIn(call: Call): Partial<RequestForm> {
  const project = projectIn(call)
  // What has been deleted since the form named it must not keep the form from being saved.
  const groupIds = [...call.ids('tracking_group_ids'), ...call.ids('add_card_to_group_id')]
  // Looking the groups up drops ids that no longer exist. Those that remain must be in reach of
  // the project's top card, and a parent card that still exists must lie in this project.
  const groups = db.groups.where(({ id }) => groupIds.includes(Number(id)))
  const parent = db.cards.get(call.optionalNumber('add_to_parent_id'))
  if (
    groups.some((group) => !isInReach(group, topCardOf(project))) ||
    (parent && parent.project_id !== project.id)
  )
    throw badRequest('This belongs to another workspace')
  return {
    ...(call.given(...settings, 'fields', 'tracking_group_ids') as Partial<RequestForm>),
    ...(call.has('name') && { name: call.nameOf('A form') }),
  }
}

route('project_request_forms.list_request_forms', 'GET', (call) => {
  const project = projectIn(call)
  return db.requestForms.where(({ project_id }) => project_id === project.id)
})
route('project_request_forms.get_request_form', 'GET', (call) => formIn(call))

route('project_request_forms.create_request_form', 'POST', (call) => {
  const project = projectIn(call)
  demand(call.user, project, 'request_form', 'CREATE')
  // `changesIn` holds a name only if one was sent, but a new form can't do without, so it is asked
  // for here in any case.
  return createForm(project, { ...changesIn(call), name: call.nameOf('A form') })
})

/** Whoever changes the form hears of them, too: the answer tells of the form alone. */
const viewsOf = ({ id }: RequestForm) =>
  db.views.where(({ mode, mode_options }) => mode === 'form' && mode_options.formId === id)

route('project_request_forms.update_request_form', 'PUT', (call) => {
  const form = formIn(call)
  const project = projectIn(call)
  demand(call.user, project, 'request_form', 'EDIT', form.id)
  // `changesIn` runs to its end before the form is touched, so a refusal leaves it as it was.
  changeForm(form, changesIn(call))
  for (const view of viewsOf(form)) {
    // A view carries its own copy of the form's name, which would go stale without this.
    view.name = form.name
    announceView('view_updated', view)
  }
  return form
})

route('project_request_forms.delete_request_form', 'DELETE', (call) => {
  const form = formIn(call)
  demand(call.user, projectIn(call), 'request_form', 'DELETE', form.id)
  for (const view of viewsOf(form)) deleteView(view)
  db.requestForms.delete(form.id)
  db.requests.deleteWhere(({ form_id }) => form_id === form.id)
  // Cards made from requests stay in the project. They just lose the pointer, which would
  // otherwise lead to a form that is gone.
  for (const card of db.cards.where(({ from_request }) => from_request?.form_id === form.id)) {
    card.from_request = null
  }
})

/** A form, for those who may fill it in. */
export function openForm(call: Call<StoredUser | null>, id: number | undefined): RequestForm {
  const form = db.requestForms.need(id)
  const project = db.projects.need(form.project_id)
  // Nobody would see what is sent there.
  if (project.is_archived) throw new Refusal(404, 'This workspace is archived')
  // With 2 anybody may fill in the form, even without an account. With 1 people with a level in
  // the owning organisation may, besides project members. For a project in a personal space, 1
  // therefore lets in members alone, as 0 does.
  const mayFillIn =
    form.public_permission === 2 ||
    isProjectMember(call.user, project) ||
    (form.public_permission === 1 &&
      project.owner.type === 'org' &&
      orgLevel(call.user, project.owner.id) !== null)
  if (!mayFillIn) throw forbidden()
  return form
}

// Here `request_form_id` holds the slug, unlike in the routes above, where it is the form's
// number.
openRoute('request_form.get_request_form', 'GET', (call) =>
  openForm(call, db.requestForms.first(({ slug }) => slug === call.text('request_form_id'))?.id),
)
