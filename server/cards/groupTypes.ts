/*
 * Manages group types, which messages to users call contexts, and the groups that belong to them.
 * Requests for one type go through typeIn(), which checks that the caller may read it, and changes
 * demand further rights. Removing, merging or disabling touches groups, cards and the history of
 * stays together, so these steps run in a fixed order and end with one recount(). A type lists the
 * projects that use it in used_by; one specific to a project is deleted where a shared one is
 * merely disabled.
 */
import type { CardGroupType, GroupScope } from '../../src/services/records.ts'
import type { Call } from '../call.ts'
import { db, type StoredGroup, type StoredProject } from '../db.ts'
import { orgIn } from '../organizations/answers.ts'
import { ownedBy } from '../ownedBy.ts'
import { projectIn } from '../projects/answers.ts'
import { push } from '../push.ts'
import { badRequest } from '../refusal.ts'
import { demand } from '../rights.ts'
import { openRoute, route } from '../routes.ts'
import type { Visit } from './access.ts'
import { groupAnswer } from './answers.ts'
import { recount } from './rules/counters.ts'
import { placeGroup, removeGroup } from './rules/groups.ts'
import { groupRef } from './rules/journal.ts'
import { leaveWhere } from './rules/membership.ts'
import { membershipIn } from './rules/order.ts'
import { followNames } from './rules/renames.ts'
import { topCardOf } from './rules/tree.ts'
import {
  demandReadable,
  demandType,
  demandUse,
  enable,
  homeNamed,
  projectsUsing,
  tellUsers,
} from './types.ts'

function typeIn(call: Visit): CardGroupType {
  const type = db.groupTypes.need(call.number('type_id'))
  demandReadable(call.user, type)
  return type
}

/**
 * Gathers the groups of a type from all boards and workspaces, by position; callers that mean one
 * project have to filter further.
 */
const groupsOf = (type: CardGroupType): StoredGroup[] =>
  db.groups.where(({ type_id }) => type_id === type.id).sort((a, b) => a.position - b.position)

openRoute('card_group_types.get', 'GET', (call) => typeIn(call))
openRoute('project_group_types.get_group_type', 'GET', (call) => typeIn(call))
openRoute('card_group_types.get_groups', 'GET', (call) => groupsOf(typeIn(call)).map(groupAnswer))
route('card_group_types.list_enabled_in_projects', 'GET', (call) =>
  projectsUsing(typeIn(call)).map(({ id, title, is_template }) => ({ id, title, is_template })),
)
openRoute('project_group_types.list_group_types_in_project', 'GET', (call) => {
  const project = projectIn(call)
  return db.groupTypes.where(({ used_by }) => used_by.includes(project.id))
})
route('organizations.list_group_types', 'GET', (call) => {
  const org = orgIn(call)
  return db.groupTypes.where(ownedBy(org))
})
route('user.list_group_types', 'GET', ({ user }) =>
  db.groupTypes.where(ownedBy({ type: 'user', id: user.id })),
)

/**
 * These are copied from the request as they are. The name is missing here because it has to pass
 * nameOf().
 */
const settings = [
  'singular_name',
  'plural_name',
  'description',
  'icon',
  'one_group_per_card',
  'auto_random_color',
  'auto_assign_period',
] as const

function settingsIn(call: Call): Partial<CardGroupType> {
  const period = call.optionalText('auto_assign_period')
  // "14", "2w" and "6h" pass, while "0", "05" and "2d" do not. An empty or missing period is not
  // checked.
  if (period && !/^[1-9]\d*[hwm]?$/.test(period))
    throw badRequest('A period is a number of days, or one such as 2w')
  // The name is read only if it was sent, so an update may leave it out.
  return {
    ...(call.given(...settings) as Partial<CardGroupType>),
    ...(call.has('name') && { name: call.nameOf('A context') }),
  }
}

function create(call: Call): CardGroupType {
  const { owner, used_by, is_project_specific, project } = homeNamed(call, 'card_group_type')
  const scope = call.optionalText('scope') as GroupScope | null
  if (scope && !['card', 'project', 'org'].includes(scope)) throw badRequest('There is no such scope')
  // The defaults come first and settingsIn() last, so what was sent replaces them. Without a
  // scope, a type made in a project gets "project" and any other "org".
  const type = db.groupTypes.insert({
    name: call.nameOf('A context'),
    singular_name: null,
    plural_name: null,
    description: null,
    icon: null,
    one_group_per_card: false,
    auto_random_color: false,
    auto_assign_period: null,
    scope: scope ?? (project ? 'project' : 'org'),
    used_by,
    is_project_specific,
    owner,
    attribute_id: null,
    ...settingsIn(call),
  })
  tellUsers(call, 'group_type_created', type)
  return type
}

route('card_group_types.create', 'POST', create)
route('project_group_types.create_group_type_in_project', 'POST', create)

route('card_group_types.update', 'PUT', (call) => {
  const type = typeIn(call)
  demandType(call.user, 'card_group_type', type, 'EDIT')
  followNames(() => Object.assign(type, settingsIn(call)))
  // The scope can only go from card to project. Sending the present scope again is let through,
  // and any other is refused.
  if (call.value('scope') === 'project' && type.scope === 'card')
    gatherGroups(type, call.ids('groups_to_delete'))
  else if (call.has('scope') && call.value('scope') !== type.scope) {
    throw badRequest('Only contexts of single boards can be widened, to the whole workspace')
  }
  tellUsers(call, 'group_type_updated', type)
  return type
})

/**
 * The groups of all boards become those of the workspace: groups of one name are merged, preferably into that of the
 * main board, and the cards stay in them.
 */
function gatherGroups(type: CardGroupType, unwanted: number[]): void {
  // Unwanted groups go before the merging; otherwise their cards would be carried into a kept
  // group of the same name.
  for (const group of groupsOf(type)) if (unwanted.includes(group.id)) removeGroup(group)
  type.scope = 'project'
  for (const project of projectsUsing(type)) {
    const top = topCardOf(project)
    // Read again after the removals and for one project at a time, so groups of different
    // workspaces are never merged.
    const groups = groupsOf(type).filter(
      ({ parent_id }) => db.cards.get(parent_id)?.project_id === project.id,
    )
    const kept: StoredGroup[] = []
    // Groups of the main board come first and are therefore the ones kept; the sort is stable, so
    // the others stay in order of position. If the main board and two others each have "Done", the
    // main board's stays and takes in the other two. Titles must be exactly equal.
    for (const group of groups.sort(
      (a, b) => Number(b.parent_id === top.id) - Number(a.parent_id === top.id),
    )) {
      const same = kept.find(({ title }) => title === group.title)
      if (same) merge(group, same)
      else kept.push(group)
    }
    // What is left moves to the main board, each group being given its scope and parent before it
    // is placed.
    for (const group of kept) {
      group.scope = 'project'
      group.parent_id = top.id
      placeGroup(group, null)
    }
  }
  recount()
}

function merge(group: StoredGroup, into: StoredGroup): void {
  for (const card of db.cards.all()) {
    const membership = membershipIn(card, group.id)
    if (!membership) continue
    // A card that is in both groups loses the old membership, or it would hold the same group
    // twice. Otherwise the membership is pointed at the other group and keeps whatever else it
    // holds.
    if (membershipIn(card, into.id)) card.groups = card.groups.filter((held) => held !== membership)
    else membership.id = into.id
  }
  // The history is pointed at the remaining group too, so it does not end up with the name of a
  // deleted one.
  for (const stay of db.stays.where((one) => one.group.id === group.id)) stay.group = groupRef(into)
  // Comes last, when no card or stay refers to the group any more.
  removeGroup(group)
}

route('card_group_types.delete', 'DELETE', (call) => {
  const type = typeIn(call)
  demandType(call.user, 'card_group_type', type, 'DELETE')
  // Users are told while the type and its used_by are still there.
  tellUsers(call, 'group_type_deleted', type)
  removeType(type)
})

function removeType(type: CardGroupType): void {
  // The groups go before their type, so none is left pointing to a type that is gone.
  for (const group of groupsOf(type)) removeGroup(group)
  db.groupTypes.delete(type.id)
  recount()
}

route('project_group_types.enable_group_type', 'PUT', (call) => {
  const type = typeIn(call)
  const project = enable(call, 'card_group_type', type)
  push.toRoom(project, 'group_type_enabled', type.id, call.sid)
  return type
})

/** Answers whether the type is gone altogether; a shared one stays, for other workspaces. */
route('project_group_types.disable_or_delete_group_type', 'DELETE', (call) => {
  const project = projectIn(call)
  const type = typeIn(call)
  demand(call.user, project, 'card_group_type', 'DELETE', type.id)
  demandUse(project, type)
  // A type that belongs to one project has no other user, so it is deleted with its groups instead
  // of being disabled.
  if (type.is_project_specific) {
    tellUsers(call, 'group_type_deleted', type)
    removeType(type)
    return true
  }
  disableIn(project, type)
  push.toRoom(project, 'group_type_disabled', type.id, call.sid)
  return false
})

function disableIn(project: StoredProject, type: CardGroupType): void {
  // Takes the type out of one project: its cards leave the type's groups, wherever these hang, and
  // then only the groups on boards of this project are removed. Other workspaces keep their groups
  // and cards as they were.
  type.used_by = type.used_by.filter((id) => id !== project.id)
  for (const card of db.cards.where(({ project_id }) => project_id === project.id)) {
    leaveWhere(card, ({ type_id }) => type_id === type.id)
  }
  const isThere = (group: StoredGroup) => db.cards.get(group.parent_id)?.project_id === project.id
  for (const group of groupsOf(type)) if (isThere(group)) removeGroup(group)
  recount()
}
