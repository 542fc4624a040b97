/*
 * Builds the menu in which a user picks a log category for a workspace, adds a new one or takes
 * one away. The caller's pick receives the chosen category, whether it was in the list or has just
 * been created. Changes go through projectLogTypeActions, and the menu watches
 * projectLogTypeStore, from which the list is read anew each time the items are built.
 */
import { combinedWatch, type MenuItemSpec, type MenuSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { Project } from '@/services/records'
import type { StoredLogType } from '../projectLogTypeStore'

declare module '@/app/registry' {
  interface Services {
    logTypeMenuFactory: LogTypeMenuFactory
  }
}

type Pick = (type: StoredLogType) => void

/** Nothing here brings a category back, nor the hours in it. */
const lossOf = ({ name, is_project_specific }: StoredLogType): string =>
  is_project_specific
    ? _('All that was logged as “{name}”, such as hours, will be deleted for everybody.', { name })
    : _('All that was logged as “{name}”, such as hours, will be hidden in this workspace for everybody.', {
        name,
      })

/** The categories of a workspace's logs: to pick one, to add one, to remove one. */
export class LogTypeMenuFactory extends Injectable(
  'projectLogTypeActions',
  'projectLogTypeStore',
  'rolePermissions',
  'swalService',
) {
  get(project: Project, pick: Pick): MenuSpec {
    return {
      config: () => () => this.getItems(project, pick),
      options: { watch: combinedWatch(this.projectLogTypeStore) },
    }
  }

  getItems(project: Project, pick: Pick): MenuItemSpec[] {
    const types = this.projectLogTypeStore.scopedByProject(project).query().sortBy('name').toArray()
    const items = types.map((type) => this.itemOf(project, type, pick))
    // Without the right to create there is no field, so the menu can be empty.
    if (!this.rolePermissions.isAllowedInProject(project, 'card_log_type', 'CREATE')) return items
    const field: MenuItemSpec = {
      input: true,
      placeholder: _('Add new category'),
      resetOnSubmit: true,
      focusOnLoad: !types.length,
      // A new category is picked as soon as it is created; if creating it fails, pick isn't
      // called.
      submit: (name: string) => this.projectLogTypeActions.createInProject(project, name).then(pick),
    }
    // The separator needs something above it. In an empty workspace the field stands alone and
    // takes the focus.
    return types.length ? [...items, '--', field] : [field]
  }

  private itemOf(project: Project, type: StoredLogType, pick: Pick): MenuItemSpec {
    const { projectLogTypeActions, rolePermissions, swalService } = this
    return {
      label: type.name,
      action: () => pick(type),
      buttons: [
        {
          classes: 'model-menu-edit-button',
          icon: type.is_project_specific ? 'trash' : 'times',
          tooltip: type.is_project_specific ? _('Delete') : _('Remove'),
          // A category that has no id yet can't be removed, as the right to do so is checked by
          // id.
          enabled: () =>
            !!type.id && rolePermissions.isAllowedInProject(project, 'card_log_type', 'DELETE', type.id),
          // A category of this workspace alone is deleted, while a shared one is only taken out of
          // it. Icon, label and warning all follow the same flag, so they have to change together.
          action: () =>
            void swalService.confirmDelete(
              _('Are you sure?'),
              lossOf(type),
              type.is_project_specific ? _('Delete') : _('Remove'),
              () => projectLogTypeActions.disableOrDelete(project, type),
            ),
        },
      ],
    }
  }
}
