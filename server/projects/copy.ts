import type { Attribute, CardGroupMembership, OwnerRef } from '../../src/services/records.ts'
import type { ActionOptions } from '../cards/rules/automations.ts'
import { copiedValues } from '../cards/rules/copies.ts'
import { recount } from '../cards/rules/counters.ts'
import { topCardOf } from '../cards/rules/tree.ts'
import { db, now, secretKey, type StoredProject, type StoredUser } from '../db.ts'
import { copyForms, copyViews, Renamed } from './copyViews.ts'
import { createProject, projectSlug } from './create.ts'
import { ownedBy } from '../ownedBy.ts'

interface Target {
  owner: OwnerRef
  team_id: number | null
  title?: string
  withCards: boolean
}

/**
 * Copies a project: boards, groups, contexts, card types, log categories, fields, forms and shared views, and perhaps
 * the cards. Types that the new owner cannot use with the old project are copied for the new one alone.
 */
export function copyProject(source: StoredProject, target: Target, user: StoredUser): StoredProject {
  const { owner, team_id, title = source.title, withCards } = target
  const sameOwner = ownedBy(owner)(source)
  const copy = createProject(user, {
    ...source,
    title,
    slug: projectSlug(title),
    push_id: secretKey(),
    owner,
    team_id,
    created_by: user.id,
    created_at: now(),
    last_activity_at: now(),
    status: null,
    is_template: false,
    is_archived: false,
    include_in_template_library: false,
    ...(sameOwner ? {} : { default_org_member_role_id: null, public_role_id: null, is_public: false }),
  })

  const fields = new Renamed()
  const copyFields = (attributes: Attribute[]): Attribute[] =>
    attributes.map((attribute) => {
      const { id } = db.fieldIds.insert({})
      fields.set(attribute.id, id)
      return { ...structuredClone(attribute), id }
    })
  copy.attributes = copyFields(source.attributes)

  const models = new Renamed()
  const isShared = (type: { is_project_specific?: boolean }) => sameOwner && !type.is_project_specific
  for (const model of db.models.where(({ used_by }) => used_by.includes(source.id))) {
    if (isShared(model)) model.used_by.push(copy.id)
    else {
      const attributes = copyFields(model.attributes)
      const changes = { attributes, used_by: [copy.id], is_project_specific: true, owner }
      models.set(model.id, db.models.insert({ ...structuredClone(model), ...changes }).id)
    }
  }
  for (const id of models.values()) {
    const model = db.models.need(id)
    model.extends_id = models.of(model.extends_id)
    model.children_default_model_id = models.of(model.children_default_model_id)
  }

  copy.pii_identifier_attribute_id = fields.of(copy.pii_identifier_attribute_id)
  copy.default_child_card_model_id = models.of(copy.default_child_card_model_id)
  topCardOf(copy).default_child_card_model_id = copy.default_child_card_model_id

  const logTypes = new Renamed()
  for (const type of db.logTypes.where(({ used_by }) => used_by.includes(source.id))) {
    if (isShared(type)) type.used_by.push(copy.id)
    else {
      const attributes = copyFields(type.attributes)
      const changes = { attributes, used_by: [copy.id], is_project_specific: true, owner }
      logTypes.set(type.id, db.logTypes.insert({ ...type, ...changes }).id)
    }
  }

  const originals = db.cards
    .where(({ project_id, parent_id }) => project_id === source.id && parent_id !== null)
    .filter(({ board_created }) => withCards || board_created)
    .sort((a, b) => a.ref - b.ref)
  /** Of single cards. */
  const ownFields = new Map(
    originals.map(({ id, self_attributes }) => [id, self_attributes && copyFields(self_attributes)]),
  )

  const types = new Renamed()
  for (const type of db.groupTypes.where(({ used_by }) => used_by.includes(source.id))) {
    if (isShared(type)) type.used_by.push(copy.id)
    else {
      const attribute_id = fields.of(type.attribute_id)
      const changes = { attribute_id, used_by: [copy.id], is_project_specific: true, owner }
      types.set(type.id, db.groupTypes.insert({ ...type, ...changes }).id)
    }
  }
  const modelFields = [...models.values()].map((id) => db.models.need(id).attributes)
  for (const attribute of [copy.attributes, ...modelFields, ...ownFields.values()].flat())
    if (attribute) attribute.group_type_id = types.of(attribute.group_type_id)

  const cards = new Renamed([[source.top_level_card_id, Number(copy.top_level_card_id)]])
  for (const card of originals) {
    const changes = {
      project_id: copy.id,
      self_attributes: ownFields.get(card.id),
      attributes: copiedValues(card),
      from_request: null,
      share_token: null,
      nb_comments: 0,
    }
    cards.set(card.id, db.cards.insert({ ...structuredClone(card), ...changes }).id)
  }

  const groups = new Renamed()
  for (const group of db.groups.where(({ parent_id }) => cards.has(parent_id))) {
    const changes = {
      parent_id: cards.of(group.parent_id),
      type_id: types.of(group.type_id),
      default_card_model_id: models.of(group.default_card_model_id),
      auto_assign_user: fields.of(group.auto_assign_user),
      owner,
    }
    groups.set(group.id, db.groups.insert({ ...group, ...changes }).id)
  }

  const templates = new Renamed()
  for (const template of db.emailTemplates.where(({ project_id }) => project_id === source.id)) {
    templates.set(template.id, db.emailTemplates.insert({ ...template, project_id: copy.id }).id)
  }
  for (const action of db.groupActions.where(({ group_id }) => groups.has(group_id))) {
    const copied = structuredClone(action)
    const { group, template } = copied.options as ActionOptions
    if (group) group.id = groups.of(group.id)
    if (template) template.id = templates.of(template.id)
    db.groupActions.insert({ ...copied, group_id: groups.of(action.group_id) })
  }

  const stays = ({ id }: CardGroupMembership) => groups.has(id) || sameOwner
  for (const { id: oldId } of originals) {
    const card = db.cards.need(cards.get(oldId))
    card.parent_id = cards.get(card.parent_id) ?? Number(copy.top_level_card_id)
    card.link_id = cards.of(card.link_id)
    card.model_id = models.of(card.model_id)
    card.default_child_card_model_id = models.of(card.default_child_card_model_id)
    card.state_alias_id = groups.of(card.state_alias_id)
    for (const field of card.attributes) {
      field.id = fields.of(field.id)
      if (field.type === 'card') field.value = cards.of(field.value)
      if (field.type === 'relationships') field.value = (field.value as number[]).map((id) => cards.of(id))
    }
    card.groups = card.groups
      .filter(stays)
      .map((member) => ({ ...member, id: groups.of(member.id), type_id: types.of(member.type_id) }))
  }

  const renamed = { fields, models, types, logTypes, cards, groups }
  copyViews(source, copy, { ...renamed, forms: copyForms(source, copy, renamed) })
  recount()
  return copy
}
