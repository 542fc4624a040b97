/** In pixels per frame. */
const SLOWEST = 5
const FASTEST = 40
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
  /** Makes one step in place of scrolling. */
  step?: (speed: Point) => void
}

/**
 * Scrolls areas while the pointer is near their edges: faster, the nearer it is and the longer it stays. What is only
 * let go there lies still, and so does what is lifted: until the pointer has been away, the zone of an edge ends where
 * it began.
 */
export class EdgeScroller {
  private readonly lifted: Partial<Point>
  private since = 0
  private frame = 0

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
    this.since = performance.now()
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
    const share = Math.min((performance.now() - this.since) / RUN_UP, 1) ** 2
    const speed = { x: Math.round(wanted.x * share), y: Math.round(wanted.y * share) }
    if (step) step(speed)
    else element.scrollBy({ left: speed.x, top: speed.y, behavior: 'instant' })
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
