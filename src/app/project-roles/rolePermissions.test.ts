/*
 * Checks the answers about rights against permission records written by hand, with a stub in place
 * of the group store. All tests share one `RolePermissions` and one user object; the administrator
 * flag on that user is set during a test and cleared before each. `record` and `project` build the
 * input, and the order of the records passed to `project` is part of what is tested.
 */
import { beforeEach, expect, it } from 'vitest'
import type { Attribute, Id, PermissionAction, PermissionObject, PermissionRecord } from '@/services/records'
import { makeRolePermissionMap, type PermissionEntry } from './rolePermissionMap'
import { RolePermissions } from './rolePermissions'

const user = { id: 1, is_morvane_admin: false }
/**
 * Group 3, of type 7, is the only one known; the stub answers null for other ids.
 */
const groups: Record<string, { type_id: number }> = { 3: { type_id: 7 } }
const rights = new RolePermissions({
  cardGroupStore: { tryGet: (id: unknown) => (groups[String(id)] ?? null) as never },
  currentUser: user,
})

/**
 * The default project follows from the object: a record for card 42 belongs to project 12, while
 * one without an object speaks of the role itself. A record for a whole project needs its id as
 * the fourth argument.
 */
const record = (
  object_type: PermissionObject,
  actions: PermissionAction[],
  object_id: Id | null = null,
  project_id: number | null = object_id === null ? null : 12,
): PermissionRecord => ({ object_type, actions, object_id, project_id })
const project = (...user_permissions: PermissionRecord[]) => ({ id: 12, user_permissions })
const field = (type: string, id = 5) => ({ id, type, group_type_id: 7 }) as Attribute

beforeEach(() => {
  user.is_morvane_admin = false
})

it('lets the record of an object decide, and else the last without one', () => {
  const edit: PermissionAction[] = ['EDIT', 'SWITCH_MODEL']
  // Neither record names an object, so the later, empty one wins and editing is refused.
  const changed = project(record('card', edit), record('card', []))
  expect(rights.canEditCard(changed, 42)).toBe(false)
  // Card 42 matches the record of '42' although that comes first; card 7 has none and falls back
  // to the empty one.
  const excepted = project(record('card', edit, '42'), record('card', []))
  expect([42, 7].map((id) => rights.canEditCard(excepted, id))).toEqual([true, false])
  // Asking for no action succeeds on an empty list of records, but missing records refuse before
  // the actions are looked at.
  expect(rights.isAllowed([], 'card', 12, null, [])).toBe(true)
  expect(rights.isAllowed(undefined, 'card', 12, null, [])).toBe(false)
})

it('looks at the group as well before cards and values go there', () => {
  const some = project(
    record('card', ['CREATE']),
    record('attribute', ['EDIT']),
    record('card_group', []),
    record('card_group', ['MOVE_CARDS'], 3),
    record('card_group', ['MOVE_CARDS'], 99),
  )
  // Without a group only CREATE on cards counts. Group 3 has its own record, while group 4 falls
  // back to the general one, which grants nothing.
  expect([undefined, 3, 4].map((id) => rights.canAddCard(some, id))).toEqual([true, true, false])
  // Nobody knows the type of group 99.
  expect([7, 8].map((type) => rights.canMoveCardsInThisGroupType(some, type))).toEqual([true, false])
  expect(rights.getGroupsEnablingCardMoving(some)).toEqual([3, 99])
  expect(rights.canEditAttribute(some, field('group_type'))).toBe(true)
  expect(rights.canEditAttribute(some, { ...field('group_type'), group_type_id: 8 })).toBe(false)
})

it('lets administrators of the product do all but the impossible', () => {
  // Has no `user_permissions`, so the flag alone can grant something here.
  const without = { id: 12 } as ReturnType<typeof project>
  expect(rights.isSettingsButtonVisible(without)).toBe(false)
  user.is_morvane_admin = true
  expect(rights.isSettingsButtonVisible(without)).toBe(true)
  expect(['text', '__state__'].map((type) => rights.canEditAttribute(without, field(type)))).toEqual([
    true,
    false,
  ])
})

it.each([
  { author: 2, actions: ['CREATE', 'DELETE_MINE'], offered: [] },
  { author: 1, actions: ['CREATE', 'DELETE_MINE'], offered: ['edit_temporarily', 'delete'] },
  { author: 2, actions: ['EDIT', 'DELETE'], offered: ['edit', 'pin', 'delete'] },
  { author: null, actions: ['CREATE', 'DELETE_MINE'], offered: ['edit_temporarily', 'delete_mine'] },
] as const)('offers $offered on a comment by $author with $actions', ({ author, actions, offered }) => {
  // A null author stands for no comment at all, which is why that row offers 'delete_mine' and not
  // 'delete'.
  const some = project(record('card_comment', [...actions]))
  const comment = author && ({ user: { id: author } } as never)
  expect(rights.getActionsForCardComment(some, comment)).toEqual(offered)
})

it('marks what a project or an object changes in a role', () => {
  const create = makeRolePermissionMap()[0].actions[0]
  // The role refuses CREATE and project 12 grants it. Project 13 has no record of its own, so
  // nothing is changed there.
  const perms = [record('card', []), record('card', ['CREATE'], null, 12)]
  expect(rights.isOverriden(perms, 'project', 12, create)).toBe(true)
  expect(rights.isOverriden(perms, 'project', 13, create)).toBe(false)

  const ofObject = (id: number): PermissionEntry => ({
    ...create,
    map: create.map.map((pair) => ({ ...pair, project_id: 12, object_id: id })),
  })
  // Project 12 turns the role's refusal into a grant. Card 42 takes that back, so it differs; card
  // 43 grants the same again, so its record changes nothing.
  const withObjects = [...perms, record('card', [], 42), record('card', ['CREATE'], 43)]
  expect([42, 43].map((id) => rights.isOverriden(withObjects, 'object', id, ofObject(id)))).toEqual([
    true,
    false,
  ])
})
