import type { MenuItemSpec } from '@/app/common/menu'
import { OptionsFormMenu, type OptionsFormMenuParams } from '@/app/common/options'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { CardActionType, CardGroupAction } from '@/services/records'
import type { ActionMenuItemFactory, AutomationEditor, AutomationPlace } from './actionMenuItemFactory'

/** Actions that are set up in the form that the server describes. */
export class DefaultActionItems extends Injectable('cardGroupActions') implements ActionMenuItemFactory {
  getCreatorMenuItem(
    { group, project }: AutomationPlace,
    { name, title, options }: CardActionType,
  ): MenuItemSpec {
    const params: OptionsFormMenuParams = {
      options,
      project,
      onSubmit: (values) => this.cardGroupActions.addAction(group, name, values),
    }
    return {
      label: _(title),
      submenu: [{ component: OptionsFormMenu, params, resetAfterAction: true }],
    }
  }

  getEditorMenuItem(
    automation: CardGroupAction,
    { group, project }: AutomationPlace,
    { options }: CardActionType,
  ): AutomationEditor {
    const params: OptionsFormMenuParams = {
      options,
      project,
      values: automation.options,
      btnLabel: _('Save'),
      onSubmit: (values) => this.cardGroupActions.updateAction(group, automation, values),
    }
    return { submenu: [{ component: OptionsFormMenu, params, backAfterAction: true }] }
  }
}
