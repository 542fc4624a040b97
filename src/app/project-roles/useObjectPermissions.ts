import { shallowReactive } from 'vue'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import type { PermissionRecord, Role } from '@/services/records'
import { isSameSubject } from './permissionEditing'
import { filterPermissionsForObject } from './permissionRecords'
import type { NamedObject, ObjectPermissions } from './roleObjExceptionsModal'

/** What the roles say about single objects, and the saving of it. */
export function useObjectPermissions({ project, objectType }: ObjectPermissions) {
  const { roleActions } = useServices()
  /** A write replaces all records of the project, so each builds on the clicks before it and waits for them. */
  const ahead = shallowReactive(new Map<Role, PermissionRecord[]>())
  let sending: Promise<unknown> = Promise.resolve()

  const recordsOf = (role: Role) => ahead.get(role) ?? live(role).permissions

  function update(role: Role, cell: PermissionRecord[]): void {
    const others = recordsOf(role).filter((held) => !cell.some((record) => isSameSubject(record, held)))
    const records = [...others, ...cell]
    const ofProject = records.filter(({ project_id }) => project_id === project.id)
    ahead.set(role, records)
    const settle = () => ahead.get(role) === records && ahead.delete(role)
    sending = sending
      .then(() => roleActions.updateProjectPermissions(role, project, ofProject))
      .then(settle, settle)
  }

  return {
    update,
    cellOf: (role: Role, { id }: NamedObject) =>
      filterPermissionsForObject(recordsOf(role), project, objectType, id),
  }
}
