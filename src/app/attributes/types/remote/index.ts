/*
 * Describes two card fields that deal with an outside address: a value that is fetched from it,
 * and a button that posts to it. Neither names an editor. Only the value has a short form for
 * places without a widget.
 */
import { _ } from '@/app/common/translation'
import type { AttributeTypeDescriptor } from '../../descriptor'

export const attributeTypeRemoteValue: AttributeTypeDescriptor<'remote_value'> = {
  name: 'remote_value',
  get title() {
    return _('Value from external source')
  },
  get description() {
    return _('The value of the attribute comes from a GET request to an URL')
  },
  icon: 'plug',
  category: 'remote',
  availableFor: ['card'],
  statelessAsync: true,
  notConvertible: true,
  widgetDirective: () => import('./AttributeTypeRemoteValue.vue'),
  getReprWidgets(_object, entry, { name }) {
    const { data } = entry?.value as { data: unknown }
    // `typeof null` is "object" as well, hence the second test. An object or a list such as [1, 2]
    // is reduced to a table icon, while 42 or null goes into the label below.
    if (typeof data === 'object' && data) return [{ type: 'icon', icon: 'table', value: true, tooltip: name }]
    return [{ type: 'label', value: data, tooltip: name }]
  },
}

export const attributeTypeRemoteActionButton: AttributeTypeDescriptor<'remote_action_btn'> = {
  name: 'remote_action_btn',
  get title() {
    return _('Remote Action Button')
  },
  get description() {
    return _('Perform a POST request to a URL and show the output')
  },
  icon: 'bolt',
  category: 'remote',
  availableFor: ['card'],
  decorative: true,
  widgetDirective: () => import('./AttributeTypeRemoteActionBtn.vue'),
}
