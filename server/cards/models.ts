/*
 * Manages card types: their settings and fields, which projects use them, and what happens when
 * one goes away. Requests for one type find it through modelIn, which checks that the user may
 * read it, and those that change or delete it ask for a further right. Creation and update both
 * run through apply. After used_by or is_project_specific changes on a stored type, the labels are
 * settled before anyone is told. Deletion ends in removeModel, which clears the references held by
 * other records.
 */
import type { CardModel } from '../../src/services/records.ts'
import type { Call } from '../call.ts'
import { db, type StoredModel } from '../db.ts'
import { orgIn } from '../organizations/answers.ts'
import { ownedBy } from '../ownedBy.ts'
import { projectIn } from '../projects/answers.ts'
import { push } from '../push.ts'
import { badRequest, Refusal } from '../refusal.ts'
import { demand, demandOrgLevel, Level } from '../rights.ts'
import { openRoute, route } from '../routes.ts'
import type { Visit } from './access.ts'
import { changeModel } from './rules/changes.ts'
import { leaveForms, saveFields } from './rules/definitions.ts'
import { modelChain } from './rules/fields.ts'
import { recordInProject } from './rules/journal.ts'
import { settleLabels } from './rules/labels.ts'
import { followNames } from './rules/renames.ts'
import {
  demandReadable,
  demandType,
  demandUse,
  enable,
  homeNamed,
  projectsUsing,
  tellUsers,
} from './types.ts'

function modelIn(call: Visit): StoredModel {
  const model = db.models.need(call.number('model_id'))
  demandReadable(call.user, model)
  return model
}

openRoute('card_models.get_model', 'GET', (call) => modelIn(call))
route('card_models.list_enabled_model_in_projects', 'GET', (call) =>
  projectsUsing(modelIn(call)).map(({ id, title, is_template }) => ({ id, title, is_template })),
)
openRoute('project_models.list_enabled_models', 'GET', (call) => {
  const project = projectIn(call)
  return db.models.where(({ used_by }) => used_by.includes(project.id))
})
route('organizations.list_models', 'GET', (call) => {
  const org = orgIn(call)
  return db.models.where(ownedBy(org))
})
route('user.list_models', 'GET', ({ user }) => db.models.where(ownedBy({ type: 'user', id: user.id })))

/** The sent settings; when there are fields among them, they are the whole list. */
function apply(call: Call, model: StoredModel): void {
  const extendsId = call.optionalNumber('extends_from_id')
  // The chain of the wanted parent must not lead back to this type. If A already extends B, asking
  // B to extend A finds B in the chain of A and is refused; otherwise the inheritance would run in
  // a circle.
  if (extendsId !== null && modelChain(db.models.need(extendsId)).includes(model)) {
    throw badRequest('A card type cannot extend itself')
  }
  // Only what was sent is assigned: Object.assign skips the false that stands for a missing name.
  // Sending null as extends_from_id ends the inheritance, while leaving it out keeps it.
  Object.assign(
    model,
    call.has('name') && { name: call.nameOf('A card type') },
    call.given('card_color', 'indicator', 'children_default_model_id', 'card_template_id'),
    call.has('extends_from_id') ? { extends_id: extendsId } : {},
  )
  // Without attributes in the request the fields stay as they are; the list that was sent is
  // otherwise taken as complete.
  if (call.has('attributes')) {
    // A type without an owner has its fields saved in the name of the user who sends them.
    const owner = model.owner ?? ({ type: 'user', id: call.user.id } as const)
    saveFields(model.attributes, call.list('attributes'), {
      owner,
      projects: projectsUsing(model),
      user: call.user,
    })
  }
}

route('card_models.create_model', 'POST', (call) => {
  const { owner, used_by, is_project_specific } = homeNamed(call, 'card_model')
  // Stored first with bare defaults, so that apply can treat it like an existing type.
  const model = insertModel({ name: call.nameOf('A card type'), owner, used_by, is_project_specific })
  apply(call, model)
  tellUsers(call, 'model_created', model)
  return model
})

/**
 * The given values are spread last and win over the defaults. A key passed as undefined wins too,
 * so leave a key out to get its default.
 */
export const insertModel = (model: Partial<StoredModel> & Pick<CardModel, 'name' | 'used_by'>): StoredModel =>
  db.models.insert({
    attributes: [],
    attribute_containers: {},
    card_color: null,
    indicator: null,
    children_default_model_id: null,
    extends_id: null,
    is_project_specific: true,
    ...model,
  })

route('card_models.update_model', 'PUT', (call) => {
  const model = modelIn(call)
  demandType(call.user, 'card_model', model, 'EDIT')
  followNames(() => apply(call, model))
  tellUsers(call, 'model_updated', model)
  return model
})

route('card_models.share_model', 'PUT', (call) => {
  const model = modelIn(call)
  demandType(call.user, 'card_model', model, 'EDIT')
  // The right to edit the type is not enough for sharing: a team must own it, and the user must be
  // at manager level in that team.
  if (model.owner?.type !== 'org') throw new Refusal(412, 'Only types of a team can be shared')
  demandOrgLevel(call.user, model.owner.id, Level.manager)
  // Sharing leaves used_by alone, so no further project starts to use the type by this step.
  model.is_project_specific = false
  settleLabels()
  tellUsers(call, 'model_updated', model)
  return model
})

route('card_models.make_model_private', 'PUT', (call) => {
  const model = modelIn(call)
  const project = projectIn(call)
  demandType(call.user, 'card_model', model, 'EDIT')
  // For project 4, a type used by [4, 7] is refused and one used by [4] passes. Thus no other
  // workspace loses the type when used_by is cut down below.
  if (model.used_by.some((id) => id !== project.id)) {
    throw new Refusal(412, 'Other workspaces use this type')
  }
  demandUse(project, model)
  model.is_project_specific = true
  model.used_by = [project.id]
  settleLabels()
  tellUsers(call, 'model_updated', model)
  return model
})

/**
 * The journal and the users are served first, while the type is still stored with its projects;
 * the removal comes last.
 */
function deleteModel(call: Call, model: StoredModel): void {
  const object = { type: 'CardModel', id: model.id, value: model.name }
  for (const project of projectsUsing(model))
    recordInProject(call, project, { verb: 'DELETE', message: '{actor} deleted {object}', object })
  tellUsers(call, 'model_deleted', model)
  removeModel(model)
}

route('card_models.delete_model', 'DELETE', (call) => {
  const model = modelIn(call)
  demandType(call.user, 'card_model', model, 'DELETE')
  // Any card blocks this, archived ones too. The route that disables a type for one project takes
  // it off the cards instead.
  if (db.cards.first(({ model_id }) => model_id === model.id))
    throw new Refusal(412, 'This type is being used')
  deleteModel(call, model)
})

/** What named the type names none from now on. */
function removeModel({ id, attributes }: StoredModel): void {
  // Sets the key to null in those records that hold the id of the deleted type and leaves the
  // others untouched. A new kind of record that refers to a type needs its own call below, or it
  // would keep a dead id.
  function forget<Key extends string>(records: Partial<Record<Key, unknown>>[], key: Key): void {
    for (const record of records) if (record[key] === id) Object.assign(record, { [key]: null })
  }
  db.models.delete(id)
  forget(db.models.all(), 'extends_id')
  forget(db.models.all(), 'children_default_model_id')
  forget(db.groups.all(), 'default_card_model_id')
  forget(db.projects.all(), 'default_child_card_model_id')
  forget(db.cards.all(), 'default_child_card_model_id')
  forget(db.requestForms.all(), 'card_model_id')
  leaveForms(attributes)
}

route('project_models.enable_model', 'PUT', (call) => {
  const model = modelIn(call)
  const project = enable(call, 'card_model', model)
  // The labels are settled after enable has run and before the room is told.
  settleLabels()
  push.toRoom(project, 'model_enabled', model.id, call.sid)
  return model
})

/** Answers whether the type is gone altogether. Cards that had it have none afterwards. */
route('project_models.disable_or_delete_model', 'DELETE', (call) => {
  const project = projectIn(call)
  const model = modelIn(call)
  demand(call.user, project, 'card_model', 'DELETE', model.id)
  demandUse(project, model)
  // The cards of this project lose the type before it is deleted or switched off, so that none
  // keeps a type its project no longer has.
  for (const card of db.cards.where(
    ({ project_id, model_id }) => project_id === project.id && model_id === model.id,
  )) {
    changeModel(card, null)
  }
  // deleteModel does its own recording and telling, so this branch returns without the steps
  // below.
  if (model.is_project_specific) {
    deleteModel(call, model)
    return true
  }
  // A shared type stays for the other projects: with used_by [4, 7], disabling it in 4 leaves [7].
  model.used_by = model.used_by.filter((id) => id !== project.id)
  settleLabels()
  leaveForms(model.attributes, project)
  push.toRoom(project, 'model_disabled', model.id, call.sid)
  return false
})
