/*
 * Describes the yes/no field type: its texts, its abilities, and how its values are shown,
 * compared, filtered and grouped. Other code finds it by name among the attribute types and calls
 * these members.
 */
import { _ } from '@/app/common/translation'
import { fieldTerm } from '@/app/common/vql'
import { services } from '@/app/registry'
import type { AttributeTypeDescriptor } from '../../descriptor'
import { cmp } from '../../values'

export const attributeTypeBool: AttributeTypeDescriptor<'bool'> = {
  name: 'bool',
  // Getters, so the text is translated when it is read and not when the module loads.
  get title() {
    return _('Yes/No value')
  },
  get description() {
    return _('Toggle between enabled or disabled state')
  },
  icon: 'check-square-o',
  important: true,
  groupable: true,
  defaultValue: false,
  defaultValueIsUngrouped: true,
  sortable: true,
  filterable: true,
  batchable: true,
  copyable: true,
  widgetDirective: () => import('./AttributeTypeBool.vue'),
  getReprWidgets(_object, entry, { name }) {
    const [icon, cssclass] = entry?.value ? ['check', 'is-true'] : ['times', 'is-false']
    // The value true says that the icon is enough: no text is drawn, and `filter` keeps the widget
    // even for a "no".
    return [{ type: 'icon', icon, cssclass, value: true, tooltip: name }]
  },
  compare: (_a, a, _b, b) => cmp(Number(a?.value), Number(b?.value)),
  equals({ value: held }, value) {
    if (typeof held !== 'boolean') return false
    // The groups of a search come with the server's own titles.
    return [held, ...(held ? ['Yes', _('Yes')] : ['No', _('No')])].includes(value as boolean | string)
  },
  getFilters: (_project, { name }, append) => [
    { label: _('Yes'), action: () => append(fieldTerm(name, '=', 'yes')) },
    { label: _('No'), action: () => append(fieldTerm(name, '=', 'no')) },
  ],
  fillCardGroupByStore(board, model, field, store) {
    const { attributeTypesUtils } = services
    const groups = [
      { value: true, title: _('Yes') },
      { value: false, title: _('No'), matchUngrouped: true },
    ]
    for (const group of groups) {
      attributeTypesUtils.createDynamicGroupForAttribute(store, board, model, field, group)
    }
  },
}
