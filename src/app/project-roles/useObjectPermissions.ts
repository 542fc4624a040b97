import { shallowRef } from 'vue'
import { makeTurns } from '@/app/common/records/makeTurns'
import { alerted } from '@/app/common/records/write'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import type { PermissionRecord, Role } from '@/services/records'
import type { Toggle } from './permissionEditing'
import { filterPermissionsForObject } from './permissionRecords'
import type { NamedObject, ObjectPermissions } from './roleObjExceptionsModal'

/** What the roles say about single objects, and the saving of it. */
export function useObjectPermissions({ project, objectType }: ObjectPermissions) {
  const { roleActions, roleStore } = useServices()
  /** The clicks that the server has not answered yet. */
  const ahead = shallowRef<{ role: Role; toggle: Toggle }[]>([])
  const inTurn = makeTurns()

  const recordsOf = (role: Role) =>
    ahead.value
      .filter((click) => click.role === role)
      .reduce<PermissionRecord[]>((records, { toggle }) => toggle(records), live(role).permissions)

  /** A write replaces all records of the project, and nothing announces what colleagues have changed in them. */
  async function send(role: Role, toggle: Toggle): Promise<void> {
    await alerted(roleStore.loader().loadAllForProject(project))
    const ofProject = toggle(role.permissions).filter(({ project_id }) => project_id === project.id)
    await roleActions.updateProjectPermissions(role, project, ofProject)
  }

  function update(role: Role, toggle: Toggle): void {
    const click = { role, toggle }
    ahead.value = [...ahead.value, click]
    const settle = () => (ahead.value = ahead.value.filter((other) => other !== click))
    inTurn(() => send(role, toggle)).then(settle, settle)
  }

  return {
    update,
    cellOf: (role: Role, { id }: NamedObject) =>
      filterPermissionsForObject(recordsOf(role), project, objectType, id),
  }
}
