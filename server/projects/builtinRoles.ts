/*
 * Inserts the three standard roles for an owner and hands them back under fixed keys, so that a
 * caller can refer to them without searching by name. The permissions come from roleRecords, which
 * turns lists of actions into stored records.
 */
import type { OwnerRef, PermissionRecord, Role } from '../../src/services/records.ts'
import { db } from '../db.ts'
import { allRights, roleRecords } from '../rights.ts'

/**
 * The lists below replace those of allRights for the same key; subjects not named here keep the
 * full set.
 */
const collaboration = roleRecords({
  ...allRights,
  card_comment: ['CREATE', 'DELETE_MINE'],
  card_log: ['CREATE', 'DELETE_MINE'],
  card_group: ['CREATE', 'EDIT', 'MOVE_CARDS'],
  card_group_type: ['CREATE', 'EDIT'],
  card_model: ['CREATE', 'EDIT'],
  card_log_type: ['CREATE', 'EDIT'],
  request_form: ['CREATE', 'EDIT'],
  project: [
    'MANAGE_SUB_BOARDS',
    'MANAGE_RECURRING',
    'MANAGE_REMINDERS',
    'MANAGE_SHARED_VIEWS',
    'EXPORT_DATA',
  ],
})

/** The roles that every owner of projects has and nobody can change. */
export function addBuiltinRoles(
  owner: OwnerRef,
): Record<'administrator' | 'collaborator' | 'observer', Role> {
  // Guest use is decided by comparing the name, so renaming the administrator role here would open
  // it to guests.
  const add = (name: string, description: string, permissions: PermissionRecord[]): Role =>
    db.roles.insert({
      name,
      description,
      permissions: permissions.map((record, index) => ({ id: index + 1, ...record })),
      owner,
      is_builtin: true,
      project_ids_with_specific_permissions: [],
      is_authorized_as_guest: name !== 'Administrator',
    })
  return {
    administrator: add('Administrator', 'May do everything in the workspace', roleRecords(allRights)),
    collaborator: add('Collaborator', 'Works on cards and boards', collaboration),
    observer: add('Observer', 'Only looks on', []),
  }
}
