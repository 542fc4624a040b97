import { mergeEdits, type Versions } from '@/app/common/panels/mergeEdits'
import { isSameSubject } from '@/app/project-roles/permissionEditing'
import type { PermissionRecord, Role } from '@/services/records'

/** The stored role with what the user changed in it, right by right. */
export function mergeRole({ original, edited, stored }: Versions<Role>): Role {
  const text = <Key extends 'name' | 'description'>(key: Key) =>
    edited[key] === original[key] ? stored[key] : edited[key]

  function withActions(record: PermissionRecord): PermissionRecord {
    const [before, mine, theirs] = [original, edited, stored].map(
      ({ permissions }) => permissions.find((other) => isSameSubject(record, other))?.actions,
    )
    if (!before || !mine || !theirs) return record
    return { ...record, actions: mergeEdits({ original: before, edited: mine, stored: theirs }, Object.is) }
  }

  const records = mergeEdits(
    { original: original.permissions, edited: edited.permissions, stored: stored.permissions },
    isSameSubject,
  )
  return {
    ...stored,
    name: text('name'),
    description: text('description'),
    permissions: records.map(withActions),
  }
}
