import type { Id, PermissionAction, PermissionRecord } from '@/services/records'
import { getSpecificPerms, isOverriden, matchingPerm, matchingPerms, override } from './permissionRecords'
import type { PermissionEntry, PermissionPair } from './rolePermissionMap'

type Records = readonly PermissionRecord[]

/** What is being edited: the role itself, the role in a project, or one object there. */
export interface Place {
  project_id: number | null
  object_id: Id | null
}

/** Gives or takes a right, in whatever records there are by then. */
export type Toggle = (records: Records) => PermissionRecord[]

export type AccessMode = 'none' | 'limited' | 'complete'

type Subject = Omit<PermissionRecord, 'actions'>

export const isSameSubject = (a: Subject, b: Subject): boolean =>
  a.object_type === b.object_type &&
  (a.project_id ?? null) === (b.project_id ?? null) &&
  String(a.object_id ?? null) === String(b.object_id ?? null)

/** For each kind of object, the object's record replaces the project's, which replaces the role's. */
function effective(records: Records, { project_id, object_id }: Place): PermissionRecord[] {
  const ofProject = project_id ? getSpecificPerms(records, 'project', project_id) : []
  const ofObject = object_id ? getSpecificPerms(records, 'object', object_id) : []
  return override(override(getSpecificPerms(records, 'base', null), ofProject), ofObject)
}

const pairsAt = ({ map }: PermissionEntry, place: Place) => map.map((pair) => ({ ...pair, ...place }))

export const isGranted = (records: Records, place: Place, entry: PermissionEntry): boolean =>
  matchingPerms(effective(records, place), pairsAt(entry, place))

export function accessMode(records: Records, place: Place, entries: readonly PermissionEntry[]): AccessMode {
  const inForce = effective(records, place)
  const passed = entries.flatMap((entry) => pairsAt(entry, place)).map((pair) => matchingPerm(inForce, pair))
  if (!passed.includes(true)) return 'none'
  return passed.includes(false) ? 'limited' : 'complete'
}

/** Whether the project, or the object, has it otherwise than the level above. */
export function isCustomized(records: Records, place: Place, entry: PermissionEntry): boolean {
  if (place.object_id)
    return isOverriden(records, 'object', place.object_id, { ...entry, map: pairsAt(entry, place) })
  return !!place.project_id && isOverriden(records, 'project', place.project_id, entry)
}

const hasSame = (a: PermissionAction[], b: PermissionAction[]) =>
  a.length === b.length && b.every((action) => a.includes(action))

const ofRole = (records: Records, { object_type }: Subject) =>
  getSpecificPerms(records, 'base', null).find((record) => record.object_type === object_type)

/** What a place starts from, as long as nothing is said of itself, is what the role says. */
const recordAt = (records: Records, subject: Subject) =>
  records.find((record) => isSameSubject(subject, record)) ?? ofRole(records, subject)

export const actionsAt = (records: Records, subject: Subject): PermissionAction[] =>
  recordAt(records, subject)?.actions ?? []

/** None where a project would only repeat what the role says. */
function toggledRecord(records: Records, place: Place, pair: PermissionPair, enabled: boolean) {
  const subject = { object_type: pair.object_type, ...place }
  const held = recordAt(records, subject)
  const before = held?.actions ?? []
  const actions = enabled
    ? [...new Set([...before, ...pair.actions])]
    : before.filter((action) => !pair.actions.includes(action))
  const isRepeating =
    held && place.project_id && !place.object_id && hasSame(actions, ofRole(records, subject)?.actions ?? [])
  return isRepeating ? [] : [{ ...held, ...subject, actions }]
}

/** All records after a right was given or taken. The changed ones come first. */
export function toggled(records: Records, place: Place, entry: PermissionEntry, enabled: boolean) {
  const isTouched = (record: PermissionRecord) =>
    entry.map.some(({ object_type }) => isSameSubject({ object_type, ...place }, record))
  return [
    ...entry.map.flatMap((pair) => toggledRecord(records, place, pair, enabled)),
    ...records.filter((record) => !isTouched(record)),
  ]
}
