import { services } from '@/app/registry'
import type { BoardPayload, Card, Id } from '@/services/records'
import { Matchers } from '@/store'
import type { StoredLogType } from './projectLogTypeStore'
import { ownerAsMember } from './projectMemberStore'

type Collection = {
  [Key in keyof BoardPayload]-?: undefined extends BoardPayload[Key]
    ? NonNullable<BoardPayload[Key]> extends object[]
      ? Key
      : never
    : never
}[keyof BoardPayload]

/** Takes a collection out of the answer: it is to live in its own store alone. */
function take<Key extends Collection>(project: BoardPayload, key: Key): BoardPayload[Key] {
  const records = project[key]
  delete project[key]
  return records
}

/**
 * Puts what comes with a workspace into the stores where it belongs. A collection takes the place of all that its
 * store holds of the workspace; what is left of the answer is to be stored by the caller.
 */
export function sideLoad<P extends BoardPayload>(project: P): P {
  const { cardModelStore, cardStore, projectStore } = services
  project.top_level_card = cardStore.renew(project.top_level_card)
  storeOwner(project)
  // Short forms come without fields.
  if ('attributes' in project) {
    for (const model of projectStore.getBaseModels(project)) cardModelStore.renew(model)
    // When the server's work has ended it says nothing, which must replace the status held.
    project.status ??= null
  }
  // While the server still works on the workspace, its parts are not to be relied on.
  if (project.status) return project
  replaceDefinitions(project)
  replaceMembers(project)
  replaceSubscriptions(project)
  return project
}

/** Puts the opened board into the stores, with its groups and the states that they stand for. */
export function sideLoadBoard(project: BoardPayload): Card | undefined {
  const { cardGroupStore, cardStateStore, cardStore } = services
  if (!project.board) return undefined
  const board = cardStore.renew(project.board)
  delete project.board
  const states = take(project, 'board_states')
  if (states) {
    // The former groups are still there to tell which states they stood for.
    const formerGroups = groupsOfBoards(project)
    cardStateStore.scoped({ id: (id) => formerGroups.exists(id) }).renewAll(states)
  }
  const groups = take(project, 'board_groups')
  if (groups) {
    const scopes = groupTypeScopes(project)
    const isOfProject = isCardOf(project)
    // Archived groups come by themselves, where they are asked for.
    const held = cardGroupStore.scoped(({ type_id, parent_id, is_archived }) => {
      if (is_archived) return false
      return scopes.get(type_id) === 'org' || (scopes.has(type_id) && isOfProject(parent_id))
    })
    held.renewAll(groups)
  }
  return board
}

/** An organisation that isn't the user's own is known by what its workspaces tell of it. */
function storeOwner({ owner }: BoardPayload): void {
  if (owner.type !== 'org') return
  const { orgStore } = services
  const { id, attributes } = owner
  if (!orgStore.exists(id)) orgStore.insert({ ...owner })
  else if (attributes) orgStore.upsert({ id, attributes })
}

function replaceDefinitions(project: BoardPayload): void {
  const { cardGroupTypeStore, cardModelStore, projectLogTypeStore, requestFormStore, viewStore } = services
  const models = take(project, 'models')
  const isOwnModel = { base_model_id: Matchers.isFalsy }
  if (models) cardModelStore.scopedByEnabled(project).scoped(isOwnModel).renewAll(models)
  const groupTypes = take(project, 'group_types')
  if (groupTypes) cardGroupTypeStore.scopedByEnabled(project, true).renewAll(groupTypes)
  const logTypes = take(project, 'log_types') as StoredLogType[] | undefined
  if (logTypes) projectLogTypeStore.scopedByProject(project).renewAll(logTypes)
  const views = take(project, 'views')
  if (views) viewStore.scopedByProject(project).scoped({ _draft: Matchers.isFalsy }).renewAll(views)
  const forms = take(project, 'request_forms')
  if (forms) requestFormStore.scopedByProject(project).renewAll(forms)
}

/** Many answers leave the members out; the owner of a personal workspace is none to the server, but is one here. */
function replaceMembers(project: BoardPayload): void {
  const { projectMemberStore } = services
  const members = take(project, 'members')
  const { id: project_id, owner } = project
  const owners = owner.type === 'user' ? [ownerAsMember(project)] : []
  if (members) {
    const all = [...members.map((member) => ({ ...member, project_id })), ...owners]
    projectMemberStore.scopedByProject(project).renewAll(all)
  } else for (const member of owners) projectMemberStore.renew(member)
}

function replaceSubscriptions(project: BoardPayload): void {
  const { cardGroupSubscriptionStore, cardSubscriptionStore } = services
  const toCards = take(project, 'card_subscriptions')
  if (toCards) cardSubscriptionStore.scoped({ card_id: isCardOf(project) }).renewAll(toCards)
  const toGroups = take(project, 'group_subscriptions')
  if (!toGroups) return
  const groups = groupsOfBoards(project)
  cardGroupSubscriptionStore.scoped({ group_id: (id) => groups.exists(id) }).renewAll(toGroups)
}

const isCardOf = (project: { id: number }) => (id?: Id | null) =>
  id != null && services.cardStore.data.get(id)?.project_id === project.id

/** Where the groups of each type hang that is enabled in the workspace. */
const groupTypeScopes = (project: BoardPayload) =>
  new Map(
    services.cardGroupTypeStore
      .scopedByEnabled(project, true)
      .query()
      .toArray()
      .map(({ id, scope }) => [id as number | null, scope]),
  )

function groupsOfBoards(project: BoardPayload) {
  const scopes = groupTypeScopes(project)
  return services.cardGroupStore.scoped({
    type_id: (id) => scopes.has(id ?? null),
    parent_id: isCardOf(project),
  })
}
