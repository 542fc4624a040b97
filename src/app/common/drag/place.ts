import type { Point } from './EdgeScroller'

export interface Box {
  left: number
  top: number
  right: number
  bottom: number
}

/**
 * The first of `count` boxes (in the order of a list, below each other or side by side) that the dragged
 * thing stands before, or `count` for the end. Looks at few boxes, however long the list is.
 */
export function placeInLine(
  count: number,
  boxAt: (index: number) => Box,
  isBefore: (box: Box) => boolean,
): number {
  let low = 0
  let high = count
  while (low < high) {
    const middle = (low + high) >> 1
    if (isBefore(boxAt(middle))) high = middle
    else low = middle + 1
  }
  return low
}

/** Whether the pointer stands before the middle of a box. */
export const pointerBefore =
  (flow: 'column' | 'row' | 'wrap', { x, y }: Point) =>
  ({ left, top, right, bottom }: Box): boolean => {
    if (flow === 'column') return y < (top + bottom) / 2
    if (flow === 'row') return x < (left + right) / 2
    return y < top || (y <= bottom && x < (left + right) / 2)
  }

/** A hand that goes back less than this, in pixels, only trembles. */
const TREMBLE = 10

/** Which way something is being moved along a line: -1, 1, or 0 before it has moved. */
export class Heading {
  private sign = 0
  private furthest?: number

  at(position: number): number {
    const moved = position - (this.furthest ??= position)
    if (!this.sign || Math.sign(moved) === this.sign || Math.abs(moved) >= TREMBLE) {
      this.sign = Math.sign(moved)
      this.furthest = position
    }
    return this.sign
  }
}

/**
 * Whether the dragged box stands before another one: it takes the place of a neighbour once it covers the
 * given share of it. `passed` tells the boxes before the placeholder from those behind it.
 */
export const coveringBefore =
  (flow: 'column' | 'row' | 'wrap', dragged: Box, share: number, passed: (box: Box) => boolean) =>
  (box: Box): boolean => {
    const [near, far] = flow === 'row' ? (['left', 'right'] as const) : (['top', 'bottom'] as const)
    const depth = share * (box[far] - box[near])
    return passed(box) ? dragged[near] < box[far] - depth : dragged[far] < box[near] + depth
  }
