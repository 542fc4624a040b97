import type { Attribute, GroupBySpec } from '../../../src/services/records.ts'
import { renamed, type Renaming } from '../../../src/app/common/vql/renamed.ts'
import { db, type StoredGroup, type StoredProject, type StoredView } from '../../db.ts'
import { openProjects } from '../../projects/answers.ts'
import { announceView } from '../../projects/views.ts'
import { push } from '../../push.ts'
import { plainName } from '../../vql/subject.ts'
import { builtinFields } from '../../vql/vocabulary.ts'
import type { ActionOptions } from './automations.ts'
import { baseFields, projectFields } from './fields.ts'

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
    choice: () =>
      projectFields(project)
        .filter(({ name }) => name === of)
        .flatMap(({ options }) => options?.items ?? []),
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
  readonly name = (name: string): string =>
    this.renamings.find(({ kind, from }) => (kind === 'field' || kind === 'context') && from === name)?.to ??
    name

  choice(text: unknown, field: string): unknown {
    const isIt = ({ kind, from, of }: Renaming) => kind === 'choice' && from === text && of === field
    return this.renamings.find(isIt)?.to ?? text
  }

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

/** Views name things in many places, also in the widgets of dashboards. */
function rewriteView(view: StoredView, { query, name }: Names): void {
  const queries = ['filter', 'query', 'value_query', 'total_query']
  const changes = JSON.parse(JSON.stringify(view), (key, value: unknown) => {
    if (typeof value === 'string' && queries.includes(key)) return query(value)
    if (typeof value === 'string' && key === 'group_by')
      return value.replace(/(?<=^name:).+/s, (field) => name(field))
    if (Array.isArray(value) && key === 'visible_attributes') return (value as string[]).map(name)
    if (value && key === 'columnWidths')
      return Object.fromEntries(
        Object.entries(value).map(([field, width]) => [name(field), width as unknown]),
      )
    const spec = value as GroupBySpec | null
    return spec?.type === 'name' ? { ...spec, id: name(String(spec.id)) } : value
  }) as StoredView
  if (rewrite(view, changes)) announceView('view_updated', view)
}

function rewriteProject(project: StoredProject, names: Names): void {
  const isOfIt = ({ project_id }: { project_id?: number }) => project_id === project.id
  if (rewriteFields(baseFields(project), names)) push.toRoom(project, 'project_updated')
  for (const model of db.models.where(({ used_by }) => used_by.includes(project.id)))
    if (rewriteFields(model.attributes, names)) push.toRoom(project, 'model_updated', model.id)

  for (const group of groupsOf(project)) {
    const rule = group.validation_rule
    const isChanged = !!rule && rewrite(group, { validation_rule: names.query(rule) })
    const actions = db.groupActions.where(({ group_id }) => group_id === group.id)
    const changed = actions.map((action) => {
      const { attr } = action.options as ActionOptions
      if (!attr) return false
      const value = Array.isArray(attr.value)
        ? attr.value.map((item) => names.choice(item, attr.name))
        : names.choice(attr.value, attr.name)
      return rewrite(action, {
        options: { ...action.options, attr: { ...attr, name: names.name(attr.name), value } },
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

/**
 * Formulas, filters and automations name what they are about. They go on meaning the same after it got another name,
 * unless something else is called so.
 */
export function followNames(projects: StoredProject[], renamings: Renaming[]): void {
  const namesFor = (...reach: StoredProject[]) => {
    const lost = renamings.filter((one) => !reach.some((project) => isStillThere(one, project)))
    return lost.length ? new Names(lost) : null
  }
  for (const project of projects) {
    const names = namesFor(project)
    if (names) rewriteProject(project, names)
  }
  for (const view of db.views.all()) {
    const project = db.projects.get(view.project_id)
    const reach = project ? [project] : openProjects(db.users.need(view.created_by))
    const names = reach.some((one) => projects.includes(one)) ? namesFor(...reach) : null
    if (names) rewriteView(view, names)
  }
  // Cards hold their choices as texts.
  if (renamings.some(({ kind }) => kind === 'choice'))
    for (const project of projects) push.toRoom(project, 'project_formula_recomputed', null)
}
