/*
 * Turns the fields of one object into menu items through which their values are edited. Each field
 * goes through `getItem`, which drops those that cannot be edited here and picks one of three
 * forms: a groups menu, an action that opens the type's own editor, or a submenu holding the
 * general editor component. The options travel unchanged through all these steps and decide about
 * clearing, navigation and the overrides of the groups menu.
 */
import type { GroupsMenuOptions } from '@/app/card-groups/menus/groupsMenuFactory'
import { ModelAttributeGroup } from '@/app/card-models/ModelAttributeGroup'
import { byName } from '@/app/common/byName'
import { lazy } from '@/app/common/lazy'
import type { MenuItemSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import { rootScreen } from '@/app/screen'
import type { Attribute, Card } from '@/services/records'
import type { AttributeTypeDescriptor } from '../descriptor'
import type { EditorMenuParams } from '../editor/editorMenuParams'
import type { FieldPlace } from '../fieldComponents'

declare module '@/app/registry' {
  interface Services {
    attributeGroupMenuFactory: AttributeGroupMenuFactory
  }
}

/**
 * Loaded through a dynamic import, so the editor does not have to come with the module that builds
 * the menu.
 */
const AttributeEditorMenu = lazy(() => import('../editor/AttributeEditorMenuComponent.vue'))

export interface AttributeGroupMenuOptions extends Omit<FieldPlace, 'attribute'> {
  /** Laid over those of the menus for labels and multiple choices. */
  groupsMenuOptions?: Partial<GroupsMenuOptions>
  noClear?: boolean
  /** After an edit the menu returns to its first panel, not to the one before. */
  resetAfterAction?: boolean
  isTemplate?: boolean
}

/** The fields of a set that the user may edit, each with its editor inside the menu. */
export class AttributeGroupMenuFactory extends Injectable(
  'attributeTypes',
  'cardGroupTypeStore',
  'cardStore',
  'groupsMenuFactory',
  'rolePermissions',
) {
  get(options: AttributeGroupMenuOptions): { config: () => MenuItemSpec[] } {
    // A function, so that each call reads the fields and rights anew instead of keeping a list
    // from when the menu was made.
    return { config: () => this.getItems(options) }
  }

  getItems(options: AttributeGroupMenuOptions): MenuItemSpec[] {
    // A grid may show the same set in its own order.
    const fields = options.attributeGroup.toArray().sort(byName)
    // `getItem` answers undefined for a field to skip, and the empty array makes `flatMap` drop
    // it.
    return fields.flatMap((field) => this.getItem(field, options) ?? [])
  }

  getItem(attribute: Attribute, options: AttributeGroupMenuOptions): MenuItemSpec | undefined {
    const { project, attributeGroup, obj } = options
    const type = this.attributeTypes.get(attribute.type)
    if (!type || type.decorative) return
    const mayEdit =
      project && this.rolePermissions.isAllowedInProject(project, 'attribute', 'EDIT', attribute.id)
    // Without a project `mayEdit` is falsy, so a set that needs the right then offers nothing.
    // This stands before the branches below, so it holds for group fields too.
    if (attributeGroup.needsEditRight && !mayEdit) return
    if (type.name === 'group_type') return this.groupsItem(attribute, options)

    const place = { project, attributeGroup, attribute, obj }
    const { editorOpener } = type
    if (!editorOpener) return { label: attribute.name, submenu: this.editorItems(type, place, options) }
    return {
      label: attribute.name,
      action() {
        // Read when the item is chosen, so the editor starts from the value of that moment and not
        // from the one at menu creation.
        const value = attributeGroup.getObjAttribute(obj, attribute)?.value
        editorOpener({ ...place, value, attributeEditable: true }, { screen: rootScreen })
      },
    }
  }

  private editorItems(
    type: AttributeTypeDescriptor,
    place: FieldPlace,
    options: AttributeGroupMenuOptions,
  ): MenuItemSpec[] {
    const after = options.resetAfterAction ? { resetAfterAction: true } : { backAfterAction: true }
    const params: EditorMenuParams = { data: () => ({ ...place, isTemplate: !!options.isTemplate }) }
    const editor: MenuItemSpec = { component: AttributeEditorMenu, params, ...after }
    // Only an explicit false prevents clearing; a type that says nothing about `clearable` gets
    // the item.
    const isComputed = type.statelessAsync || type.widgetOptions?.clearable === false
    if (options.noClear || isComputed) return [editor]
    const clear = () => place.attributeGroup.clearObjAttribute(place.obj, place.attribute)
    return [editor, { label: '--' }, { label: _('Clear'), action: clear, focusOnLoad: false, ...after }]
  }

  private groupsItem(field: Attribute, options: AttributeGroupMenuOptions): MenuItemSpec | undefined {
    const { project, attributeGroup, groupsMenuOptions } = options
    const groupType = this.cardGroupTypeStore.tryGet(field.group_type_id)
    // Moving the card between groups needs a right of its own, besides the edit right checked in
    // `getItem`.
    if (!project || !groupType || !this.rolePermissions.canMoveCardsInThisGroupType(project, groupType.id))
      return
    const card = options.obj as Card
    // Later spreads win: the caller's options replace the defaults, and for a
    // `ModelAttributeGroup` the card is set again last, so those options cannot change it. Where a
    // card can be in one group only, a choice leads back; otherwise the menu stays open for more.
    const menu = this.groupsMenuFactory.get({
      groupType,
      backAfterToggle: groupType.one_group_per_card,
      noCloseAfterToggle: !groupType.one_group_per_card,
      parent: this.cardStore.tryGet(card.parent_id) ?? card,
      card,
      ...groupsMenuOptions,
      ...(attributeGroup instanceof ModelAttributeGroup && { card }),
    })
    return { label: field.name, submenu: menu.config, options: menu.options }
  }
}
