type Vertical = 'top' | 'middle' | 'bottom'
type Horizontal = 'left' | 'center' | 'right'
/** A point of a box: "top center" is the middle of its upper edge. */
export type AttachmentPoint = `${Vertical} ${Horizontal}`

type Flip = 'together' | 'element' | 'none'

/** A limit to where a drop may lie. */
export interface DropConstraint {
  to: 'scrollParent' | 'window'
  /** The edges at which the drop stops instead of leaving the area, such as "top, bottom"; true for all. */
  pin?: boolean | string
  /**
   * What may change sides to keep the drop inside: its own point and the target's "together", or the drop's
   * alone ("element"). "together none" is for the vertical axis only.
   */
  attachment?: Flip | 'together none'
}

export interface AttachOptions {
  /** The point of the drop that hangs on the target. */
  attachment?: AttachmentPoint
  /** The point of the target that it hangs on. */
  targetAttachment?: AttachmentPoint
  /** Shift of the drop's point, down and to the right: "0 -21px". */
  offset?: string
  /** Shift of the target's point. */
  targetOffset?: string
  /** Applied in their order. */
  constraints?: DropConstraint[]
  /** Whether the drop may be made lower to fit into the room left. */
  resizable?: boolean
}

export interface Placement {
  left: number
  top: number
  /** Set when the drop must be lower than it would like to be. */
  maxHeight?: number
  /** The points and shifts in force, after all changes of side. */
  points: Required<Pick<AttachOptions, 'attachment' | 'targetAttachment' | 'offset' | 'targetOffset'>>
  /** The edge of the drop that faces the target, unless it lies over the target. */
  facing?: Vertical | Horizontal
}

type Box = Pick<DOMRect, 'top' | 'left' | 'bottom' | 'right'>

/** One axis of a placement. Points are fractions of a length: 0 is the top or left end, 1 the other. */
interface Axis {
  start: number
  length: number
  size: number
  point: number
  targetPoint: number
  offset: number
  targetOffset: number
  /** Kept from a target that the drop lies beside; none when it lies over the target. */
  gap?: number
}

const names = { y: ['top', 'middle', 'bottom'], x: ['left', 'center', 'right'] } as const

const isBeside = ({ point, targetPoint, gap }: Axis) =>
  gap !== undefined && Math.abs(point - targetPoint) === 1

function begin(axis: Axis): number {
  const gap = (axis.targetPoint - axis.point) * (axis.gap ?? 0)
  const hook = axis.start + axis.targetPoint * axis.length + axis.targetOffset + gap
  return hook - axis.point * axis.size - axis.offset
}

function overflow(axis: Axis, from: number, to: number): number {
  const position = begin(axis)
  return Math.max(0, from - position) + Math.max(0, position + axis.size - to)
}

/** The axis with its ends exchanged, where that is better. */
function flip(axis: Axis, mode: Flip, from: number, to: number, onlyIfFits: boolean): Axis {
  if (mode === 'none') return axis
  const flipped = { ...axis, point: 1 - axis.point, offset: -axis.offset }
  if (mode === 'together') {
    flipped.targetPoint = 1 - axis.targetPoint
    flipped.targetOffset = -axis.targetOffset
  }
  const rest = overflow(flipped, from, to)
  return rest < overflow(axis, from, to) && !(rest && onlyIfFits) ? flipped : axis
}

const isPinned = (edge: string, pin: DropConstraint['pin']) =>
  pin === true || (typeof pin === 'string' && pin.split(/[\s,]+/).includes(edge))

const nameOf = (y: number, x: number) => `${names.y[y * 2]} ${names.x[x * 2]}` as const
const readPoint = (text: string) => {
  const [vertical, horizontal] = text.split(' ')
  return {
    y: names.y.indexOf(vertical as Vertical) / 2,
    x: names.x.indexOf(horizontal as Horizontal) / 2,
  }
}
const readShift = (text = '0 0') => {
  const [y, x] = text.trim().split(/\s+/).map(parseFloat)
  return { y: y || 0, x: x || 0 }
}

interface Size {
  width: number
  height: number
  /** Where there is less room beside the target, a drop rather lies over it. */
  leastHeight?: number
}

/**
 * Finds the place of a drop of the given natural size, all in pixels of the window. `gap` is the distance
 * kept from a target that the drop lies beside.
 */
export function place(
  target: Box,
  { width, height, leastHeight = 120 }: Size,
  options: AttachOptions,
  areaOf: (name: DropConstraint['to']) => Box,
  gap = 0,
): Placement {
  const { constraints = [], resizable } = options
  const point = readPoint(options.attachment ?? 'top center')
  const targetPoint = readPoint(options.targetAttachment ?? 'bottom center')
  const offset = readShift(options.offset)
  const targetOffset = readShift(options.targetOffset)

  const axis = (name: 'x' | 'y', start: number, end: number, ownSize: number): Axis => ({
    start,
    length: end - start,
    size: ownSize,
    point: point[name],
    targetPoint: targetPoint[name],
    offset: offset[name],
    targetOffset: targetOffset[name],
  })
  let y = axis('y', target.top, target.bottom, height)
  let x = axis('x', target.left, target.right, width)
  const besideOn = [y, x].find((one) => Math.abs(one.point - one.targetPoint) === 1)
  if (besideOn) besideOn.gap = gap

  for (const { to, attachment = 'none' } of constraints) {
    const { top, bottom, left, right } = areaOf(to)
    const [flipY, flipX] =
      attachment === 'together none' ? (['together', 'none'] as const) : [attachment, attachment]
    // Where a scrolling area has no room on either side, the window decides.
    y = flip(y, flipY, top, bottom, to === 'scrollParent')
    x = flip(x, flipX, left, right, to === 'scrollParent')
  }

  let maxHeight: number | undefined
  if (resizable) {
    const { top, bottom } = areaOf('window')
    const hook = begin(y) + y.point * y.size
    const besideTarget = y.point ? hook - top : bottom - hook
    const room = isBeside(y) && besideTarget >= leastHeight ? besideTarget : bottom - top
    if (y.size > room) y = { ...y, size: (maxHeight = room) }
  }

  const placed = { top: begin(y), left: begin(x) }
  for (const { to, pin } of constraints) {
    const { top, bottom, left, right } = areaOf(to)
    // A drop may leave the scrolling area of its target, unless the target itself has left it.
    if (to === 'window' || target.bottom < top || target.top > bottom) {
      if (isPinned('bottom', pin)) placed.top = Math.min(placed.top, bottom - y.size)
      if (isPinned('top', pin)) placed.top = Math.max(placed.top, top)
    }
    if (to === 'window' || target.right < left || target.left > right) {
      if (isPinned('right', pin)) placed.left = Math.min(placed.left, right - x.size)
      if (isPinned('left', pin)) placed.left = Math.max(placed.left, left)
    }
  }
  const liesOver = placed.top < target.bottom && placed.top + y.size > target.top
  return {
    ...placed,
    maxHeight,
    points: {
      attachment: nameOf(y.point, x.point),
      targetAttachment: nameOf(y.targetPoint, x.targetPoint),
      offset: `${y.offset} ${x.offset}`,
      targetOffset: `${y.targetOffset} ${x.targetOffset}`,
    },
    facing: isBeside(x) ? names.x[x.point * 2] : isBeside(y) && !liesOver ? names.y[y.point * 2] : undefined,
  }
}
