/*
 * Answers the search routes: found cards, and the names, fields and groups by which they can be
 * filtered or grouped. The handlers first let projectsInScope turn the request's scopes into
 * projects that the sender may see. Card searches then collect the cards of those projects in a
 * stable order and filter them; the other lists read group types and fields directly. Results from
 * several projects are merged by name, since the same context or field may exist in many of them.
 */
import type { Card } from '../../src/services/records.ts'
import type { Call } from '../call.ts'
import { cardAnswer } from '../cards/answers.ts'
import { projectFields } from '../cards/rules/fields.ts'
import { fieldTypes } from '../cards/rules/fieldTypes/table.ts'
import { filterCards, valuesFor } from '../cards/rules/queries.ts'
import { inOrder } from '../cards/rules/tree.ts'
import { db, type StoredCard, type StoredProject } from '../db.ts'
import { orgIn } from '../organizations/answers.ts'
import { ownedBy } from '../ownedBy.ts'
import { membersOf, openProjects, projectAnswer } from '../projects/answers.ts'
import { badRequest } from '../refusal.ts'
import { isProjectMember } from '../rights.ts'
import { route } from '../routes.ts'
import { labelsOf } from './labels.ts'

type Test = (project: StoredProject) => boolean

/** "org:3 projects:4,7" or [["org", 3], ["projects", 4, 7]]. */
function readScopes(value: unknown): [string, number[]][] {
  if (typeof value === 'string') {
    return value
      .split(/\s+/)
      .filter((token) => token !== '')
      .map((token) => {
        // "projects:4,7" gives the kind "projects" and the ids 4 and 7. A token that does not
        // match leaves kind undefined and is refused.
        const [, kind, ids] = /^(\w+):([\d,]*)$/.exec(token) ?? []
        if (!kind) throw badRequest(`“${token}” is no place to search`)
        // Empty pieces are dropped before Number would turn them into 0, so "projects:4," means 4
        // alone and "org:" means no ids.
        return [kind, ids.split(',').filter(Boolean).map(Number)]
      })
  }
  // A missing value counts as no scopes, for which projectsInScope has its own rule.
  if (!Array.isArray(value)) return []
  return value.map((scope) => {
    const [kind, ...ids] = scope as [string, ...number[]]
    return [kind, ids]
  })
}

/**
 * The keys are the kinds of scope that a request may use. Each entry takes the ids and gives a
 * test for one project.
 */
const scopeTests: Record<string, (ids: number[], call: Call) => Test> = {
  // All workspaces of the sender's lists; of somebody else's, none.
  user: (ids, call) => () => ids.includes(call.user.id),
  // The type is compared as well, because a user and an organization can have the same id.
  org:
    (ids) =>
    ({ owner }) =>
      owner.type === 'org' && ids.includes(owner.id),
  projects:
    (ids) =>
    ({ id }) =>
      ids.includes(id),
  // Same test as "projects"; the difference is made in projectsInScope, where only "project" lets
  // in templates, archived projects and those the sender is no member of.
  project:
    (ids) =>
    ({ id }) =>
      ids.includes(id),
}

/** The projects that a request names, among those that its sender belongs to. By "project", any that they may open. */
export function projectsInScope(call: Call, whenNone: 'all' | 'none' = 'all'): StoredProject[] {
  const scopes = readScopes(call.value('filter_scopes'))
  const named = scopes.flatMap(([kind, ids]) => (kind === 'project' ? ids : []))
  // Starts from what the sender may open, so naming a project never widens their rights. A project
  // with a status is left out even when named.
  const own = openProjects(call.user).filter(
    (project) =>
      !project.status &&
      (named.includes(project.id) ||
        (!project.is_template && !project.is_archived && isProjectMember(call.user, project))),
  )
  if (!scopes.length) return whenNone === 'all' ? own : []
  const tests = scopes.map(([kind, ids]) => {
    // A plain lookup would also find inherited names such as "constructor", so only the table's
    // own keys count.
    if (!Object.hasOwn(scopeTests, kind)) throw badRequest(`“${kind}” is no place to search`)
    return scopeTests[kind](ids, call)
  })
  // Scopes add up: "org:3 projects:4,7" finds the projects of organization 3 and also 4 and 7.
  return own.filter((project) => tests.some((test) => test(project)))
}

function cardsOf(projects: StoredProject[]): StoredCard[] {
  // Remembers each project's position, so that cards sort by project first and by their place in
  // the tree within it.
  const places = new Map(projects.map(({ id }, index) => [id, index]))
  return db.cards
    .where(({ project_id, is_template, ref }) => places.has(project_id) && !is_template && ref !== 0)
    .sort((a, b) => places.get(a.project_id)! - places.get(b.project_id)! || inOrder(a, b))
}

/** Found cards bring their project along, so that lists across projects need no further request. */
function withProjects(call: Call, cards: StoredCard[]): Card[] {
  // Each project is put together once and shared by its cards: fifty cards from two projects need
  // two calls of projectFor.
  const projects = new Map<number, object>()
  const projectFor = (id: number) => {
    const isEnabled = ({ used_by }: { used_by: number[] }) => used_by.includes(id)
    const project = db.projects.need(id)
    return {
      ...projectAnswer(project, call.user),
      models: db.models.where(isEnabled),
      group_types: db.groupTypes.where(isEnabled),
      members: membersOf(project, call.user),
    }
  }
  return cards.map((card) => {
    if (!projects.has(card.project_id)) projects.set(card.project_id, projectFor(card.project_id))
    return { ...cardAnswer(card, call.user), project: projects.get(card.project_id) as Card['project'] }
  })
}

function search(call: Call, projects: StoredProject[]): unknown {
  const found = filterCards(cardsOf(projects), call.optionalText('filters'), call.user)
  // Ids come back complete, without paging. Cards are paged before their projects are added, so
  // only projects on that page are built.
  if (call.flag('only_ids')) return found.map(({ id }) => id)
  return withProjects(call, call.page(found, { limit: call.optionalNumber('limit') ?? Infinity }))
}

route('search.search', 'GET', (call) => search(call, projectsInScope(call)))

route('organizations.search', 'GET', (call) => {
  const org = orgIn(call)
  return search(call, projectsInScope(call).filter(ownedBy(org)))
})

/** Some fields, such as labels, hold their values as groups of a context of the same name. */
const groupTypesOf = ({ id }: StoredProject) => db.groupTypes.where(({ used_by }) => used_by.includes(id))

/**
 * Group types with an attribute_id hold the values of a field, so they are not listed as contexts
 * of their own.
 */
const contextsOf = (project: StoredProject) =>
  groupTypesOf(project).filter(({ attribute_id }) => !attribute_id)

/**
 * A group type can be used by several projects. Groups without a parent count for each of them,
 * while those under a card count only for that card's project.
 */
const groupsOf = (project: StoredProject, typeId: number) =>
  db.groups.where(
    (group) =>
      group.type_id === typeId &&
      !group.is_archived &&
      (group.parent_id === undefined || db.cards.get(group.parent_id)?.project_id === project.id),
  )

/** The names by which the found cards can be grouped, with what each is in every project that has it. */
route('search.list_group_by_possibilities', 'GET', (call) => {
  // Without scopes there is nothing to offer here, whereas the other routes then take all of the
  // sender's projects.
  const projects = projectsInScope(call, 'none')
  const found = filterCards(cardsOf(projects), call.optionalText('filter'), call.user)
  const inUse = new Set(found.map(({ project_id }) => project_id))
  const names = new Map<string, string[]>()
  const add = (name: string, type: string) => names.set(name, [...(names.get(name) ?? []), type])
  for (const project of projects.filter(({ id }) => inUse.has(id))) {
    for (const { name } of contextsOf(project)) add(name, 'context')
    const fields = projectFields(project).filter(({ type }) => fieldTypes[type]?.groupable)
    // The Map keeps one type per field name within a project, the last one. The same name in
    // another project adds a further entry to its types.
    for (const [name, type] of new Map(fields.map((field) => [field.name, field.type]))) add(name, type)
  }
  return [...names].map(([name, types]) => ({ name, types }))
})

route('search.list_group_by_groups', 'GET', (call) => {
  const projects = projectsInScope(call)
  const name = call.text('group_by')
  // Reads all group types, including those that contextsOf leaves out, since a field such as
  // Priority keeps its values there.
  const titles = projects.flatMap((project) =>
    groupTypesOf(project)
      .filter((type) => type.name === name)
      .flatMap((type) => groupsOf(project, type.id).map(({ title }) => title)),
  )
  const values = filterCards(cardsOf(projects), call.optionalText('filter'), call.user)
    .flatMap(valuesFor(call.user))
    .filter((field) => field.name === name)
    .flatMap(labelsOf)
  // The Set keeps the first place of each name: group titles lead, even those that no card uses,
  // and values only add what is missing.
  return [...new Set([...titles, ...values])]
})

/** Names in the order in which menus list them. */
route('search.list_filterable_fields', 'GET', (call) => {
  const projects = projectsInScope(call)
  const contexts = projects.flatMap((project) => contextsOf(project).map(({ name }) => [name, 'context']))
  const fields = projects.flatMap((project) =>
    projectFields(project)
      .filter(({ type }) => !fieldTypes[type]?.decorative)
      .map(({ name, type }) => [name, type]),
  )
  // Later entries win: a context replaces a field of the same name, and "type" is 'model' in the
  // end whatever came before.
  return Object.fromEntries([...fields, ...contexts, ['type', 'model']]) as object
})

route('search.list_groups', 'GET', (call) => {
  const groups = new Map<string, Set<string>>()
  for (const project of projectsInScope(call)) {
    for (const type of contextsOf(project)) {
      // Contexts of the same name in different projects share one Set, so a title they have in
      // common is listed once.
      const titles = groups.get(type.name) ?? new Set<string>()
      for (const { title } of groupsOf(project, type.id)) titles.add(title)
      groups.set(type.name, titles)
    }
  }
  return Object.fromEntries([...groups].map(([name, titles]) => [name, [...titles]]))
})
