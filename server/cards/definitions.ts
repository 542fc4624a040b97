/*
 * Serves the requests that create, change, move, hand over and lay out fields. Each of the three
 * functions named in the route loops checks the caller's rights and turns the request into an
 * Owner, which hides whether the fields belong to a card type, a project or an organisation. The
 * handlers work on that Owner alone, change its lists in place and finish by telling those
 * concerned. An Owner is built anew for each request and must be obtained before anything is
 * changed, because that is where the rights are checked.
 */
import type { Attribute, ContainerLayout } from '../../src/services/records.ts'
import type { Call } from '../call.ts'
import { db, type StoredModel, type StoredProject } from '../db.ts'
import { orgIn } from '../organizations/answers.ts'
import { projectAllowing, projectIn } from '../projects/answers.ts'
import { push } from '../push.ts'
import { badRequest, Refusal } from '../refusal.ts'
import { demand, demandOrgLevel, Level, may } from '../rights.ts'
import { route } from '../routes.ts'
import { createField, type FieldHome, removeField, saveFields, updateField } from './rules/definitions.ts'
import { baseFields, modelChain, projectsWithFieldsOf } from './rules/fields.ts'
import { settleLabels } from './rules/labels.ts'
import { placeField } from './rules/layout.ts'
import { followNames } from './rules/renames.ts'
import { demandType, demandUse, projectsUsing, tellUsers } from './types.ts'

/** Fields belong to a card type, to a project or to an organisation; all three take the same requests. */
interface Owner extends FieldHome {
  /**
   * This is the stored list itself and not a copy: change_owner splices it, and what is pushed
   * into it is thereby kept.
   */
  fields: Attribute[]
  /** Fields of others that stand among the owner's and can be moved with them. */
  around: Attribute[]
  /**
   * The layout as it was when the Owner was built; keepLayout() stores a new one but does not
   * renew this value.
   */
  layout: ContainerLayout
  keepLayout: (layout: ContainerLayout) => void
  model?: StoredModel
  /** Where the order of the fields changes. */
  laidOutIn: StoredProject[]
  tell: () => void
}

/**
 * If the request names a workspace that uses the type, the right to manage fields there is enough.
 * Without a workspace, or without that right, the caller must be allowed to edit the type itself.
 */
function ofModel(call: Call): Owner {
  const model = db.models.need(call.number('model_id'))
  // Each workspace that uses a type orders its fields; the fields themselves are the type's.
  const isOrdering = 'project_id' in (call.request.params as object)
  const project = isOrdering ? projectIn(call) : undefined
  if (project) demandUse(project, model)
  if (!project || !may(call.user, project, 'project', 'MANAGE_ATTRIBUTES')) {
    demandType(call.user, 'card_model', model, 'EDIT')
  }
  const layouts = model.attribute_containers as Record<string, ContainerLayout>
  // One type holds a layout for each workspace under its id as text, such as "7", so a change in
  // one leaves the others alone. Requests without a workspace have a key of their own.
  const key = String(project?.id ?? '')
  return {
    owner: model.owner ?? { type: 'user', id: call.user.id },
    user: call.user,
    projects: projectsUsing(model),
    fields: model.attributes,
    around: [
      ...(project ? baseFields(project) : []),
      ...modelChain(model).flatMap(({ attributes }) => attributes),
    ],
    layout: layouts[key] ?? [],
    // Writes into the type's own record of layouts, so no further saving step follows.
    keepLayout: (layout) => (layouts[key] = layout),
    model,
    laidOutIn: project ? [project] : [],
    tell: () => tellUsers(call, 'model_updated', model),
  }
}

function ofProject(call: Call): Owner {
  const project = projectAllowing(call, 'MANAGE_ATTRIBUTES')
  return {
    owner: project.owner,
    user: call.user,
    projects: [project],
    fields: project.attributes,
    around: baseFields(project),
    layout: project.attribute_containers,
    keepLayout: (layout) => (project.attribute_containers = layout),
    laidOutIn: [project],
    tell: () => push.toRoom(project, 'project_updated', undefined, call.sid),
  }
}

function ofOrganization(call: Call): Owner {
  const org = orgIn(call)
  demandOrgLevel(call.user, org.id, Level.manager)
  // These projects are those that are told of changes, and also those in which moving a field
  // takes effect.
  const projects = projectsWithFieldsOf(org)
  return {
    owner: { type: 'org', id: org.id },
    user: call.user,
    projects,
    fields: org.attributes,
    around: org.attributes,
    layout: org.attribute_containers ?? [],
    keepLayout: (layout) => (org.attribute_containers = layout),
    laidOutIn: projects,
    tell: () => {
      for (const project of projects) push.toRoom(project, 'project_updated', undefined, call.sid)
    },
  }
}

/**
 * Finds a field by id in the list given, and so decides what a request may touch: passing fields
 * allows only the owner's, passing around also those that stand among them. Fields from an
 * integration are refused for changing, deleting, moving and handing over alike.
 */
function fieldIn(call: Call, fields: Attribute[]): Attribute {
  const field = fields.find(({ id }) => id === call.number('attr_id'))
  if (!field) throw new Refusal(404, 'There is no such field')
  if (field.is_from_integration) throw badRequest(`“${field.name}” is provided by an integration`)
  return field
}

// Registers the same requests for the three kinds of owner; only the function that builds the
// Owner differs.
for (const [resource, ownerIn] of [
  ['card_models', ofModel],
  ['projects', ofProject],
  ['organizations', ofOrganization],
] as const) {
  route(`${resource}.create_attributes`, 'POST', (call) => {
    const owner = ownerIn(call)
    // Each field is created against the list as the one before has left it, so fields sent
    // together also meet each other.
    for (const sent of call.list('attributes')) createField(sent as Attribute, owner.fields, owner)
    owner.tell()
    return owner.fields
  })

  route(`${resource}.update_attribute`, 'PUT', (call) => {
    const owner = ownerIn(call)
    // Only these names are taken from the request; a type or container sent along does not get
    // through.
    const changes = call.given('name', 'description', 'default_value', 'is_pii', 'options')
    const field = fieldIn(call, owner.fields)
    followNames(() => updateField(field, changes as Partial<Attribute>, owner))
    owner.tell()
    return field
  })

  route(`${resource}.delete_attribute`, 'DELETE', (call) => {
    const owner = ownerIn(call)
    removeField(fieldIn(call, owner.fields), owner.fields)
    owner.tell()
  })

  route(`${resource}.move_attribute`, 'POST', (call) => {
    const owner = ownerIn(call)
    // Looks in around and not in fields, because a workspace may also order base fields and those
    // of other types in the chain, which the owner does not hold.
    const field = fieldIn(call, owner.around)
    // A missing position becomes Infinity, which is beyond any real one.
    const place = {
      container: call.optionalText('container'),
      position: call.optionalNumber('position') ?? Infinity,
    }
    // For an organisation the field is placed in each of its projects. For a card type without a
    // workspace in the request the list is empty, so nothing moves and the answer is empty.
    const moved = owner.laidOutIn.flatMap((project) =>
      placeField(field, { project, model: owner.model, ...place }),
    )
    for (const project of owner.laidOutIn) push.toRoom(project, 'model_attribute_moved', undefined, call.sid)
    // The same field may come back once for each project, and the set keeps it once.
    return [...new Set(moved)]
  })

  /** The field goes over to the project or to another card type, with its values. */
  route(`${resource}.change_owner`, 'POST', (call) => {
    const owner = ownerIn(call)
    const field = fieldIn(call, owner.fields)
    const id = call.number('target_id')
    const toProject = call.text('target_type') === 'project'
    // Projects have no used_by, and this is how the lines below tell them from card types.
    const target: StoredProject | StoredModel = toProject ? projectIn(call, 'target_id') : db.models.need(id)
    // The caller needs rights on both sides: ownerIn() has checked the giving owner, and this
    // checks the receiving one.
    if ('used_by' in target) demandType(call.user, 'card_model', target, 'EDIT')
    else demand(call.user, target, 'project', 'MANAGE_ATTRIBUTES')
    // The same object changes lists and so keeps its id, which is how values can still find it.
    owner.fields.splice(owner.fields.indexOf(field), 1)
    target.attributes.push(field)
    settleLabels()
    owner.tell()
    if ('used_by' in target) tellUsers(call, 'model_updated', target)
    else push.toRoom(target, 'project_updated', undefined, call.sid)
    return field
  })

  /** Lays out the containers anew, renames one or removes one; its fields then stand in none. */
  route(`${resource}.update_attribute_containers`, 'PUT', (call) => {
    const owner = ownerIn(call)
    const renamed = call.has('rename_container') ? (call.list('rename_container') as [string, string]) : null
    const removed = call.optionalText('remove_container')
    // A rename goes before a removal if both are sent. If neither is, from is null and the
    // containers sent replace the whole layout, while the fields keep their places.
    const from = renamed?.[0] ?? removed
    const to = renamed?.[1]?.trim() ?? null
    if (renamed && !to) throw badRequest('A tab needs a name')
    if (from === null) owner.keepLayout(call.list('containers') as ContainerLayout)
    else {
      // With [[A, B], [C]], renaming A to X gives [[X, B], [C]]. Removing C leaves [[A, B], []],
      // because flatMap() drops the empty list put in its place, and the filter below then takes
      // out the empty row.
      const layout = owner.layout.map((names) => names.flatMap((name) => (name === from ? (to ?? []) : name)))
      owner.keepLayout(layout.filter((names) => names.length))
    }
    const moved = from === null ? [] : owner.around.filter(({ container }) => container === from)
    for (const field of moved) {
      field.container = to
      // A field also holds a place of its own under each key of positions, with the container's
      // name first. These must follow the rename, or the field would still point to the old name
      // there; on removal they become null.
      for (const place of Object.values(field.positions ?? {})) if (place[0] === from) place[0] = to
    }
    owner.tell()
    // The Owner is built again because owner.layout still holds the layout from before the change.
    return { containers: ownerIn(call).layout, attributes: moved }
  })
}

// Saving a whole list of fields at once is offered for projects and organisations, not for card
// types.
for (const [resource, ownerIn] of [
  ['projects', ofProject],
  ['organizations', ofOrganization],
] as const) {
  route(`${resource}.update_attributes`, 'PUT', (call) => {
    const owner = ownerIn(call)
    const saved = followNames(() => saveFields(owner.fields, call.list('attributes'), owner))
    owner.tell()
    return saved
  })
}
