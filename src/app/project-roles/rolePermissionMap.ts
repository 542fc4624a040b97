/*
 * Builds the catalogue of rights that role editors offer: sections hold entries, and an entry ties
 * a translated label to pairs of an object type and actions. The functions in permissionRecords
 * take the same entries and pairs to tell whether a right is granted and whether a project or an
 * object changes it. Labels are translated when the two factories run, not when the module loads.
 */
import type { ExtensionList } from '@/app/common/extensionList'
import { _ } from '@/app/common/translation'
import type { PermissionAction, PermissionObject } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    rolePermissionMap: ExtensionList<PermissionSection[]>
    roleActionLabels: Partial<Record<PermissionAction, string>>
  }
}

/** Actions on one kind of object. Editors name the project and the object that they speak of. */
export interface PermissionPair {
  object_type: PermissionObject
  actions: PermissionAction[]
  /**
   * The check of a single pair does not compare it. `isOverriden` reads it at object level, from
   * the first pair that has one, to find the project's records that lie between the role and the
   * object.
   */
  project_id?: number | null
  /**
   * When set, the object's own record is looked for first. Ids are compared as strings, so 42
   * finds a record of '42'.
   */
  object_id?: number | string | null
}

/** A right as people know it: who has it may do all that `map` lists. */
export interface PermissionEntry {
  label: string
  /**
   * Every action of every pair must be granted. 'Edit' on cards needs EDIT on attributes as well
   * as EDIT and SWITCH_MODEL on cards; a role with only the card actions does not have the right.
   */
  map: PermissionPair[]
}

export interface PermissionSection {
  key: string
  label: string
  actions: PermissionEntry[]
}

/**
 * Covers rights on a single object type: 'card_comment', 'EDIT', 'DELETE' become one pair with two
 * actions. A right that spans several types has to be written out with its own `map`.
 */
const entry = (
  label: string,
  object_type: PermissionObject,
  ...actions: PermissionAction[]
): PermissionEntry => ({ label, map: [{ object_type, actions }] })

/** All rights that a role can have, as the editors show them. Plug-ins add theirs at start. */
export const makeRolePermissionMap = (): PermissionSection[] => [
  {
    key: 'cards',
    label: _('Cards'),
    actions: [
      entry(_('Create'), 'card', 'CREATE'),
      {
        label: _('Edit'),
        map: [
          { object_type: 'attribute', actions: ['EDIT'] },
          { object_type: 'card', actions: ['EDIT', 'SWITCH_MODEL'] },
        ],
      },
      entry(_('Archive'), 'card', 'ARCHIVE'),
      entry(_('Delete'), 'card', 'DELETE'),
      entry(_('Post a comment'), 'card_comment', 'CREATE'),
      entry(_('Moderate comments'), 'card_comment', 'EDIT', 'DELETE'),
      entry(_('Remove my comments'), 'card_comment', 'DELETE_MINE'),
      entry(_('Log things on cards'), 'card_log', 'CREATE'),
      entry(_('Remove my logs'), 'card_log', 'DELETE_MINE'),
      entry(_('Moderate logs'), 'card_log', 'EDIT', 'DELETE'),
      entry(_('Create or remove form requests'), 'request', 'CREATE', 'DELETE'),
    ],
  },
  {
    key: 'board',
    label: _('Board'),
    actions: [
      entry(_('Create and edit groups'), 'card_group', 'CREATE', 'EDIT'),
      entry(_('Move cards in groups'), 'card_group', 'MOVE_CARDS'),
      entry(_('Delete groups'), 'card_group', 'DELETE'),
    ],
  },
  {
    key: 'project',
    label: _('Workspace'),
    actions: [
      entry(_('Manage sub-boards'), 'project', 'MANAGE_SUB_BOARDS'),
      entry(_('Manage recurring cards'), 'project', 'MANAGE_RECURRING'),
      entry(_('Manage card reminders'), 'project', 'MANAGE_REMINDERS'),
      entry(_('Manage shared views'), 'project', 'MANAGE_SHARED_VIEWS'),
      entry(_('Manage contexts'), 'card_group_type', 'CREATE', 'EDIT', 'DELETE'),
      entry(_('Manage types'), 'card_model', 'CREATE', 'EDIT', 'DELETE'),
      entry(_('Manage log categories'), 'card_log_type', 'CREATE', 'EDIT', 'DELETE'),
      entry(_('Manage forms'), 'request_form', 'CREATE', 'EDIT', 'DELETE'),
      entry(_('Manage workspace-wide automated actions'), 'project', 'MANAGE_AUTO_ACTIONS'),
      entry(_('Manage members'), 'project', 'ACCESS'),
      entry(_('Manage workspace settings'), 'project', 'OPTIONS'),
      entry(_('Generate PII reports'), 'project', 'MANAGE_PII_DATA'),
      entry(_('Add, edit or remove fields'), 'project', 'MANAGE_ATTRIBUTES'),
      entry(_('Import data into the workspace'), 'project', 'IMPORT_DATA'),
      entry(_('Export data from the workspace'), 'project', 'EXPORT_DATA'),
    ],
  },
]

/**
 * Only these three actions have a label here, and the service is typed as partial, so a reader
 * must cope with undefined, for instance for ARCHIVE.
 */
export const makeRoleActionLabels = () => ({ CREATE: _('Create'), EDIT: _('Edit'), DELETE: _('Delete') })
