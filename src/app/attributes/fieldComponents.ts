import type { Component } from 'vue'
import { lazy } from '@/app/common/lazy'
import type { Attribute, Project } from '@/services/records'
import type { AttributeGroup } from './AttributeGroup'
import type { FieldOwner } from './descriptor'

/** One field on one object. */
export interface FieldPlace {
  project?: Project | null
  /** Performs every read and write. */
  attributeGroup: AttributeGroup
  /** Changes in place, with no signal of its own: read it through `useDefinition`. */
  attribute: Attribute
  obj: FieldOwner
}

/** What every widget, form widget and editor of a field type is given. */
export interface FieldProps<Value = unknown> extends FieldPlace {
  /** Follows the object, also while it is being edited. */
  value?: Value | null
  /** The value may be changed. */
  editable?: boolean
  /** The definition may be changed. */
  attributeEditable?: boolean
  isTemplate?: boolean
  /** Where the grid stands: "top" for the fields above the tabs. */
  container?: string | null
  /** An editor inside a menu, which losing the focus does not end. */
  embedded?: boolean
}

/** What an editor tells the drop or menu that holds it. A widget that serves as an editor does the same. */
export interface FieldEditorEmits {
  /** Saved or given up. */
  done: []
  /** Its size has changed. */
  update: []
  /** Ready to be seen. Only types with `editorOptions.async` have to say so. */
  init: []
}

/** A component that takes `FieldProps`: `() => import('./AttributeTypeBool.vue')`. */
export type FieldComponent = () => Promise<{ default: Component }>

/** The members of a descriptor that hold such a component. */
export const fieldComponentRoles = ['widgetDirective', 'editorDirective', 'formDirective'] as const
export type FieldComponentRole = (typeof fieldComponentRoles)[number]

const made = new WeakMap<FieldComponent, Component>()

/** Its place in the grid is kept free, so nothing has to show while the code arrives. */
export function fieldComponent(load: FieldComponent): Component {
  if (!made.has(load)) made.set(load, lazy(load, { placeholder: null }))
  return made.get(load)!
}
