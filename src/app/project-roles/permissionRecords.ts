import type { Id, PermissionAction, PermissionObject, PermissionRecord } from '@/services/records'
import type { PermissionEntry, PermissionPair } from './rolePermissionMap'

export type Records = readonly PermissionRecord[] | null | undefined
/** One action, or several that must all be allowed. */
export type Actions = PermissionAction | readonly PermissionAction[]
export type ObjectId = Id | null | undefined
/** What a record speaks of: a role by default, the role in one project, or one object there. */
export type Level = 'base' | 'project' | 'object'

const isSame = (a: ObjectId, b: ObjectId) => String(a) === String(b)

/**
 * The record of the object itself decides, wherever it stands; without one, the last of those that speak of no
 * object. Lists hold what a project changes after what the role says, so the project has the last word.
 */
export function isAllowed(
  perms: Records,
  objectType: PermissionObject,
  _: ObjectId,
  objectId: ObjectId,
  actions: Actions,
): boolean {
  if (!perms) return false
  const concerned = perms.filter(({ object_type }) => object_type === objectType)
  const own = objectId ? concerned.find(({ object_id }) => object_id && isSame(object_id, objectId)) : null
  const granted = (own ?? concerned.findLast(({ object_id }) => !object_id))?.actions
  return [actions].flat().every((action) => granted?.includes(action))
}

/** Whether one of the actions is granted at all, be it on a single object. */
export const isAllowedFuzzy = (
  perms: Records,
  objectType: PermissionObject,
  _: ObjectId,
  actions: Actions,
): boolean =>
  !!perms?.some(
    ({ object_type, actions: granted }) =>
      object_type === objectType && [actions].flat().some((action) => granted.includes(action)),
  )

export const matchingPerm = (
  perms: Records,
  { object_type, project_id, object_id, actions }: PermissionPair,
): boolean => isAllowed(perms, object_type, project_id, object_id, actions)

export const matchingPerms = (perms: Records, records: readonly PermissionPair[]): boolean =>
  records.every((record) => matchingPerm(perms, record))

export const equals = (a: readonly PermissionRecord[], b: readonly PermissionRecord[]): boolean =>
  matchingPerms(a, b) && matchingPerms(b, a)

export const overrideActions = <T>(a: T, b: T | null | undefined): T => structuredClone(b ?? a)

/** A copy of `base` in which each record of `over` takes the place of the first of its type. */
export function override(
  base: readonly PermissionRecord[],
  over: readonly PermissionRecord[],
): PermissionRecord[] {
  const result = base.map((record) => ({ ...record, actions: [...record.actions] }))
  for (const record of over) {
    const place = result.findIndex(({ object_type }) => object_type === record.object_type)
    if (place < 0) result.push(record)
    else result[place] = record
  }
  return result
}

const isOfLevel: Record<Level, (record: PermissionRecord, id: ObjectId) => boolean> = {
  base: ({ project_id, object_id }) => !project_id && !object_id,
  project: ({ project_id, object_id }, id) => isSame(project_id, id) && !object_id,
  object: ({ project_id, object_id }, id) => !!project_id && isSame(object_id, id),
}

/** The records of one level; with an entry, only those of the object types that it names. */
export function getSpecificPerms(
  perms: readonly PermissionRecord[],
  level: Level,
  id: ObjectId,
  entry?: PermissionEntry | null,
): PermissionRecord[] {
  const types = entry?.map.map(({ object_type }) => object_type)
  return perms.filter(
    (record) => isOfLevel[level](record, id) && (!types || types.includes(record.object_type)),
  )
}

/** Whether a project or an object changes what the role otherwise says of an entry. */
export function isOverriden(
  perms: readonly PermissionRecord[],
  level: Level,
  id: ObjectId,
  entry?: PermissionEntry | null,
): boolean {
  if (!entry) return false
  const isOfObject = level === 'object'
  const specific = getSpecificPerms(perms, isOfObject ? 'object' : 'project', id, entry)
  if (!specific.length) return false
  let baseline = getSpecificPerms(perms, 'base', id, entry)
  if (isOfObject) {
    const projectId = entry.map.find(({ project_id }) => project_id)?.project_id
    baseline = override(baseline, getSpecificPerms(perms, 'project', projectId, entry))
  }
  return matchingPerms(baseline, entry.map) !== matchingPerms(override(baseline, specific), entry.map)
}

export const filterPermissionsForObject = (
  perms: readonly PermissionRecord[],
  project: { id: number },
  objectType: PermissionObject,
  objectId: ObjectId,
): PermissionRecord[] =>
  perms.filter(
    ({ object_type, project_id, object_id }) =>
      object_type === objectType &&
      (!project_id || isSame(project_id, project.id)) &&
      (!object_id || isSame(object_id, objectId)),
  )
