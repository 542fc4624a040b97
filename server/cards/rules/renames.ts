/*
 * Keeps stored texts pointing at the same fields, types, contexts and groups when a change gives
 * these another name. `followNames` lists the named things of each project, runs the change, lists
 * them again and turns the difference into renamings. Wrapped in a `Names`, these are applied in
 * place to formulas, rules, templates and views, and most rewriters report whether anything
 * differed, so that rooms are told only then. Each text gets the renamings of the projects it is
 * read in: one project, or all that use an organisation's fields or a card type.
 */
import type { Attribute } from '../../../src/services/records.ts'
import { type Named, renamed, type Renaming, renamingsBetween } from '../../../src/app/common/vql/renamed.ts'
import { nameNow, renamedView } from '../../../src/app/common/vql/renamedView.ts'
import { db, type StoredGroup, type StoredProject } from '../../db.ts'
import { openProjects } from '../../projects/answers.ts'
import { announceView } from '../../projects/views.ts'
import { push } from '../../push.ts'
import { projectsUsing, type SharedType } from '../types.ts'
import type { ActionOptions } from './automations.ts'
import { baseFields, modelChain, projectsWithFieldsOf } from './fields.ts'

/**
 * A context can be shared by several projects, so its groups are narrowed to those without a
 * parent card and those under a card of this project.
 */
function groupsOf(project: StoredProject): StoredGroup[] {
  const types = db.groupTypes.where(({ used_by }) => used_by.includes(project.id)).map(({ id }) => id)
  const isHere = (parentId: unknown) =>
    parentId === undefined || db.cards.get(Number(parentId))?.project_id === project.id
  return db.groups.where(({ type_id, parent_id }) => types.includes(Number(type_id)) && isHere(parent_id))
}

/** What texts can name in the project. */
function thingsIn(project: StoredProject): Named[] {
  const isUsed = ({ used_by }: SharedType) => used_by.includes(project.id)
  // `part` tells fields of one name apart: a card type's fields carry its numeric id, a card's own
  // fields a text such as `card 7`, which cannot be mistaken for type 7, and base fields nothing.
  const named = (kind: Named['kind'], records: readonly { id: number; name: string }[], part?: unknown) =>
    records.map(({ id, name }): Named => ({ kind, id, name, project: project.id, part }))
  const models = db.models.where(isUsed)
  return [
    ...named('field', baseFields(project)),
    ...models.flatMap(({ id, attributes }) => named('field', attributes, id)),
    ...db.cards
      .where(({ project_id, self_attributes }) => project_id === project.id && !!self_attributes)
      .flatMap(({ id, self_attributes }) => named('field', self_attributes!, `card ${id}`)),
    ...named('type', models),
    ...named('context', db.groupTypes.where(isUsed)),
    ...groupsOf(project).map(({ id, title, type_id, parent_id }): Named => {
      const of = db.groupTypes.need(type_id).name
      return { kind: 'group', id, name: title, of, project: project.id, part: parent_id }
    }),
  ]
}

/** The present names in all that is stored by name. */
class Names {
  constructor(private readonly renamings: Renaming[]) {}

  /**
   * An arrow function held in a field keeps its `this` when taken off the object, as
   * `rewriteFields` does by destructuring and the export templates do by passing `names.name` to
   * `map`.
   */
  readonly query = (text: string): string => renamed(text, this.renamings)

  /** Of a field or context. */
  readonly name = (name: string): string => nameNow(name, this.renamings)

  /**
   * With Client renamed to Customer, `Dear {{Client}}` becomes `Dear {{Customer}}`. The
   * replacement is a function, so a `$` in a name is put in literally.
   */
  markers(text: string): string {
    return text.replace(/\{\{([^{}\n]+)\}\}/g, (_written, name: string) => `{{${this.name(name)}}}`)
  }
}

/** Changes a record where that makes a difference, and answers whether it did. */
function rewrite<Stored extends object>(record: Stored, changes: Partial<Stored>): boolean {
  // The record is changed in place, so its former content has to be kept as text for the
  // comparison.
  const before = JSON.stringify(record)
  Object.assign(record, changes)
  return JSON.stringify(record) !== before
}

/** Formulas, and the searches by which fields find cards. */
function rewriteFields(fields: Attribute[], { query }: Names): boolean {
  // `map` visits every field, whereas `some` would stop at the first change and leave the rest
  // with old names.
  const changed = fields.map((field) => {
    // Works on a copy: if the field's own options were edited here, `rewrite` would compare the
    // new text with itself and report no change.
    const options = { ...field.options }
    for (const key of ['query', 'search']) {
      const text = options[key]
      if (typeof text === 'string') options[key] = query(text)
    }
    // A field without options is left alone and does not gain an empty object.
    return !!field.options && rewrite(field, { options })
  })
  return changed.includes(true)
}

function rewriteProject(project: StoredProject, names: Names): void {
  const isOfIt = ({ project_id }: { project_id?: number }) => project_id === project.id
  if (rewriteFields(project.attributes, names)) push.toRoom(project, 'project_updated')
  for (const group of groupsOf(project)) {
    const rule = group.validation_rule
    const isChanged = !!rule && rewrite(group, { validation_rule: names.query(rule) })
    const actions = db.groupActions.where(({ group_id }) => group_id === group.id)
    const changed = actions.map((action) => {
      const { attr } = action.options as ActionOptions
      if (!attr) return false
      return rewrite(action, {
        options: { ...action.options, attr: { ...attr, name: names.name(attr.name) } },
      })
    })
    // One message per group, however many of its actions changed. A group without a parent card is
    // announced under the project's top-level card.
    if (isChanged || changed.includes(true))
      push.toRoom(project, 'group_updated', [group.parent_id ?? project.top_level_card_id, group.id])
  }
  for (const template of db.emailTemplates.where(isOfIt))
    rewrite(template, { subject: names.markers(template.subject), body: names.markers(template.body) })
  for (const template of db.exportTemplates.where(isOfIt))
    rewrite(template, { attributes: template.attributes.map(names.name) })
}

/**
 * Formulas, filters and automations name what they are about. They go on meaning the same after `change` gave it
 * another name.
 */
export function followNames<Answer>(change: () => Answer): Answer {
  const projects = db.projects.all()
  // The names are copied out of the records, so the first snapshot keeps the old ones even though
  // the change edits those records in place.
  const snapshot = () => new Map(projects.map((project) => [project, thingsIn(project)]))
  const former = snapshot()
  // The change has to be finished when it returns, since the second snapshot follows at once. If
  // it throws, no text is rewritten.
  const answer = change()
  const next = snapshot()

  /** For a text that is read in all these projects. */
  function renamingsIn(reach: StoredProject[], isMeant: (thing: Named) => boolean = () => true): Renaming[] {
    const [before, after] = [former, next].map((all) =>
      reach.flatMap((project) => all.get(project)!).filter(isMeant),
    )
    return renamingsBetween(before, after)
  }
  for (const project of projects) {
    const renamings = renamingsIn([project])
    if (renamings.length) rewriteProject(project, new Names(renamings))
    // Formulas may name the type of their card.
    if (renamings.some(({ kind }) => kind === 'type'))
      push.toRoom(project, 'project_formula_recomputed', null)
  }
  for (const org of db.orgs.all()) {
    const users = projectsWithFieldsOf(org)
    if (rewriteFields(org.attributes, new Names(renamingsIn(users))))
      for (const project of users) push.toRoom(project, 'project_updated')
  }
  for (const model of db.models.all()) {
    const users = projectsUsing(model)
    // Two card types may have fields of one name. A formula means the one of its own cards.
    const parts: unknown[] = [undefined, ...modelChain(model).map(({ id }) => id)]
    // Base fields have no `part`, but neither have types and contexts, hence the check of the
    // kind.
    const own = renamingsIn(users, ({ kind, part }) => kind === 'field' && parts.includes(part))
    // Renamings of the fields that this type's own cards have come ahead of those from everywhere
    // in the projects.
    if (rewriteFields(model.attributes, new Names([...own, ...renamingsIn(users)])))
      for (const project of users) push.toRoom(project, 'model_updated', model.id)
  }
  for (const view of db.views.all()) {
    const project = db.projects.get(view.project_id)
    // A view outside any project is read across all projects open to its creator.
    const renamings = renamingsIn(project ? [project] : openProjects(db.users.need(view.created_by)))
    if (renamings.length && rewrite(view, renamedView(view, new Names(renamings))))
      announceView('view_updated', view)
  }
  return answer
}
