/*
 * Checks how giving or taking a right rewrites the permission records, and how access is judged
 * for a role, a project and an object. The helpers build records and rights for one kind of
 * object, so cases differ only in place and actions.
 */
import { expect, it } from 'vitest'
import type { PermissionAction, PermissionRecord } from '@/services/records'
import { accessMode, isCustomized, toggled, type Place } from './permissionEditing'
import type { PermissionEntry } from './rolePermissionMap'

const role = { project_id: null, object_id: null }
const project = { project_id: 1, object_id: null }
const object = { project_id: 1, object_id: 7 }
const at = (place: Place, ...actions: PermissionAction[]): PermissionRecord => ({
  object_type: 'card',
  ...place,
  actions,
})
const right = (action: PermissionAction): PermissionEntry => ({
  label: action,
  map: [{ object_type: 'card', actions: [action] }],
})

// Each row holds the place, the records before, whether the right to edit is given, and the
// records after. A record without actions is kept where it withdraws what the role grants;
// dropping it would bring the role's rights back.
it.each([
  ['a role gets its first record', role, [], true, [at(role, 'EDIT')]],
  ['a project repeats nothing', project, [at(role, 'EDIT')], true, [at(role, 'EDIT')]],
  ['a project withdraws', project, [at(role, 'EDIT')], false, [at(project), at(role, 'EDIT')]],
  ['a project falls in line again', project, [at(role, 'EDIT'), at(project)], true, [at(role, 'EDIT')]],
  ['a project gives up its last right', project, [at(project, 'EDIT')], false, []],
  [
    'an object starts from the role, not the project',
    object,
    [at(role, 'CREATE'), at(project, 'DELETE')],
    true,
    [at(object, 'CREATE', 'EDIT'), at(role, 'CREATE'), at(project, 'DELETE')],
  ],
  ['an object keeps one record', object, [at(object, 'EDIT')], false, [at(object)]],
])('%s', (_, place, before, enabled, after) => {
  expect(toggled(before, place, right('EDIT'), enabled)).toEqual(after)
})

it('judges each level by its own record, wherever that stands', () => {
  const records = [at(object), at(project, 'EDIT'), at(role, 'EDIT', 'DELETE')]
  const places = [role, project, object]
  const rights = [right('EDIT'), right('DELETE')]
  // The role has both rights, the project only `EDIT`, and the object's empty record leaves none.
  expect(places.map((place) => accessMode(records, place, rights))).toEqual(['complete', 'limited', 'none'])
  // The project has `EDIT` just as the role does, so only the object differs from the level above.
  expect(places.map((place) => isCustomized(records, place, rights[0]))).toEqual([false, false, true])
})
