/*
 * Draws the cells of a table row as virtual nodes: the reference, the title and the fields. The
 * drawing functions all end in `cell`, whose tabindex of -1 lets scripts focus a cell while the
 * Tab order passes it by. A field's value becomes widgets through the representation service; a
 * single plain widget is reduced to bare text, and anything richer gets elements. Nothing is kept
 * between calls, so the caller hands in the card and its worked-out cell each time.
 */
import { h, isVNode, type VNode } from 'vue'
import type { FieldOwner } from '@/app/attributes/descriptor'
import { drawReprWidget } from '@/app/attributes/representation/AttributeReprWidgets'
import type { ReprWidget } from '@/app/attributes/representation/reprWidget'
import { icon, sign } from '@/app/card-view/tile/tileMarkup'
import { stateOf } from '@/app/card-view/tile/tileParams'
import { linkTooltip, subCardCounter } from '@/app/card/cardLabels'
import { iconClass } from '@/app/common/icons'
import { written } from '@/app/common/text/writeNumber'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Card } from '@/services/records'
import type { TableHost } from '../tableHost'
import type { Cell } from './TableCells'

/** Cells are no components, and leave nothing in the page for what they lack: hundreds come with each turn of the wheel. */
const cell = (classes: string, parts: VNode[] | string, more?: object) =>
  h('div', { class: `table-view-cell ${classes}`, role: 'cell', tabindex: -1, ...more }, parts)

/** The card's number, or why it has none yet. */
export function drawReference({ ref, offline }: Card, isLocked: boolean): VNode {
  // Being offline goes before being locked: such a card shows this icon even while it is locked.
  if (offline) return cell('mod-ref', [icon('bi-arrow-clockwise')])
  return cell('mod-ref', isLocked ? [icon('loader bi-arrow-repeat')] : `#${ref ?? ''}`)
}

const counter = (picture: string, value: string | number, title: string) =>
  h('span', { class: 'table-view-counter', title }, [icon(picture), String(value)])

function drawSigns(card: Card, indicator: string | null, host: TableHost): VNode[] {
  const state = stateOf(card)
  const children = host.showsChildren && card.nb_children > 0 && subCardCounter(card)
  // Conditions that fail leave falsy values in the list, and the filter at its end keeps only the
  // nodes. The order here is the order in the cell.
  return [
    indicator && icon(iconClass(indicator) ?? ''),
    card.from_request && sign('bi-inbox', _('Request')),
    state?.icon && sign(`state-indicator state-${card.state} ${iconClass(state.icon)}`, state.label),
    card.is_link && sign(card.broken_link ? 'fa fa-chain-broken' : 'bi-link-45deg', linkTooltip(card)),
    host.showsComments &&
      card.nb_comments > 0 &&
      counter('bi-chat-left', card.nb_comments, _('Number of comments')),
    children && counter(card.board_created ? 'bi-kanban' : 'bi-list-check', children.value, children.tooltip),
  ].filter(isVNode)
}

interface Title {
  text: string
  indicator: string | null
  editor?: VNode
}

export function drawTitle(card: Card, { text, indicator, editor }: Title, host: TableHost): VNode {
  // The editor takes the place of the text, the signs and the open button alike.
  if (editor) return cell('mod-title editing', [editor], { role: 'rowheader' })
  const open = h(
    'button',
    { type: 'button', class: 'table-view-open', tabindex: -1, title: _('Open card') },
    icon('bi-box-arrow-up-right'),
  )
  const title = h('span', { class: 'table-view-title', title: text, dir: 'auto' }, text)
  const signs = drawSigns(card, indicator, host)
  // One sign still leaves the title uncrowded; the class comes with the second.
  return cell(signs.length > 1 ? 'mod-title is-crowded' : 'mod-title', [title, ...signs, open], {
    role: 'rowheader',
  })
}

/** So many letters fit into the narrowest column. */
const FITS = 8

/**
 * Measures the raw value, not its written form: 1234.5678 has nine characters and is long,
 * 12345678 has eight and is not.
 */
const isLong = ({ value }: ReprWidget): boolean => String(value).length > FITS

/** It is nothing but a text, and needs no elements of its own. */
const isPlain = ({
  type,
  value,
  icon,
  iconClass,
  bgcolor,
  color,
  clickable,
  cssclass,
}: ReprWidget): boolean =>
  type === 'label' && value !== true && !(icon || iconClass || bgcolor || color || clickable || cssclass)

/**
 * Even an empty cell must be there, because moving up or down finds its target by the position
 * among the row's children.
 */
export const drawMissingField = (): VNode => cell('mod-field mod-not-available', [])

export function drawField(card: FieldOwner, { field, fieldSet, isEditable, count, source }: Cell): VNode {
  const { attributeRepr, attributeTypes } = services
  // Aggregating and filtering are skipped for a field without widgets, and the empty list goes on
  // as it is.
  const own = attributeRepr.getAttributeWidgets(field, card)
  const widgets = own.length ? attributeRepr.filter(attributeRepr.aggregate(own)) : own
  const component = attributeTypes.get(field.type)?.reprComponent
  const classes = [
    `mod-field is-${field.type}`,
    isEditable && 'is-editable',
    widgets.some(isLong) && 'is-long',
  ]
    .filter(Boolean)
    .join(' ')
  // An empty list passes as well, since `every` holds for it, and joins to an empty text. Several
  // fields of one name never pass, as their marker needs an element.
  if (!component && count === 1 && widgets.length < 2 && widgets.every(isPlain)) {
    const text = widgets.map(({ value }) => written(value)).join()
    return cell(classes, text, { title: widgets.at(0)?.tooltip })
  }
  // A type with its own component gets all widgets at once, along with the stored value; other
  // types draw widget by widget.
  const parts = component
    ? [h(component, { widgets, value: fieldSet.getObjAttribute(card, field)?.value })]
    : widgets.map(drawReprWidget)
  // The marker counts as a part: with one widget and a count of 3 there are two parts, so the cell
  // is crowded.
  if (count > 1) {
    const title = _('This card as {nb} available fields with this name', { nb: count })
    parts.push(h('span', { class: 'table-view-several', role: 'img', title }))
  }
  return cell(`${classes} has-widgets${parts.length > 1 ? ' is-crowded' : ''}`, parts, { title: source })
}
