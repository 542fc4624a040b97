/*
 * Starts from the stored role and applies to it just the differences between the original and the
 * edited one, so a colleague's other changes survive. Texts are taken whole, from the user if
 * changed and otherwise from the store, while rights are compared action by action for each
 * subject.
 */
import type { Versions } from '@/app/common/panels/mergeEdits'
import { actionsAt, isSameSubject, toggled } from '@/app/project-roles/permissionEditing'
import type { Role } from '@/services/records'

/** The stored role with what the user changed in it, right by right. */
export function mergeRole({ original, edited, stored }: Versions<Role>): Role {
  const text = <Key extends 'name' | 'description'>(key: Key) =>
    edited[key] === original[key] ? stored[key] : edited[key]

  let { permissions } = stored
  for (const record of [...original.permissions, ...edited.permissions]) {
    const { object_type, project_id, object_id } = record
    // A rule for a single object that is missing from the edited role was reset, so the stored
    // rule goes as a whole, whatever actions it has now.
    if (object_id && !edited.permissions.some((other) => isSameSubject(record, other))) {
      permissions = permissions.filter((other) => !isSameSubject(record, other))
      continue
    }
    const [before, mine] = [original, edited].map((role) => actionsAt(role.permissions, record))
    // If EDIT became EDIT and CREATE, given is CREATE and taken is empty, so a stored DELETE ends
    // as CREATE and DELETE.
    const given = mine.filter((action) => !before.includes(action))
    const taken = before.filter((action) => !mine.includes(action))
    for (const [actions, isGiven] of [
      [given, true],
      [taken, false],
    ] as const) {
      const entry = { label: '', map: [{ object_type, actions }] }
      if (actions.length) permissions = toggled(permissions, { project_id, object_id }, entry, isGiven)
    }
  }
  return { ...stored, name: text('name'), description: text('description'), permissions }
}
