/*
 * Describes a password protected text field whose widget and editor are fetched on demand. In
 * lists it is a lock icon made without a look at the entry, so it reveals nothing about the value.
 */
import { _ } from '@/app/common/translation'
import type { AttributeTypeDescriptor } from '../../descriptor'

export const attributeTypeEncryptedText: AttributeTypeDescriptor<'encrypted_text'> = {
  name: 'encrypted_text',
  get title() {
    return _('Encrypted text field')
  },
  get description() {
    return _('A password protected text field which is encrypted client-side using AES256')
  },
  icon: 'lock',
  availableFor: ['card'],
  copyable: true,
  widgetDirective: () => import('./AttributeTypeEncrypted.vue'),
  editorDirective: () => import('./AttributeTypeEncryptedEditor.vue'),
  getReprWidgets: (_object, _entry, { name }) => [{ type: 'icon', icon: 'lock', value: true, tooltip: name }],
}
