/*
 * Draws the side column of one lane: its title, on a coloured plate if the lane has a colour, and
 * below it a tile for each bar. The tiles use the same row positions as the bars, so both line up.
 * Within a tile the background comes first, then hatching, label and veil, and the lines last so
 * that the veil doesn't fade them.
 */
import { safeColor, textColor } from '@/app/common/colors'
import { getDefaultRowHeight } from '../layout'
import { SIZES } from '../timelineContext'
import { drawLabel, inksOf } from './drawLabel'
import type { Pen } from './Pen'
import { COLORS, type PictureLane } from './picture'

const INDENT = 16
const TITLE_ROOM = 275

/** The head and the list of a lane. `y` counts from the top of the lane. */
export function drawSide(pen: Pen, { title, color, layout }: PictureLane): void {
  const right = SIZES.side - 1
  const fill = safeColor(color)
  // The plate is as wide as the title, up to the width at which the title is cut.
  const titleWidth = Math.min(Math.floor(pen.measure(title, 14)), TITLE_ROOM)
  if (fill) pen.box({ x: 9, y: 8, width: titleWidth + 6, height: 24 }, fill, { radius: 2 })
  pen.text(title, [12, 25], { size: 14, color: fill ? textColor(fill) : pen.token('ink'), room: TITLE_ROOM })
  if (layout.bars.length) pen.box({ x: 0, y: SIZES.header - 1, width: right, height: 1 }, COLORS.line)

  for (const bar of layout.bars) {
    // Each level moves the tile to the right and narrows it as much: depth 2 begins at 32 and
    // still ends at `right`.
    const x = bar.depth * INDENT
    const box = {
      x,
      y: SIZES.header + bar.top,
      width: right - x,
      height: getDefaultRowHeight(bar.depth > 0) - 1,
    }
    const inks = inksOf(pen, bar.card)
    pen.box(box, inks.fill ?? COLORS.tile)
    if (bar.card.is_archived) pen.hatch(box)
    drawLabel(pen, bar, { box, inks })
    // Cards without a span are faded here like finished ones.
    if (!bar.span || bar.card.finished) pen.box(box, COLORS.veil)
    pen.box({ ...box, y: box.y + box.height, height: 1 }, COLORS.line)
    if (x) pen.box({ ...box, x: x - 1, width: 1 }, COLORS.line)
  }
}
