/*
 * Lets people choose a field and a value for 'set_attribute' automations, using the editors that
 * cards have. The menu factory gets an ActionTypeAttributeGroup, whose setter turns each chosen
 * value into an addAction or updateAction call in place of a change to a card. For editing, the
 * stored setting is matched to a current field and put in the form that the editor shows.
 */
import type { MenuItemSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { Attribute, CardGroupAction, FieldValue, Project } from '@/services/records'
import type { ActionMenuItemFactory, AutomationEditor, AutomationPlace } from './actionMenuItemFactory'
import { ActionTypeAttributeGroup } from './ActionTypeAttributeGroup'
import { appendingPicks } from './appendToGroupItems'

/** The field goes by name and type, so that the automation works for every card type that has such a one. */
type Setting = Pick<FieldValue, 'name' | 'type' | 'value'>

const optionsOf = ({ name, type }: Attribute, value: unknown) => ({ attr: { name, value, type } })

/** Automations that give a field a value, chosen in that field's own editor. */
export class SetAttributeItems
  extends Injectable('attributeGroupMenuFactory', 'attributeTypes', 'cardGroupActions', 'cardModelStore')
  implements ActionMenuItemFactory
{
  getCreatorMenuItem(place: AutomationPlace): MenuItemSpec | undefined {
    const fields = new ActionTypeAttributeGroup(
      this.candidates(place.project),
      place.parent,
      (field, value) =>
        this.cardGroupActions.addAction(place.group, 'set_attribute', optionsOf(field, value)),
    )
    const submenu = this.attributeGroupMenuFactory.getItems(this.menuOptions(place, fields, []))
    // With no items there is no entry at all, which getItems of the menu factory for action types
    // skips.
    return submenu.length ? { label: _('Set field'), submenu, resetAfterAction: true } : undefined
  }

  getEditorMenuItem(automation: CardGroupAction, place: AutomationPlace): AutomationEditor | undefined {
    const attr = automation.options.attr as Setting | undefined
    // The setting holds no field id, so name and type must both match. If the field was renamed or
    // its card type disabled, nothing is found and the automation has no editor.
    const field = this.candidates(place.project).find(
      ({ name, type }) => name === attr?.name && type === attr.type,
    )
    if (!attr || !field) return
    const fields = new ActionTypeAttributeGroup([field], place.parent, (_field, value) =>
      this.cardGroupActions.updateAction(place.group, automation, optionsOf(field, value)),
    )
    // The editor gets the id of the matched field, which the stored setting lacks.
    const entry = { ...attr, id: field.id, value: this.shownValue(attr) }
    const item = this.attributeGroupMenuFactory.getItem(field, this.menuOptions(place, fields, [entry]))
    if (!item) return
    // AutomationEditor does not allow tabs. An item that has them, or that has no submenu, becomes
    // the single row of a panel instead of being opened up.
    return item.submenu && !item.options?.withTabs
      ? { submenu: item.submenu as AutomationEditor['submenu'], options: item.options }
      : { submenu: [item] }
  }

  private candidates(project: Project): Attribute[] {
    const fits = ({ type }: Attribute) => {
      // A type that attributeTypes does not know yields an empty object and is left out;
      // 'group_type' passes whether it is copyable or not.
      const { copyable, isFile } = this.attributeTypes.get(type) ?? {}
      // A file cannot travel in the options of an automation.
      return type === 'group_type' || (!!copyable && !isFile)
    }
    return this.cardModelStore.scopedByEnabled(project).getAttributesFromModels(fits).sort().toArray()
  }

  private shownValue({ type, value }: Setting): unknown {
    // A type's own formatter goes first. Otherwise types with arrayValue get the value wrapped: a
    // stored 5 is shown as [5], and stays 5 for other types.
    const { formatValueFromAutoAction, arrayValue } = this.attributeTypes.get(type) ?? {}
    if (formatValueFromAutoAction) return formatValueFromAutoAction(value)
    return arrayValue ? [value] : value
  }

  private menuOptions(
    place: AutomationPlace,
    attributeGroup: ActionTypeAttributeGroup,
    attributes: FieldValue[],
  ) {
    const { project } = place
    // The obj here is no card: it only carries the values to show, and ActionTypeAttributeGroup
    // ignores it when it writes.
    return {
      project,
      attributeGroup,
      obj: { attributes, project_id: project.id },
      noClear: true,
      isTemplate: true,
      resetAfterAction: true,
      groupsMenuOptions: appendingPicks(place),
    }
  }
}
