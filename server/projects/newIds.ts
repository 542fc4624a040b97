/*
 * Copies fields and types for a project and makes its records name the copies. `copyFields` and
 * `copyTypes` note each old id with its new one in the maps from `newIds`. `takeNewIds` then goes
 * through the types, cards, groups, stream, forms and views of the project and replaces the ids
 * found there. The maps must be filled before that, as an id missing from them stays as it is.
 * Records are changed in place.
 */
import type { Attribute, GroupBySpec } from '../../src/services/records.ts'
import type { ActionOptions } from '../cards/rules/automations.ts'
import { settleLabels } from '../cards/rules/labels.ts'
import type { SharedType } from '../cards/types.ts'
import { db, type StoredProject, type StoredView } from '../db.ts'
import { changeForm } from './requestForms.ts'

/** What copied records are called now. */
export class NewIds extends Map<unknown, number> {
  /** The new id, or the old one of what was not copied. */
  readonly of = <Id>(id: Id): Id | number => this.get(id) ?? id
}

/**
 * One map for each kind, so that field 5 and model 5 are not mistaken for each other. No function
 * here fills `forms`: views keep their form ids unless the caller has noted new ones.
 */
export const newIds = () => ({
  fields: new NewIds(),
  models: new NewIds(),
  types: new NewIds(),
  logTypes: new NewIds(),
  groups: new NewIds(),
  forms: new NewIds(),
})

type Ids = ReturnType<typeof newIds>

export const copyFields = (fields: Attribute[], ids: Ids): Attribute[] =>
  fields.map((field) => {
    // Fields lie within their holders and not in a table, so a row in `fieldIds` supplies the
    // number. The clone is deep, so later changes to the copy don't reach the original.
    const { id } = db.fieldIds.insert({})
    ids.fields.set(field.id, id)
    return { ...structuredClone(field), id }
  })

/**
 * The little that `copyTypes` needs of a table, so that models, log types and contexts can share
 * one function.
 */
interface Types<Type> {
  where(test: (type: Type) => boolean): Type[]
  insert(type: Omit<Type, 'id'>): Type
}

/** Of the types that `source` uses, `project` gets some for itself alone. It uses the others, too. */
export function copyTypes(
  source: StoredProject,
  project: StoredProject,
  ids: Ids,
  isCopied: (type: SharedType) => boolean,
): void {
  function take<Type extends SharedType & { attributes?: Attribute[] }>(
    table: Types<Type>,
    copied: NewIds,
    isTaken: (type: Type) => boolean = isCopied,
  ): void {
    for (const type of table.where(({ used_by }) => used_by.includes(source.id))) {
      // Say source 1 and project 7 both use a type. If it isn't copied, it ends with `[1, 7]`, 7
      // being listed once; if it is, the original keeps `[1]` and the copy gets `[7]`.
      const others = type.used_by.filter((id) => id !== project.id)
      if (!isTaken(type)) {
        type.used_by = [...others, project.id]
        continue
      }
      type.used_by = others
      const copy = table.insert({
        ...structuredClone(type),
        used_by: [project.id],
        is_project_specific: true,
      })
      copied.set(type.id, copy.id)
      // The clone still has the field ids of the original. This gives it new ones and notes them
      // in `ids.fields`.
      if (copy.attributes) copy.attributes = copyFields(copy.attributes, ids)
    }
  }
  // Models and log types come before contexts, because copying them fills `ids.fields`, which
  // decides below whether the context of a field is copied.
  take(db.models, ids.models)
  take(db.logTypes, ids.logTypes)
  // Choices go with their field.
  take(db.groupTypes, ids.types, (type) =>
    type.attribute_id ? ids.fields.has(type.attribute_id) : isCopied(type),
  )
  // Groups without a parent go with their context. If context 3 became 9, each of its groups is
  // inserted again under 9 and its new id noted; groups with a parent are not touched here.
  for (const group of db.groups.where(({ parent_id }) => parent_id === undefined)) {
    const type_id = ids.types.get(group.type_id)
    if (type_id) ids.groups.set(group.id, db.groups.insert({ ...group, type_id }).id)
  }
}

/** All that belongs to the project names the copies from now on. */
export function takeNewIds(project: StoredProject, ids: Ids): void {
  const { fields, models, types, logTypes, groups } = ids
  const isOfIt = ({ project_id }: { project_id?: unknown }) => project_id === project.id
  // Shared types serve other projects as well, so only those made for this project are rewritten.
  const isOwn = ({ used_by, is_project_specific }: SharedType) =>
    !!is_project_specific && used_by.includes(project.id)
  const ownModels = db.models.where(isOwn)
  const ownTypes = db.groupTypes.where(isOwn)
  const ownLogTypes = db.logTypes.where(isOwn)
  const cards = db.cards.where(isOfIt)

  // The copies were cloned together with the owner of their originals.
  for (const type of [...ownModels, ...ownTypes, ...ownLogTypes]) type.owner = project.owner
  // `of` hands back null and undefined as they came, so references that aren't set need no test,
  // here or below.
  for (const type of ownTypes) type.attribute_id = fields.of(type.attribute_id)
  for (const model of ownModels) {
    model.extends_id = models.of(model.extends_id)
    model.children_default_model_id = models.of(model.children_default_model_id)
  }
  const ownFields = [project, ...ownModels, ...ownLogTypes].flatMap(({ attributes }) => attributes)
  // Cards can have fields of their own, and those may name a copied context just like the fields
  // of the project and its types.
  for (const field of [...ownFields, ...cards.flatMap(({ self_attributes = [] }) => self_attributes)])
    field.group_type_id = types.of(field.group_type_id)
  project.pii_identifier_attribute_id = fields.of(project.pii_identifier_attribute_id)
  project.default_child_card_model_id = models.of(project.default_child_card_model_id)

  for (const card of cards) {
    card.model_id = models.of(card.model_id)
    card.default_child_card_model_id = models.of(card.default_child_card_model_id)
    card.state_alias_id = groups.of(card.state_alias_id)
    card.sender_field_id = fields.of(card.sender_field_id)
    for (const value of card.attributes) value.id = fields.of(value.id)
    // A membership names both the group and its context, and the two have to change together.
    card.groups = card.groups.map((member) => ({
      ...member,
      id: groups.of(member.id),
      type_id: types.of(member.type_id),
    }))
  }
  const cardIds = new Set<unknown>(cards.map(({ id }) => id))
  // Groups of its contexts may have no parent card, so looking for the parent alone would miss
  // them.
  const isItsGroup = ({ parent_id, type_id }: { parent_id?: unknown; type_id: unknown }) =>
    cardIds.has(parent_id) || ownTypes.some(({ id }) => id === type_id)
  for (const group of db.groups.where(isItsGroup)) {
    group.type_id = types.of(group.type_id)
    group.default_card_model_id = models.of(group.default_card_model_id)
    group.auto_assign_user = fields.of(group.auto_assign_user)
    group.owner = project.owner
    // The options of an action may point at another group, which can have been copied too.
    for (const { options } of db.groupActions.where(({ group_id }) => group_id === group.id)) {
      const target = (options as ActionOptions).group
      if (target) target.id = groups.of(target.id)
    }
  }
  // Past groups are changed as well, or the history of a card would name groups other than those
  // it is in now.
  for (const { group } of db.stays.where(({ card_id }) => cardIds.has(card_id)))
    group.id = groups.of(group.id)
  // `of` is an arrow function tied to its map, so it can be handed to `map` as it is.
  for (const task of db.recurringCards.where(isOfIt)) task.groups = task.groups.map(groups.of)
  for (const reminder of db.reminders.where(({ card_id }) => cardIds.has(card_id)))
    reminder.attribute_id = fields.of(reminder.attribute_id)
  for (const log of db.stream.where(isOfIt)) {
    if (log.stream_type !== 'log') continue
    log.type_id = logTypes.of(log.type_id)
    for (const value of log.attributes) value.id = fields.of(value.id)
  }

  for (const form of db.requestForms.where(isOfIt)) {
    form.owner = project.owner
    // The stored form holds records where `changeForm` takes ids, so tracking groups and fields
    // are reduced to their ids on the way.
    changeForm(form, {
      card_model_id: models.of(form.card_model_id),
      add_card_to_group_id: groups.of(form.add_card_to_group_id),
      tracking_group_type_id: types.of(form.tracking_group_type_id),
      tracking_group_ids: form.tracking_groups.map(({ id }) => groups.of(id)),
      fields: form.fields.map((field) => ({ ...field, attribute_id: fields.of(field.attribute?.id) })),
    })
  }
  for (const view of db.views.where(isOfIt)) Object.assign(view, viewWith(view, ids))
  settleLabels()
}

/** Views name records by ids in many places, also in the widgets of dashboards. */
function viewWith(view: StoredView, { fields, types, logTypes, forms }: Ids): StoredView {
  // Keys that hold an id or a list of ids, at whatever depth of the view they stand.
  const namedBy: Record<string, NewIds> = {
    formId: forms,
    requestFormId: forms,
    logsTypeId: logTypes,
    log_type_id: logTypes,
    group_type_id: types,
    group_by_attribute_id: fields,
    activeDatesAttrId: fields,
    active_date_attr_ids: fields,
  }
  // Here the kind is written next to the id, in an object or in a text.
  const kinds: Record<string, NewIds> = { attribute: fields, group_type: types }

  // The function is called for each value from the innermost outwards, so nested widgets need no
  // walk of their own, and an object arrives with its parts already changed.
  return JSON.parse(JSON.stringify(view), (key: string, value: unknown) => {
    if (key in namedBy) return Array.isArray(value) ? value.map(namedBy[key].of) : namedBy[key].of(value)
    // Cards are ordered by a field, or by a context, which has a minus before its id.
    if (/_order$|^order_by$/.test(key) && value) {
      const order = value as { value: unknown }
      // If context 4 became 9, -4 turns into -9. A name such as `title` gives NaN, which is not
      // below zero, and comes back from `fields.of` unchanged.
      const by = Number(order.value)
      return { ...order, value: by < 0 ? -types.of(-by) : fields.of(order.value) }
    }
    // Charts are grouped by a text such as "attribute:12".
    const [, kind, id] = (typeof value === 'string' && /^(attribute|group_type):(\d+)$/.exec(value)) || []
    // If field 12 became 30, `attribute:12` turns into `attribute:30`.
    if (kind) return `${kind}:${kinds[kind].of(Number(id))}`
    const spec = value as GroupBySpec | null
    return spec?.type && spec.type in kinds ? { ...spec, id: kinds[spec.type].of(spec.id) } : value
  }) as StoredView
}
