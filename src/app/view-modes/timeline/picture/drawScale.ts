/*
 * Draws the background of the timeline: for each cell in view its shading, separator and date,
 * then the names of the months on top. Cells and months come ready from the scale's helpers in
 * scale pixels, and the caller's transform moves them into place. The canvas must have its final
 * height by now, since the columns take theirs from it.
 */
import { cellsIn, monthsIn } from '../scale/cells'
import type { Pen } from './Pen'
import { COLORS, MARGIN, type Picture } from './picture'

/** The columns, the dates and the names of the months. `x` counts in pixels of the scale. */
export function drawScale(pen: Pen, { scale, left, room, today }: Picture): void {
  const { width } = scale
  const { height } = pen.context.canvas
  const top = MARGIN + 32
  const stretch = [left, left + room] as const

  // Today last: its label is wider than a narrow day.
  const cells = cellsIn(scale, stretch, today).sort((a, b) => Number(a.isCurrent) - Number(b.isCurrent))
  for (const cell of cells) {
    const x = cell.left
    const middle = Math.round(x + width / 2)
    // Columns start below the top but have the full height, so they run past the canvas, which
    // clips them. The last pixel of the width is left to the separator.
    if (cell.isDayOff) pen.box({ x, y: top - 22, width: width - 1, height }, COLORS.dayOff)
    if (cell.hasSeparator) pen.box({ x: x + width - 1, y: top, width: 1, height }, COLORS.separator)
    if (cell.isCurrent) {
      // On a day 9 wide, a label of 14 gets a pill of 18 that reaches over the neighbours.
      const pill = Math.max(width - 2, pen.measure(cell.label, 11) + 4)
      pen.box({ x: middle - 1, y: top, width: 2, height }, COLORS.today)
      pen.box({ x: middle - pill / 2, y: top - 22, width: pill, height: 22 }, pen.token('accent'), {
        radius: 2,
      })
    }
    const color = cell.isCurrent ? pen.token('on-accent') : cell.isDayOff ? '#b2b2b2' : pen.token('ink-soft')
    // The pill fits the label of today, so that one is not cut to the column.
    const fit = cell.isCurrent ? undefined : width
    pen.text(cell.label, [middle, MARGIN + 25], { size: 11, color, align: 'center', room: fit })
    if (cell.heading) pen.text(cell.heading, [x + 2, MARGIN + 6], { size: 11, color: COLORS.heading })
  }

  for (const month of monthsIn(scale, stretch)) {
    const latest = month.left + month.width - pen.measure(month.name, 18) - 10
    // A name sticks to the left edge until its month runs out. For a month from 0 to 600 with a
    // name 80 wide, `latest` is 510: scrolled to 200 it stands at 200, scrolled to 550 it stays at
    // 510.
    const x = Math.max(month.left, Math.min(left, latest))
    pen.text(month.name, [x + 2, MARGIN + 6], { size: 18, color: COLORS.heading })
  }
}
