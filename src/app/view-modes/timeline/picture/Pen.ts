/*
 * Wraps a 2D canvas context so that pictures are drawn in the fonts, colours and icon glyphs that
 * the page gives to the host element. Texts are measured first, then cut and aligned, and only
 * then painted; icons are looked up through a short-lived element in the page. Coordinates go
 * through whatever transform the caller has set on the context, so the pen itself knows no origin.
 */
import { iconClass } from '@/app/common/icons'

export interface Box {
  x: number
  y: number
  width: number
  height: number
}

export type Point = [x: number, y: number]

/**
 * Without `align`, a text begins at its x; otherwise x is its middle or its right end. Icons use
 * just the size and the colour.
 */
export interface Writing {
  size: number
  color: string
  align?: 'center' | 'right'
  /** The text is cut to this width. */
  room?: number
  isStruck?: boolean
}

const ELLIPSIS = '…'

/** Draws shapes, texts and icons on a canvas, in the fonts that they have on the page around `host`. */
export class Pen {
  /**
   * The declaration is live: tokens and the font family are read anew at each use while the host
   * is in the document.
   */
  private readonly style: CSSStyleDeclaration
  private readonly glyphs = new Map<string, { glyph: string; family: string }>()
  private hatching?: CanvasPattern

  constructor(
    readonly context: CanvasRenderingContext2D,
    private readonly host: HTMLElement,
  ) {
    this.style = getComputedStyle(host)
  }

  /**
   * A property that is not set gives an empty string, which a canvas ignores as a colour, keeping
   * the one before.
   */
  token(name: string): string {
    return this.style.getPropertyValue(`--${name}`)
  }

  box({ x, y, width, height }: Box, fill: string | CanvasPattern, { radius = 0, stroke = '' } = {}): void {
    const { context } = this
    context.beginPath()
    context.roundRect(x, y, width, height, radius)
    context.fillStyle = fill
    context.fill()
    if (!stroke) return
    context.strokeStyle = stroke
    context.stroke()
  }

  /**
   * The tile is made at the first call and kept for this pen. Its two shapes cover the points
   * where x + y lies from 0 to 4 and from 8 to 12, so that repeating 8 by 8 pixels joins them into
   * unbroken diagonal stripes. The pattern is anchored at the origin of the current transform, not
   * at the corner of the box.
   */
  hatch(box: Box): void {
    if (!this.hatching) {
      const tile = Object.assign(document.createElement('canvas'), { width: 8, height: 8 })
      const pen = new Pen(tile.getContext('2d')!, this.host)
      pen.polygon('rgba(0, 0, 0, 0.08)', [0, 0], [4, 0], [0, 4])
      pen.polygon('rgba(0, 0, 0, 0.08)', [8, 0], [8, 4], [4, 8], [0, 8])
      this.hatching = this.context.createPattern(tile, 'repeat')!
    }
    this.box(box, this.hatching)
  }

  polygon(color: string, ...points: Point[]): void {
    const { context } = this
    context.beginPath()
    // On an empty path the first `lineTo` acts as a `moveTo`, and `fill` closes the shape.
    for (const point of points) context.lineTo(...point)
    context.fillStyle = color
    context.fill()
  }

  measure(text: string, size: number): number {
    this.context.font = `${size}px ${this.style.fontFamily}`
    return this.context.measureText(text).width
  }

  /** On its baseline. Answers the width that it took. */
  text(whole: string, [x, y]: Point, { size, color, align, room = Infinity, isStruck }: Writing): number {
    const text = this.cut(whole, size, room)
    // Measuring also leaves the right font on the context, which `fillText` below relies on.
    const width = this.measure(text, size)
    const left = align ? Math.round(x - (align === 'center' ? width / 2 : width)) : x
    this.context.fillStyle = color
    this.context.fillText(text, left, y)
    if (isStruck)
      this.box({ x: left - 2, y: y - Math.floor(size / 4) - 1, width: width + 4, height: 1 }, color)
    return width
  }

  icon(name: string, [x, y]: Point, { size, color }: Writing): void {
    const { glyph, family } = this.glyphOf(name)
    const font = `${size}px ${family}`
    // A font that the page has not needed yet would give an empty box.
    if (!glyph || !document.fonts.check(font, glyph)) return
    // Plain assignment works here because `font` and `fillStyle` are setters of the context.
    Object.assign(this.context, { font, fillStyle: color }).fillText(glyph, x, y)
  }

  private cut(text: string, size: number, room: number): string {
    const ellipsis = this.measure(ELLIPSIS, size)
    // A text no wider than the ellipsis stays whole even in less room, as cutting would gain
    // nothing.
    if (this.measure(text, size) <= Math.max(room, ellipsis)) return text
    const letters = [...text]
    // With a room of 50 and an ellipsis of 10, letters go until the rest is narrower than 40. In
    // very little room just the ellipsis remains, which may then be wider than the room. Spreading
    // into code points keeps surrogate pairs together.
    while (letters.length && this.measure(letters.join(''), size) >= room - ellipsis) letters.pop()
    return letters.join('') + ELLIPSIS
  }

  /** Only the styles know which letter of which font an icon is. */
  private glyphOf(name: string) {
    if (!this.glyphs.has(name)) {
      const probe = Object.assign(document.createElement('i'), { className: iconClass(name) })
      // The values must be read before the probe is removed, since a detached element has no
      // computed styles.
      const { content, fontFamily } = getComputedStyle(this.host.appendChild(probe), '::before')
      // The computed content is a quoted string; a value such as `none` leaves an empty glyph,
      // which `icon` skips.
      this.glyphs.set(name, { glyph: /^"(.+)"$/.exec(content)?.[1] ?? '', family: fontFamily })
      probe.remove()
    }
    return this.glyphs.get(name)!
  }
}
