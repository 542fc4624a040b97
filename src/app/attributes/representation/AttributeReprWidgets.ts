import { h, type FunctionalComponent, type StyleValue } from 'vue'
import { textColor } from '@/app/common/colors'
import { iconClass } from '@/app/common/icons'
import { safeColor } from '@/app/common/safe'
import { isEmptyValue } from '../values'
import type { ReprComponent, ReprWidget } from './reprWidget'
import './representation.css'

const styles = new Map<string, StyleValue>()

/** Thousands of tiles share a few colours, and it takes time to find what reads well on one. */
function styleOf({ bgcolor, color }: ReprWidget): StyleValue | undefined {
  if (!bgcolor && !color) return
  const key = `${bgcolor} ${color}`
  let style = styles.get(key)
  if (!style) {
    const background = safeColor(bgcolor)
    style = { backgroundColor: background, color: safeColor(color) ?? (background && textColor(background)) }
    styles.set(key, style)
  }
  return style
}

/** One widget. Clicks on clickable ones are answered by the element around them. */
export const AttributeReprWidget: FunctionalComponent<{ widget: ReprWidget }> = ({ widget }) => {
  const { type, value, tooltip, clickable, attribute } = widget
  const icon = widget.iconClass ?? iconClass(widget.icon)
  const text = value as string | number
  const saysText = type !== 'icon' && value !== true && !isEmptyValue(value)
  return h(
    clickable ? 'button' : 'span',
    {
      type: clickable ? 'button' : undefined,
      class: [
        'attribute-repr-widget',
        `attribute-repr-widget-${type}`,
        attribute && `attribute-repr-type-${attribute.type}`,
        clickable && 'clickable',
        widget.cssclass,
      ],
      style: styleOf(widget),
      title: tooltip,
      'data-attr-id': attribute?.id,
      role: saysText || clickable ? undefined : 'img',
      'aria-label': saysText ? undefined : tooltip,
    },
    type === 'avatar'
      ? h('img', { src: value, alt: tooltip ?? '', loading: 'lazy' })
      : [
          icon && h('i', { class: ['icon', icon], 'aria-hidden': true }),
          saysText && h('span', { class: 'attribute-repr-text' }, String(text)),
        ],
  )
}
AttributeReprWidget.props = ['widget']

/** The widgets of a field, as most types show them. */
export const AttributeReprWidgets: ReprComponent = ({ widgets }) =>
  widgets.map((widget) => h(AttributeReprWidget, { widget }))
AttributeReprWidgets.props = ['widgets', 'value']
