import type { Component } from 'vue'
import { lazy } from '../lazy'
import type { MenuItemType } from './items'
import MenuItemCheckbox from './items/MenuItemCheckbox.vue'
import MenuItemColorpicker from './items/MenuItemColorpicker.vue'
import MenuItemComponent from './items/MenuItemComponent.vue'
import MenuItemDefault from './items/MenuItemDefault.vue'
import MenuItemDesc from './items/MenuItemDesc.vue'
import MenuItemExpandableItems from './items/MenuItemExpandableItems.vue'
import MenuItemFilepicker from './items/MenuItemFilepicker.vue'
import MenuItemIconpicker from './items/MenuItemIconpicker.vue'
import MenuItemImagepicker from './items/MenuItemImagepicker.vue'
import MenuItemInput from './items/MenuItemInput.vue'
import MenuItemSelectbox from './items/MenuItemSelectbox.vue'
import MenuItemSeparator from './items/MenuItemSeparator.vue'
import MenuItemSubheader from './items/MenuItemSubheader.vue'

/** What draws each type of item. */
export const itemComponents: Record<MenuItemType, Component> = {
  default: MenuItemDefault,
  checkbox: MenuItemCheckbox,
  input: MenuItemInput,
  colorpicker: MenuItemColorpicker,
  iconpicker: MenuItemIconpicker,
  datepicker: lazy(() => import('./items/MenuItemDatepicker.vue')),
  selectbox: MenuItemSelectbox,
  imagepicker: MenuItemImagepicker,
  filepicker: MenuItemFilepicker,
  component: MenuItemComponent,
  desc: MenuItemDesc,
  separator: MenuItemSeparator,
  subheader: MenuItemSubheader,
  'expandable-items': MenuItemExpandableItems,
}
