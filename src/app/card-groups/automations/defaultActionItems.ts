import type { MenuItemSpec } from '@/app/common/menu'
import type { OptionsFormMenuParams } from '@/app/common/options'
import { promised } from '@/app/common/records/write'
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
      onSubmit: (values) =>
        promised<CardGroupAction>((done, failed) =>
          this.cardGroupActions.addAction(group, name, values, done, failed),
        ),
    }
    return {
      label: _(title),
      submenu: [{ component: 'options-form-menu-component', params, resetAfterAction: true }],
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
      onSubmit: (values) =>
        promised((done, failed) =>
          this.cardGroupActions.updateAction(group, automation, values, done, failed),
        ),
    }
    return { submenu: [{ component: 'options-form-menu-component', params, backAfterAction: true }] }
  }
}
