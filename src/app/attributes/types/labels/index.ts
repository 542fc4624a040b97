/*
 * Describes a hidden field whose value is a list of pairs, text first and colour second. Adding
 * and removing are both keyed by `firstOf`.
 */
import { _ } from '@/app/common/translation'
import type { AttributeTypeDescriptor } from '../../descriptor'
import { appendBy, firstOf, popBy } from '../../values'
import type { Label } from './useLabelInput'

/** Free texts with a colour, which groups have replaced. */
export const attributeTypeLabels: AttributeTypeDescriptor<'labels'> = {
  name: 'labels',
  get title() {
    return _('Labels')
  },
  get description() {
    return _('List of text labels')
  },
  icon: 'tags',
  hidden: true,
  arrayValue: true,
  widgetDirective: () => import('./AttributeTypeLabels.vue'),
  // Expects a list. The text is also the tooltip, and a label without a colour passes its null or
  // undefined on.
  getReprWidgets: (_object, entry) =>
    (entry?.value as Label[]).map(([text, bgcolor]) => ({
      type: 'border',
      value: text,
      bgcolor,
      tooltip: text,
    })),
  appendValue: appendBy(firstOf),
  popValue: popBy(firstOf),
}
