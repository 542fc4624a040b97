/*
 * Builds the menu in which the user picks the type of a new field. The registered types are
 * filtered by context and then divided between a first level and a "More types" submenu, with
 * categories adding their own sections or submenus to either. Choosing an item hands its type to
 * the caller's `onCreate`, along with the current state of the "only this type" checkbox.
 */
import type { MenuItemSpec, MenuSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { AttributeTypeCategory } from '../attributeTypeCategories'
import type { AttributeTypeDescriptor } from '../descriptor'

declare module '@/app/registry' {
  interface Services {
    addAttributeMenuFactory: AddAttributeMenuFactory
  }
}

/** Where a field is about to be made. */
export type FieldContext = 'card' | 'form' | 'logs'
/** With `onlyModel`, the field is meant for the cards of one type only. */
export type OnCreateAttribute = (type: AttributeTypeDescriptor, onlyModel: boolean) => unknown

/** With fewer important types than this, all stand on the first level. */
const fewest = 5

function categoryItems(
  { submenu, title, icon }: AttributeTypeCategory,
  items: MenuItemSpec[],
): MenuItemSpec[] {
  // A category with a submenu vanishes when no type is left for it; otherwise its items continue
  // the current level after a separator.
  if (submenu) return items.length ? [{ label: title, icon, submenu: items }] : []
  return [{ label: '--' }, ...(title ? [{ subheader: title }] : []), ...items]
}

/** The types that a new field can have. */
export class AddAttributeMenuFactory extends Injectable('attributeTypeCategories', 'attributeTypes') {
  get(context: FieldContext | undefined, onCreate: OnCreateAttribute, showOnlyModelOption = false): MenuSpec {
    return {
      options: { title: _('Add a field of type...') },
      config: this.getItems(context, onCreate, showOnlyModelOption),
    }
  }

  getItems(
    context: FieldContext | undefined,
    onCreate: OnCreateAttribute,
    showOnlyModelOption = false,
  ): MenuItemSpec[] {
    // One variable for both checkboxes and all actions of this menu, so a change on one level
    // counts on the other. Without the option it stays true.
    let onlyModel = true
    const check = (): MenuItemSpec[] => {
      if (!showOnlyModelOption) return []
      const toggle = (isChecked: boolean) => (onlyModel = isChecked)
      return [{ checkbox: true, label: _('Only add to current type'), value: () => onlyModel, toggle }]
    }
    const itemOf = (type: AttributeTypeDescriptor): MenuItemSpec => ({
      icon: type.icon,
      label: type.title,
      help: type.description,
      action: () => onCreate(type, onlyModel),
    })

    // No context means no restriction, and a type without `availableFor` fits every context.
    const types = this.attributeTypes
      .getAll()
      .filter(
        ({ hidden, availableFor }) => !hidden && (!context || (availableFor?.includes(context) ?? true)),
      )
    const important = types.filter((type) => type.important)
    // With four important types out of twelve this is empty and all twelve stand on the first
    // level; with five, the other seven move to the submenu.
    const others = important.length < fewest ? [] : types.filter((type) => !type.important)
    const inCategory = (label?: string) => others.filter(({ category }) => category === label).map(itemOf)

    const items = (others.length ? important : types).map(itemOf)
    const more = inCategory(undefined)
    for (const category of this.attributeTypeCategories.get()) {
      const level = category.important ? items : more
      level.push(...categoryItems(category, inCategory(category.label)))
    }
    if (others.length) items.push({ label: '--' }, { label: _('More types'), submenu: [...more, ...check()] })
    return [...items, ...check()]
  }
}
