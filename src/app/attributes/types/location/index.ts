/*
 * Describes a field that holds an address as text. Editor and form come from `inputWidget`, while
 * the value is shown by a widget of its own.
 */
import { _ } from '@/app/common/translation'
import { defaultAttributeFilters } from '../../defaultAttributeFilters'
import type { AttributeTypeDescriptor } from '../../descriptor'
import { inputWidget } from '../input'

export const attributeTypeLocation: AttributeTypeDescriptor<'location'> = {
  name: 'location',
  get title() {
    return _('Location')
  },
  get description() {
    return _('An address displayed on a map')
  },
  icon: 'map-marker',
  filterable: true,
  batchable: true,
  copyable: true,
  canHaveDefaultValue: true,
  importKey: true,
  ...inputWidget,
  // Has to follow the spread, which brings a `widgetDirective` too: the later one wins.
  widgetDirective: () => import('./AttributeTypeLocation.vue'),
  widgetBreakline: true,
  getReprWidgets: (_object, entry, { name }) => [
    { type: 'label', icon: 'map-marker', value: entry?.value, tooltip: name },
  ],
  getFilters: defaultAttributeFilters,
}
