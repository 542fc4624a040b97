const SCROLL_SPEED_MIN = 5
const SCROLL_SPEED_MAX = 40

export interface Point {
  x: number
  y: number
}

export interface DraggableGeometry {
  width: number
  height: number
  /** Where the pointer holds the dragged element, from its top left corner. */
  mousePosition: Point
}

export interface DragScrollOptions {
  /** The area to scroll: a selector or an element. */
  scrollable: string | HTMLElement
  /** What must enter an edge zone: the pointer, or an edge of the dragged element. */
  tolerance: 'cursor' | 'border'
  /** Depth of the edge zones in pixels. A side without a value never scrolls. */
  threshold: { top?: number; bottom?: number; left?: number; right?: number }
  draggable?: DraggableGeometry
  /** Makes one scroll step in place of the default one. */
  scroll?: (speed: Point) => void
}

const none = (): Point => ({ x: 0, y: 0 })

/** Scrolls an area while something is dragged near its edges, faster the deeper it goes into the edge zone. */
export class DragScrollHelper {
  private options: DragScrollOptions = { scrollable: 'body', tolerance: 'cursor', threshold: {} }
  private area = { width: 0, height: 0, top: 0, left: 0 }
  private draggable: DraggableGeometry = { width: 0, height: 0, mousePosition: none() }
  private position = none()
  private mouseSpeed = none()
  private timestamp = 0
  private scrollSpeed = none()
  private minSpeed = none()
  private frame = 0

  constructor(options: Partial<DragScrollOptions> = {}) {
    Object.assign(this.options, options)
    this.update('scrollable')
    this.reset()
    if (options.draggable) this.draggable = options.draggable
  }

  canScrollHorizontally(): boolean {
    return Boolean(this.options.threshold.left || this.options.threshold.right)
  }

  canScrollVertically(): boolean {
    return Boolean(this.options.threshold.top || this.options.threshold.bottom)
  }

  /** Merges values into the options or the dragged element's geometry, or measures the area again. */
  update(name: 'scrollable'): void
  update(name: 'options', values: Partial<DragScrollOptions>): void
  update(name: 'draggable', values: Partial<DraggableGeometry>): void
  update(name: 'scrollable' | 'options' | 'draggable', values?: object): void {
    if (values) Object.assign(name === 'options' ? this.options : this.draggable, values)
    else if (name === 'scrollable') {
      const { width, height, top, left } = this.element?.getBoundingClientRect() ?? this.area
      this.area = { width, height, top, left }
    }
  }

  resetCache(): void {
    this.position = none()
    this.mouseSpeed = none()
    this.timestamp = performance.now()
    this.resetCacheSpeed()
  }

  resetCacheSpeed(): void {
    cancelAnimationFrame(this.frame)
    this.scrollSpeed = none()
    this.minSpeed = none()
  }

  resetDraggable(): void {
    this.draggable = { width: 0, height: 0, mousePosition: none() }
  }

  reset(): void {
    this.resetDraggable()
    this.resetCache()
  }

  /** Given the pointer in the window; answers whether the area scrolls. */
  updateScroll(x: number, y: number): boolean {
    this.updatePositionCache(x, y)
    const { area, draggable, options } = this
    const { top, bottom, left, right } = options.threshold
    const grab = draggable.mousePosition
    const border = options.tolerance === 'border'
    const start = border ? { x: x - grab.x, y: y - grab.y } : { x, y }
    const end = border ? { x: start.x + draggable.width, y: start.y + draggable.height } : { x, y }

    const speed = none()
    if (top && start.y < area.top + top) {
      speed.y = -this.computeScrollSpeed('y', area.top + top - start.y, top)
    }
    const floor = area.top + area.height - (bottom ?? 0)
    if (bottom && end.y > floor) speed.y = this.computeScrollSpeed('y', end.y - floor, bottom)
    if (left && start.x < area.left + left) {
      speed.x = -this.computeScrollSpeed('x', area.left + left - start.x, left)
    }
    const wall = area.left + area.width - (right ?? 0)
    if (right && end.x > wall) speed.x = this.computeScrollSpeed('x', end.x - wall, right)

    if (this.canMove(speed)) {
      this.scroll(speed)
      return true
    }
    this.resetCacheSpeed()
    return false
  }

  computeScrollSpeed(axis: 'x' | 'y', distance: number, threshold: number): number {
    if (distance < 0) return 0
    // The slowest speed follows how fast the pointer came in, and stays until the zone is left.
    this.minSpeed[axis] ||= Math.min(SCROLL_SPEED_MAX, Math.max(SCROLL_SPEED_MIN, this.mouseSpeed[axis]))
    const min = this.minSpeed[axis]
    if (!threshold) return 2 * distance + min
    return min + (SCROLL_SPEED_MAX - min) * Math.min(1, distance / threshold)
  }

  private scroll(speed: Point): void {
    const running = this.scrollSpeed.x || this.scrollSpeed.y
    this.scrollSpeed = speed
    if (!running) this.step()
  }

  private step(): void {
    const { x, y } = this.scrollSpeed
    if (!this.canMove({ x, y })) return this.resetCacheSpeed()
    if (this.options.scroll) this.options.scroll({ x, y })
    else this.element?.scrollBy({ left: x, top: y, behavior: 'instant' })
    this.frame = requestAnimationFrame(() => this.step())
  }

  /** At its end an area leaves the scrolling to the others around the pointer. */
  private canMove({ x, y }: Point): boolean {
    if (!x && !y) return false
    if (this.options.scroll) return true
    const { element } = this
    if (!element) return false
    const { scrollTop, scrollLeft, scrollHeight, scrollWidth, clientHeight, clientWidth } = element
    const hasRoom = (speed: number, value: number, last: number) =>
      speed > 0 ? value < last - 1 : speed < 0 && value > 0
    return (
      hasRoom(y, scrollTop, scrollHeight - clientHeight) || hasRoom(x, scrollLeft, scrollWidth - clientWidth)
    )
  }

  private updatePositionCache(x: number, y: number): void {
    const seconds = (performance.now() - this.timestamp) / 1000 || 1
    const smooth = (old: number, delta: number) => 0.7 * (delta / seconds) + 0.3 * old
    this.mouseSpeed = {
      x: smooth(this.mouseSpeed.x, x - this.position.x),
      y: smooth(this.mouseSpeed.y, y - this.position.y),
    }
    this.position = { x, y }
  }

  private get element(): HTMLElement | null {
    const { scrollable } = this.options
    return typeof scrollable === 'string' ? document.querySelector<HTMLElement>(scrollable) : scrollable
  }
}
