import { db, type StoredCard, type StoredGroup, type StoredProject } from '../../db.ts'
import { push } from '../../push.ts'
import { isInReach } from './membership.ts'
import { descendantsOf, projectOf, topCardOf } from './tree.ts'

interface Types<Type> {
  get(id: number | string | null | undefined): Type | undefined
  where(test: (type: Type) => boolean): Type[]
}

/** The card type or context of that id, or the one of the same name that the project has instead. */
export function typeIn<Type extends { name: string; used_by: number[] }>(
  types: Types<Type>,
  projectId: number,
  id: number | string | null | undefined,
): Type | undefined {
  const type = types.get(id)
  const enabled = types.where(({ used_by }) => used_by.includes(projectId))
  return enabled.find((other) => other === type) ?? enabled.find(({ name }) => name === type?.name)
}

/** The group itself, or the one of the same name that the new board has instead. */
export function groupOn(board: StoredCard, group: StoredGroup): StoredGroup | undefined {
  if (isInReach(group, board)) return group
  const typeName = ({ type_id }: StoredGroup) => db.groupTypes.get(type_id)?.name
  return db.groups.first(
    (other) => other.title === group.title && typeName(other) === typeName(group) && isInReach(other, board),
  )
}

/** The groups that a board has for itself. */
export const ownGroups = (boards: StoredCard[]): StoredGroup[] =>
  db.groups.where(({ scope, parent_id }) => scope === 'card' && boards.some(({ id }) => id === parent_id))

/** A board takes its columns to another project: contexts that sort its cards, and that are not known there by name. */
export function bringContexts(board: StoredCard, project: StoredProject): void {
  const below = descendantsOf(board)
  const groups = [...below.flatMap((card) => card.groups), ...ownGroups([board, ...below])]
  const used = new Set(groups.map(({ type_id }) => type_id))
  const [from, to] = [topCardOf(projectOf(board)), topCardOf(project)]
  const { owner } = project
  for (const type of db.groupTypes.where(({ id, scope }) => used.has(id) && scope !== 'org')) {
    // Some fields keep their values as groups: those come and go with the field.
    if (type.attribute_id || typeIn(db.groupTypes, project.id, type.id)) continue
    const changes = { owner, used_by: [project.id], is_project_specific: true }
    const type_id = db.groupTypes.insert({ ...type, ...changes }).id
    push.toRoom(project, 'group_type_created', type_id)
    const isOfAll = (group: StoredGroup) => group.scope === 'project' && group.parent_id === from.id
    for (const group of db.groups.where((other) => other.type_id === type.id && isOfAll(other))) {
      const { id } = db.groups.insert({ ...group, type_id, parent_id: to.id, owner })
      push.toRoom(project, 'group_created', [to.id, id])
    }
  }
}
