/** In pixels per millisecond, as screens and browsers draw at different rates. */
const SLOWEST = 0.3
const FASTEST = 2.4
/** No frame counts more milliseconds than these: after a pause of the browser, the list has not run away. */
const LONGEST = 100
/** How long the pointer stays at an edge until that scrolls as fast as it can, in milliseconds. */
const RUN_UP = 1000
/** How far the pointer goes from where it began until that is a place like any other: out of the deepest zone. */
const AWAY = 80

export interface Point {
  x: number
  y: number
}

/** What scrolls while something is carried to its edges. */
export interface ScrollArea {
  element: HTMLElement
  /** How near to them that begins, in pixels. An axis without it never scrolls. */
  x?: number
  y?: number
  /** Hears, in place of scrolling, how far that would have gone since the last frame. */
  step?: (way: Point) => void
}

/**
 * Scrolls areas while the pointer is near their edges: faster, the nearer it is and the longer it stays. What is only
 * let go there lies still, and so does what is lifted: until the pointer has been away, the zone of an edge ends where
 * it began.
 */
export class EdgeScroller {
  private readonly lifted: Partial<Point>
  private since = 0
  private drawnAt = 0
  private frame = 0
  /** Browsers scroll by whole pixels. */
  private readonly rest: Point = { x: 0, y: 0 }

  /** Of the areas, the first one that has room to move does. */
  constructor(
    private pointer: Point,
    public areas: ScrollArea[],
  ) {
    this.lifted = { ...pointer }
  }

  follow(pointer: Point): void {
    this.pointer = pointer
    for (const axis of ['x', 'y'] as const)
      if (Math.abs(pointer[axis] - this.lifted[axis]!) > AWAY) delete this.lifted[axis]
    if (this.frame) return
    this.since = this.drawnAt = performance.now()
    this.step()
  }

  stop(): void {
    cancelAnimationFrame(this.frame)
    this.frame = 0
  }

  private step(): void {
    const isMoving = this.areas.some((area) => this.scroll(area))
    this.frame = isMoving ? requestAnimationFrame(() => this.step()) : 0
  }

  private scroll({ element, x, y, step }: ScrollArea): boolean {
    const { pointer, lifted } = this
    const { left, right, top, bottom } = element.getBoundingClientRect()
    const wanted = {
      x: x ? speedAt(pointer.x, lifted.x, [left, right], x) : 0,
      y: y ? speedAt(pointer.y, lifted.y, [top, bottom], y) : 0,
    }
    if (!(step ? wanted.x || wanted.y : hasRoom(element, wanted))) return false
    const now = performance.now()
    const share = Math.min((now - this.since) / RUN_UP, 1) ** 2
    const time = Math.min(now - this.drawnAt, LONGEST)
    this.drawnAt = now
    const wayOn = (axis: 'x' | 'y') => {
      const way = wanted[axis] * share * time + this.rest[axis]
      this.rest[axis] = way % 1
      return Math.trunc(way)
    }
    const way = { x: wayOn('x'), y: wayOn('y') }
    if (step) step(way)
    else element.scrollBy({ left: way.x, top: way.y, behavior: 'instant' })
    return true
  }
}

function speedAt(
  at: number,
  lifted: number | undefined,
  [start, end]: [number, number],
  depth: number,
): number {
  const before = Math.min(start + depth, lifted ?? Infinity) - at
  const behind = at - Math.max(end - depth, lifted ?? -Infinity)
  const inside = Math.max(before, behind)
  if (inside <= 0) return 0
  const speed = SLOWEST + (FASTEST - SLOWEST) * Math.min(inside / depth, 1)
  return before > behind ? -speed : speed
}

function hasRoom(element: HTMLElement, { x, y }: Point): boolean {
  const { scrollTop, scrollLeft, scrollHeight, scrollWidth, clientHeight, clientWidth } = element
  const towards = (speed: number, value: number, last: number) =>
    speed > 0 ? value < last - 1 : speed < 0 && value > 0
  return (
    towards(y, scrollTop, scrollHeight - clientHeight) || towards(x, scrollLeft, scrollWidth - clientWidth)
  )
}
