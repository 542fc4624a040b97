/*
 * Draws a long text as plain text with a button to expand it, or nothing when the value is empty.
 */
import { h } from 'vue'
import { Icon } from '@/app/common/icons'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { ReprComponent } from './reprWidget'

/** The beginning of a long text, without its markup. */
export const AttributeReprContent: ReprComponent = ({ value }) => {
  if (!value) return
  return h('span', { class: 'attribute-repr-content' }, [
    h('p', services.textFormatter.convertMarkdownToPlainText(value as string)),
    h(
      'button',
      { type: 'button', class: 'icon-button expand', 'aria-label': _('Open') },
      h(Icon, { name: 'expand' }),
    ),
  ])
}
// Vue passes undeclared names on to the root element as attributes, so `widgets` is listed though
// unused.
AttributeReprContent.props = ['widgets', 'value']
