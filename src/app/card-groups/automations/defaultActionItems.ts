/*
 * Sets up automations through a form generated from the options of their action type. Creating
 * sends the submitted values as they are. Editing first passes them through settingsToSave,
 * together with the values that the form started from and a way to read the stored ones, and
 * writes the outcome.
 */
import type { MenuItemSpec } from '@/app/common/menu'
import { OptionsFormMenu, type OptionsFormMenuParams } from '@/app/common/options'
import { settingsToSave } from '@/app/common/panels/changesToSave'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { CardActionType, CardGroupAction } from '@/services/records'
import type { ActionMenuItemFactory, AutomationEditor, AutomationPlace } from './actionMenuItemFactory'

/** Actions that are set up in the form that the server describes. */
export class DefaultActionItems
  extends Injectable('cardGroupActions', 'cardGroupActionStore')
  implements ActionMenuItemFactory
{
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
    { group, parent, project }: AutomationPlace,
    { options }: CardActionType,
  ): AutomationEditor {
    const original = automation.options
    // The list is loaded afresh, since a colleague may have edited the automation while the form
    // was open. When the answer no longer has it, the starting values are used instead.
    const read = async () => {
      const stored = await this.cardGroupActionStore.loader().loadAll(group, parent)
      return stored.find(({ id }) => id === automation.id)?.options ?? original
    }
    const params: OptionsFormMenuParams = {
      options,
      project,
      values: original,
      btnLabel: _('Save'),
      // updateAction runs only after settingsToSave has resolved, and gets its result rather than
      // the raw form values.
      onSubmit: (edited) =>
        settingsToSave({ original, edited, read }).then((values) =>
          this.cardGroupActions.updateAction(group, automation, values),
        ),
    }
    return { submenu: [{ component: OptionsFormMenu, params, backAfterAction: true }] }
  }
}
