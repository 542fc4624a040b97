/*
 * Works out the size of the whole picture from the layouts of the lanes, then paints it in layers.
 * The scale and the bars come first, shifted by the scroll position, and the side column covers
 * whatever of them reaches left of the view. `setSize` has to run before `convert`: setting a size
 * clears a canvas, and the scale reads its height from there.
 */
import type { CanvasDrawing } from '@/app/common/browser/domToCanvas'
import { SIZES } from '../timelineContext'
import { drawBar } from './drawBar'
import { drawScale } from './drawScale'
import { drawSide } from './drawSide'
import { Pen } from './Pen'
import { COLORS, MARGIN, type Picture, type PictureLane } from './picture'

const heightOf = ({ layout }: PictureLane) => SIZES.header + layout.height + SIZES.gap

/** Draws a timeline from its layout, as most of its bars have no element. The element lends its fonts and colours. */
export function domToCanvasHelpers(picture: Picture): CanvasDrawing {
  const { lanes, compact, left, room } = picture
  const side = compact ? 0 : SIZES.side
  // One entry more than there are lanes: the last is the bottom of the last lane, and so the
  // height of the picture.
  const tops = [MARGIN + SIZES.dates]
  for (const lane of lanes) tops.push(tops.at(-1)! + heightOf(lane))
  const [width, height] = [side + room, tops.at(-1)!]

  function convert(element: HTMLElement, canvas: HTMLCanvasElement): HTMLCanvasElement {
    const context = canvas.getContext('2d')!
    const pen = new Pen(context, element)
    // Replaces the former transform instead of adding to it, so each origin counts from the corner
    // of the canvas.
    const from = (x: number, y: number) => context.setTransform(1, 0, 0, 1, x, y)

    pen.box({ x: 0, y: 0, width, height }, COLORS.background)
    // With a side of 200 and a scroll of 300, pixel 300 of the scale lands at 200.
    from(side - left, 0)
    drawScale(pen, picture)
    lanes.forEach(({ layout }, index) => {
      from(side - left, tops[index] + SIZES.header)
      for (const bar of layout.bars) drawBar(pen, bar, picture)
    })

    from(0, 0)
    if (side) {
      pen.box({ x: 0, y: 0, width: side, height }, COLORS.background)
      pen.box({ x: side - 1, y: 0, width: 1, height }, COLORS.edge)
    }
    lanes.forEach((lane, index) => {
      from(0, tops[index])
      if (side) drawSide(pen, lane)
      else pen.text(lane.title, [12, 26], { size: 14, color: COLORS.heading })
    })
    return canvas
  }

  return { setSize: (_element, canvas) => Object.assign(canvas, { width, height }), convert }
}
