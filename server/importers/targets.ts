/*
 * Turns a mapping sent with an import into checked targets, and finds the contexts, groups, fields
 * and card types that these name. `readMapping` runs before a workspace is made, so a bad mapping
 * is refused without leaving anything behind. The `find` functions only look, while the `For`
 * functions create what is not there. As they look by name first, a name that comes up again in
 * later rows leads to the same record.
 */
import type { Attribute, CardGroupType, FieldTypeName } from '../../src/services/records.ts'
import { Params } from '../call.ts'
import { insertModel } from '../cards/models.ts'
import { createField } from '../cards/rules/definitions.ts'
import { projectFields } from '../cards/rules/fields.ts'
import { insertGroup } from '../cards/rules/groups.ts'
import { isInReach } from '../cards/rules/membership.ts'
import { db, type StoredCard, type StoredGroup, type StoredProject, type StoredUser } from '../db.ts'
import { badRequest } from '../refusal.ts'
import { isSameName } from './cellValues.ts'

const kinds = ['ignore', 'title', 'comment', 'children', 'model', 'ref', 'context', 'attribute'] as const

/** What becomes of one column. */
export interface Target {
  /**
   * Counted from 0, as in the header row.
   */
  column: number
  type: (typeof kinds)[number]
  name: string
  attr_type: FieldTypeName
}

export function readMapping(mapping: Record<string, unknown>, columnCount: number): Target[] {
  return Object.keys(mapping).map((key) => {
    const sent = new Params(new Params(mapping).object(key))
    const column = Number(key)
    const type = kinds.find((kind) => kind === sent.value('type'))
    const name = sent.optionalText('name')?.trim() ?? ''
    // The range is tested in the negative on purpose: a key that is no number becomes NaN, which
    // fails both comparisons and is refused. With three columns, 0 to 2 are accepted.
    if (!type || !(column >= 0 && column < columnCount)) throw badRequest('The mapping does not fit the file')
    if (!name && (type === 'context' || type === 'attribute'))
      throw badRequest('Missing name for a new field')
    return { column, type, name, attr_type: (sent.optionalText('attr_type') ?? 'text') as FieldTypeName }
  })
}

/**
 * Group types with an `attribute_id` are passed over, so a field of the same name is not taken for
 * a context.
 */
export const findContext = (project: StoredProject, name: string) =>
  db.groupTypes.first(
    (type) => type.used_by.includes(project.id) && !type.attribute_id && isSameName(type.name, name),
  )

export const contextFor = (project: StoredProject, name: string): CardGroupType =>
  findContext(project, name) ??
  db.groupTypes.insert({
    name,
    singular_name: null,
    plural_name: null,
    description: null,
    icon: null,
    one_group_per_card: false,
    auto_random_color: true,
    auto_assign_period: null,
    scope: 'project',
    used_by: [project.id],
    is_project_specific: true,
    owner: project.owner,
    attribute_id: null,
  })

/** Several card types may each have a field of the name. */
export function fieldsFor(
  project: StoredProject,
  { name, attr_type }: Target,
  user: StoredUser,
): Attribute[] {
  // Returns every match, so the caller has to pick the one that suits a card. A field is created
  // among the workspace's own attributes only if no match exists.
  const named = projectFields(project).filter((field) => isSameName(field.name, name))
  const home = { owner: project.owner, projects: [project], user }
  return named.length ? named : [createField({ name, type: attr_type }, project.attributes, home)]
}

export const findGroup = (type: CardGroupType, title: string, board: StoredCard): StoredGroup | undefined =>
  db.groups.first(
    (group) => group.type_id === type.id && isSameName(group.title, title) && isInReach(group, board),
  )

/**
 * A new group belongs to the board if the type has the scope `card`, and to `home` otherwise.
 */
export const groupFor = (
  type: CardGroupType,
  title: string,
  board: StoredCard,
  home: StoredCard,
): StoredGroup =>
  findGroup(type, title, board) ?? insertGroup(type, type.scope === 'card' ? board : home, { title })

export const modelFor = (project: StoredProject, name: string) =>
  db.models.first((model) => model.used_by.includes(project.id) && isSameName(model.name, name)) ??
  insertModel({ name, owner: project.owner, used_by: [project.id] })
