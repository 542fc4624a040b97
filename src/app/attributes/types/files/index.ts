/*
 * Describes a field that holds a list of files, both stored ones and ones just picked on the
 * device. Lists show their number as a counter, which needs an entry with an array.
 */
import { _ } from '@/app/common/translation'
import type { StoredFile } from '@/services/records'
import type { AttributeTypeDescriptor } from '../../descriptor'
import { idOf, popBy } from '../../values'

export const attributeTypeFiles: AttributeTypeDescriptor<'files'> = {
  name: 'files',
  get title() {
    return _('Files')
  },
  get description() {
    return _('Attach files')
  },
  icon: 'files-o',
  important: true,
  availableFor: ['card', 'form'],
  copyable: true,
  arrayValue: true,
  isFile: true,
  widgetBreakline: true,
  widgetDirective: () => import('./AttributeTypeFiles.vue'),
  editorDirective: () => import('./AttributeTypeFilesEditor.vue'),
  editorOptions: { async: true },
  getReprWidgets: (_object, entry, { name }) => [
    {
      type: 'counter',
      icon: 'paperclip',
      value: (entry?.value as unknown[]).length,
      aggregate: 'files',
      tooltip: name,
    },
  ],
  /** What was picked on the device has no id yet, and goes as it is. */
  formatValueItemToServer: (file) => (file as StoredFile).id ?? file,
  popValue(held, file) {
    // The same object is looked for first, because files from the device have no id to tell them
    // apart. Otherwise the file is matched by id. The held array is changed in place.
    if (held.includes(file)) held.splice(held.indexOf(file), 1)
    else popBy(idOf)(held, file)
  },
}
