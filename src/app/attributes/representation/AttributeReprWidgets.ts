import { h, type VNode } from 'vue'
import { textColor } from '@/app/common/colors'
import { iconClass } from '@/app/common/icons'
import { safeColor } from '@/app/common/safe'
import { written } from '@/app/common/text/writeNumber'
import { isEmptyValue } from '../values'
import type { ReprComponent, ReprWidget } from './reprWidget'
import './representation.css'

const styles = new Map<string, string>()

/** Thousands of tiles share a few colours, and it takes time to find what reads well on one. */
function styleOf({ bgcolor, color }: ReprWidget): string | undefined {
  if (!bgcolor && !color) return
  const key = `${bgcolor} ${color}`
  let style = styles.get(key)
  if (style === undefined) {
    const background = safeColor(bgcolor)
    const ink = safeColor(color) ?? (background && textColor(background))
    style = `${background ? `background-color:${background};` : ''}${ink ? `color:${ink}` : ''}`
    styles.set(key, style)
  }
  return style || undefined
}

function classOf({ type, attribute, clickable, cssclass = '' }: ReprWidget): string {
  const ofField = attribute ? `attribute-repr-type-${attribute.type}` : ''
  return `attribute-repr-widget attribute-repr-widget-${type} ${ofField} ${clickable ? 'clickable' : ''} ${cssclass}`
}

/** One widget. It is no component: there are too many. Clicks are answered by the element around it. */
export function drawReprWidget(widget: ReprWidget): VNode {
  const { type, value, tooltip, clickable, attribute } = widget
  const icon = widget.iconClass ?? iconClass(widget.icon)
  const text = written(value) as string
  const saysText = type !== 'icon' && value !== true && !isEmptyValue(value)
  const children: VNode[] = []
  if (type === 'avatar') {
    children.push(h('img', { src: text, alt: tooltip ?? '', loading: 'lazy' }))
  } else {
    if (icon) children.push(h('i', { class: `icon ${icon}`, 'aria-hidden': true }))
    if (saysText) children.push(h('span', { class: 'attribute-repr-text' }, text))
  }
  return h(
    clickable ? 'button' : 'span',
    {
      type: clickable ? 'button' : undefined,
      class: classOf(widget),
      style: styleOf(widget),
      title: tooltip,
      'data-attr-id': attribute?.id,
      role: saysText || clickable || !tooltip ? undefined : 'img',
      'aria-label': saysText ? undefined : tooltip,
    },
    children,
  )
}

/** The widgets of a field, as most types show them. */
export const AttributeReprWidgets: ReprComponent = ({ widgets }) => widgets.map(drawReprWidget)
AttributeReprWidgets.props = ['widgets', 'value']
