/*
 * Works out from the fields of projects, models and organisations which projects use the group
 * types behind them, and whether these are shared. The passes run in that order: a type met twice
 * keeps what the last one wrote.
 */
import type { Attribute } from '../../../src/services/records.ts'
import { db } from '../../db.ts'
import { projectsWithFieldsOf } from './fields.ts'

/** The choices of a field are used wherever the field is, and are the same in all workspaces that share it. */
export function settleLabels(): void {
  for (const project of db.projects.all()) settle(project.attributes, [project.id], false)
  for (const { attributes, used_by, is_project_specific } of db.models.all())
    settle(attributes, used_by, !is_project_specific)
  for (const org of db.orgs.all()) {
    const users = projectsWithFieldsOf(org).map(({ id }) => id)
    settle(org.attributes, users, true)
  }
}

function settle(fields: Attribute[], used_by: number[], isShared: boolean): void {
  for (const { group_type_id } of fields) {
    const type = db.groupTypes.get(group_type_id)
    if (!type) continue
    Object.assign(type, { used_by: [...used_by], is_project_specific: !isShared })
    // Scope only widens here: a type already at 'org' is passed over, its groups included.
    if (!isShared || type.scope === 'org') continue
    type.scope = 'org'
    for (const group of db.groups.where(({ type_id }) => type_id === type.id)) {
      group.scope = 'org'
      // For a group of scope 'org', `isInReach` asks for the owner and no longer for a parent
      // card.
      delete group.parent_id
    }
  }
}
