import type { Attribute } from '../../../src/services/records.ts'
import { renamed, type Renaming } from '../../../src/app/common/vql/renamed.ts'
import { nameNow, renamedView } from '../../../src/app/common/vql/renamedView.ts'
import { db, type StoredGroup, type StoredProject } from '../../db.ts'
import { openProjects } from '../../projects/answers.ts'
import { announceView } from '../../projects/views.ts'
import { push } from '../../push.ts'
import { plainName } from '../../vql/subject.ts'
import { builtinFields } from '../../vql/vocabulary.ts'
import type { ActionOptions } from './automations.ts'
import { baseFields, modelChain, projectFields } from './fields.ts'

const contextsOf = ({ id }: StoredProject) => db.groupTypes.where(({ used_by }) => used_by.includes(id))

function groupsOf(project: StoredProject): StoredGroup[] {
  const types = contextsOf(project).map(({ id }) => id)
  const isHere = (parentId: unknown) =>
    parentId === undefined || db.cards.get(Number(parentId))?.project_id === project.id
  return db.groups.where(({ type_id, parent_id }) => types.includes(Number(type_id)) && isHere(parent_id))
}

/** Whether something else in the project still has the former name. Texts then go on meaning that. */
function isStillThere({ kind, from, of }: Renaming, project: StoredProject): boolean {
  const names = {
    field: () => projectFields(project).map(({ name }) => name),
    context: () => contextsOf(project).map(({ name }) => name),
    group: () =>
      groupsOf(project)
        .filter(({ type_id }) => db.groupTypes.get(type_id)?.name === of)
        .map(({ title }) => title),
    type: () => db.models.where(({ used_by }) => used_by.includes(project.id)).map(({ name }) => name),
  }
  return names[kind]().includes(from)
}

/** The present names in all that is stored by name. */
class Names {
  private readonly inQueries: Renaming[]

  constructor(private readonly renamings: Renaming[]) {
    const isBuiltin = (field: string) =>
      builtinFields.some(({ name }) => plainName(name) === plainName(field))
    this.inQueries = renamings.filter(({ kind, from }) => kind !== 'field' || !isBuiltin(from))
  }

  readonly query = (text: string): string => renamed(text, this.inQueries)

  /** Of a field or context. */
  readonly name = (name: string): string => nameNow(name, this.renamings)

  markers(text: string): string {
    return text.replace(/\{\{([^{}\n]+)\}\}/g, (_written, name: string) => `{{${this.name(name)}}}`)
  }
}

/** Changes a record where that makes a difference, and answers whether it did. */
function rewrite<Stored extends object>(record: Stored, changes: Partial<Stored>): boolean {
  const before = JSON.stringify(record)
  Object.assign(record, changes)
  return JSON.stringify(record) !== before
}

/** Formulas, and the searches by which fields find cards. */
function rewriteFields(fields: Attribute[], { query }: Names): boolean {
  const changed = fields.map((field) => {
    const options = { ...field.options }
    for (const key of ['query', 'search']) {
      const text = options[key]
      if (typeof text === 'string') options[key] = query(text)
    }
    return !!field.options && rewrite(field, { options })
  })
  return changed.includes(true)
}

function rewriteProject(project: StoredProject, names: Names): void {
  const isOfIt = ({ project_id }: { project_id?: number }) => project_id === project.id
  if (rewriteFields(baseFields(project), names)) push.toRoom(project, 'project_updated')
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
    if (isChanged || changed.includes(true))
      push.toRoom(project, 'group_updated', [group.parent_id ?? project.top_level_card_id, group.id])
  }
  for (const template of db.emailTemplates.where(isOfIt))
    rewrite(template, { subject: names.markers(template.subject), body: names.markers(template.body) })
  for (const template of db.exportTemplates.where(isOfIt))
    rewrite(template, { attributes: template.attributes.map(names.name) })
}

/** Two card types may have fields of one name. A formula means the one of its own cards. */
function rewriteModels(project: StoredProject, renamings: Renaming[], lost: Renaming[]): void {
  for (const model of db.models.where(({ used_by }) => used_by.includes(project.id))) {
    const fields = [...baseFields(project), ...modelChain(model).flatMap(({ attributes }) => attributes)]
    const has = (field: string) => fields.some(({ name }) => name === field)
    const isOwn = ({ kind, from, to }: Renaming) => kind === 'field' && has(to) && !has(from)
    const names = new Names(renamings.filter((one) => lost.includes(one) || isOwn(one)))
    if (rewriteFields(model.attributes, names)) push.toRoom(project, 'model_updated', model.id)
  }
}

/**
 * Formulas, filters and automations name what they are about. They go on meaning the same after it got another name,
 * unless something else is called so.
 */
export function followNames(projects: StoredProject[], renamings: Renaming[]): void {
  if (!renamings.length) return
  const lostIn = (...reach: StoredProject[]) =>
    renamings.filter((one) => !reach.some((project) => isStillThere(one, project)))
  for (const project of projects) {
    const lost = lostIn(project)
    if (lost.length) rewriteProject(project, new Names(lost))
    rewriteModels(project, renamings, lost)
  }
  for (const view of db.views.all()) {
    const project = db.projects.get(view.project_id)
    const reach = project ? [project] : openProjects(db.users.need(view.created_by))
    const lost = reach.some((one) => projects.includes(one)) ? lostIn(...reach) : []
    if (lost.length && rewrite(view, renamedView(view, new Names(lost)))) announceView('view_updated', view)
  }
  // Formulas may name the type of their card.
  if (renamings.some(({ kind }) => kind === 'type'))
    for (const project of projects) push.toRoom(project, 'project_formula_recomputed', null)
}
