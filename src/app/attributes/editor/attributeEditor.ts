import type { DropConfig } from '@/app/common/drops'
import { Injectable } from '@/app/registry'
import { rootScreen, type Screen } from '@/app/screen'
import type { FieldEditing } from '../descriptor'
import AttributeEditor from './AttributeEditor.vue'

declare module '@/app/registry' {
  interface Services {
    attributeEditor: AttributeEditorService
  }
}

interface Opening extends FieldEditing {
  dropConfig?: DropConfig
  /** The editor outlives the screen that opens it. */
  isolatedScope?: boolean
}

/** In the place of the cell, so that a click on the next one is a click on that. */
const inCell = ({ offsetWidth, offsetHeight }: HTMLElement, props: object) => ({
  props: {
    ...props,
    class: 'is-in-cell',
    style: { '--cell-width': `${offsetWidth}px`, '--cell-height': `${offsetHeight}px` },
  },
  dropConfig: { attachOptions: { attachment: 'top left', targetAttachment: 'top left' } } as const,
})

/** Opens the editor of a field beside an element. */
export class AttributeEditorService extends Injectable('attributeDropdown', 'attributeTypes') {
  /** Without a `value`, the editor follows that of the object. */
  open(target: HTMLElement, screen: Screen, { dropConfig, isolatedScope, ...editing }: Opening): void {
    const host = isolatedScope ? rootScreen : screen
    const { onDone, ...props } = editing
    const { attributeGroup, attribute, obj, value } = props
    const { editorOpener: opener, editorOptions } = this.attributeTypes.get(attribute.type) ?? {}
    if (editorOptions?.inCell && target.matches('[role="cell"]')) {
      this.attributeDropdown.open(target, host, {
        content: AttributeEditor,
        ...inCell(target, props),
        onDone,
      })
    } else if (opener) {
      const held = value ?? attributeGroup.getObjAttribute(obj, attribute)?.value
      opener({ ...editing, value: held }, { target, screen: host, dropConfig })
    } else {
      this.attributeDropdown.open(target, host, { content: AttributeEditor, props, dropConfig, onDone })
    }
  }
}
