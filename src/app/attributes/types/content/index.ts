/*
 * Describes the Markdown text field. Lists show an icon in place of the text, and
 * setReprEventListeners makes that element open the text on a click. Widget, editor and form are
 * dynamic imports, fetched when their functions are called.
 */
import type { Drop } from '@/app/common/drops'
import { lazy } from '@/app/common/lazy'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import { defaultAttributeFilters } from '../../defaultAttributeFilters'
import type { AttributeTypeDescriptor } from '../../descriptor'
import { AttributeReprContent } from '../../representation/AttributeReprContent'
import { isEmptyValue } from '../../values'

const ContentText = lazy(() => import('./ContentText.vue'))

export const attributeTypeContent: AttributeTypeDescriptor<'content'> = {
  name: 'content',
  get title() {
    return _('Rich text content')
  },
  get description() {
    return _('A long text with support for Markdown')
  },
  icon: 'paragraph',
  important: true,
  filterable: true,
  batchable: true,
  copyable: true,
  canHaveDefaultValue: true,
  widgetDirective: () => import('./AttributeTypeContent.vue'),
  widgetBreakline: true,
  editorDirective: () => import('./AttributeTypeContentEditor.vue'),
  formDirective: () => import('./AttributeTypeContentForm.vue'),
  reprComponent: AttributeReprContent,
  getReprWidgets: (_object, _entry, { name }) => [
    { type: 'icon', iconClass: 'bi-text-left', value: true, tooltip: name },
  ],
  /** The text opens beside the element, in its editor if it can be edited. */
  setReprEventListeners(element, screen, fields, field, object, editable) {
    // Kept between clicks, because toggle needs the dropdown that the click before has left.
    let drop: Drop | undefined
    const onClick = (event: MouseEvent) => {
      // Keeps the click from also reaching handlers on the elements around this one.
      event.stopPropagation()
      if (editable && fields.openEditor) return fields.openEditor(object, field, element, screen)
      // Read at the time of the click, not when the listener is set, so the dropdown gets the
      // value as it is then. An empty text opens nothing.
      const text = fields.getObjAttributeValue(object, field)
      if (isEmptyValue(text)) return
      drop = services.dropdown.toggle(drop, element, screen, {
        content: ContentText,
        contentProps: { text, obj: object },
        classes: 'drop-theme-arrow attribute-editor-dropdown',
      })
    }
    element.addEventListener('click', onClick)
    // The caller has to run this when the element is given up or bound anew, or a click would be
    // handled twice.
    return () => element.removeEventListener('click', onClick)
  },
  getFilters: defaultAttributeFilters,
}
