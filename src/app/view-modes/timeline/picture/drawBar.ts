/*
 * Paints one bar from the back to the front: its band, its body, the hatching of an archived card,
 * the label and the veil of a finished one. Positions come from the scale, while the caller's
 * transform accounts for scrolling and for the lane. The label goes into the body, or is split
 * between the body and the free room behind it.
 */
import { TinyColor } from '@ctrl/tinycolor'
import { darkenColor } from '@/app/common/colors'
import { roomBehind } from '../bars/barLook'
import { getDefaultRowHeight, type Bar } from '../layout'
import { isSameSpan, type Span } from '../../dates/days'
import { getDateRangePosition } from '../scale/scale'
import { drawLabel, inksOf, plainInks } from './drawLabel'
import type { Box, Pen } from './Pen'
import { COLORS, type Picture } from './picture'

/**
 * Here `y` is the middle of the line, so the arrowheads rise 4 pixels above the box. Both point
 * inwards.
 */
function drawBand(pen: Pen, bar: Bar, { x, y, width, height }: Box): void {
  const color = pen.token(bar.isOpen ? 'ink-faint' : 'line-strong')
  const right = x + width
  if (bar.isOpen) pen.box({ x, y, width, height }, 'rgba(29, 41, 48, 0.05)')
  pen.box({ x, y: y - 1, width, height: 2 }, color)
  pen.polygon(color, [x, y - 4], [x + 7, y], [x, y + 4])
  pen.polygon(color, [right, y - 4], [right - 7, y], [right, y + 4])
}

/** A bar with its band. `x` counts in pixels of the scale, `y` from the top of the lane's rows. */
export function drawBar(pen: Pen, bar: Bar, { scale, left, room, compact }: Picture): void {
  const { card, span, band, top, depth } = bar
  const row = getDefaultRowHeight(depth > 0)

  function bodyOf(days: Span): Box {
    const { left: x, width } = getDateRangePosition(scale, days)
    // Two pixels stay free before the next bar, and even the shortest span keeps a visible width
    // of 4.
    return { x, y: top + (depth ? 2 : 4), width: Math.max(width - 2, 4), height: depth ? 23 : 30 }
  }
  /** As on the screen, the label of a bar that begins earlier stands at the edge. */
  const inView = (box: Box): Box =>
    box.x >= left ? box : { ...box, x: left, width: box.width - (left - box.x) }

  // A closed band that equals the span would add nothing. The box begins 2 pixels above the end of
  // the first row and ends exactly at the bottom of the bar.
  if (band && (bar.isOpen || !isSameSpan(span, band))) {
    const { left: x, width } = getDateRangePosition(scale, band)
    drawBand(pen, bar, { x, y: top + row - 2, width, height: bar.height - row + 2 })
  }
  // The compact picture has no side column that would name a card without a span, so its label
  // stands on the band.
  if (band && !span && compact) {
    const inks = { ...plainInks(pen), text: pen.token('ink-faint') }
    drawLabel(pen, bar, { box: inView(bodyOf(band)), inks })
  }
  if (!span) return

  const body = bodyOf(span)
  if (body.x > left + room) return
  const inks = inksOf(pen, card)
  // A missing fill means that the card has no usable colour; it then gets a pale tint and a
  // stronger border.
  const fill = inks.fill ?? new TinyColor(pen.token('info')).tint(82).toHexString()
  pen.box(body, fill, { radius: 2, stroke: darkenColor(fill, inks.fill ? 10 : 20) })
  if (card.is_archived) pen.hatch(body)

  const behind = roomBehind(bar, span, scale)
  // Only the label is moved into view, not the body: with `left` at 100, a body at 80 that is 100
  // wide gives a label box at 100 that is 80 wide.
  drawLabel(pen, bar, { box: inView(body), inks, only: behind ? 'ref' : undefined })
  if (behind) {
    const box = { ...body, x: body.x + body.width, width: behind }
    drawLabel(pen, bar, { box, inks: plainInks(pen), only: 'details' })
  }
  // Painted last, to fade the label in the body too. Details behind the body keep their full
  // colour.
  if (card.finished) pen.box(body, COLORS.veil, { radius: 2 })
}
