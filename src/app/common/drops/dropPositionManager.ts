export interface Hook {
  x: 'left' | 'right'
  y: 'top' | 'bottom'
}

export interface DropPositionOptions {
  /** Positioned absolutely in its offset parent. */
  element: HTMLElement
  /** Selector of the element that bounds the placement, or "document" for the page. */
  container?: string
  /** The edges of the element that are brought to the anchor. */
  hook?: Hook
  /** What the element hangs on, and by which edges. Without an element, `refresh` is given a point. */
  anchor?: { element?: HTMLElement; hook: Hook }
  /** Pixels kept free inside each edge of the container. */
  containerMargin?: number
}

interface Span {
  near: number
  far: number
}

/**
 * Where an element of this size begins on one axis. It hangs by its near end (left or top) or its far one on
 * an edge of the anchor, and goes to the other side of the anchor where there is more room.
 */
export function placeOnAxis(
  size: number,
  hangsBy: keyof Span,
  container: Span,
  anchor: Span,
  anchorHook: keyof Span,
): number {
  const { near, far } = container
  const hook = anchor[anchorHook]
  const other = anchor[anchorHook === 'near' ? 'far' : 'near']
  const before = (hangsBy === 'near' ? other : hook) - near
  const after = far - (hangsBy === 'near' ? hook : other)
  if (hangsBy === 'near') {
    if (after > size) return hook
    return Math.max((after > before ? far : other) - size, near)
  }
  if (before > size) return hook - size
  if (before > after) return near
  return Math.max(other - Math.max(size - after, 0), near)
}

/** Places an element at an anchor or at the pointer, inside a container. */
export class DropPositionManager {
  private readonly element: HTMLElement
  private readonly container: Element
  private readonly options: Required<Pick<DropPositionOptions, 'hook' | 'anchor' | 'containerMargin'>>

  constructor({ element, container = 'document', ...options }: DropPositionOptions) {
    this.element = element
    this.container =
      (container !== 'document' && document.querySelector(container)) || document.documentElement
    this.options = {
      hook: { x: 'left', y: 'top' },
      anchor: { hook: { x: 'left', y: 'top' } },
      containerMargin: 4,
      ...options,
    }
  }

  /** Measures and places. The point, in page coordinates, serves when there is no anchor element. */
  refresh(point?: { x: number; y: number }): void {
    const { style } = this.element
    const { hook, anchor, containerMargin: margin } = this.options
    style.width = style.height = ''
    if (hook.x === 'right') style.right = 'auto'

    const parent = (this.element.offsetParent ?? document.documentElement).getBoundingClientRect()
    const container = this.container.getBoundingClientRect()
    const { width, height } = this.element.getBoundingClientRect()
    const target =
      anchor.element?.getBoundingClientRect() ??
      (point && new DOMRect(point.x - window.scrollX, point.y - window.scrollY))
    if (!target) return

    const across = (box: DOMRect, free = 0) => ({
      near: box.left - parent.left + free,
      far: box.right - parent.left - free,
    })
    const down = (box: DOMRect, free = 0) => ({
      near: box.top - parent.top + free,
      far: box.bottom - parent.top - free,
    })
    const end = (edge: Hook['x' | 'y']) => (edge === 'left' || edge === 'top' ? 'near' : 'far')
    const left = placeOnAxis(
      width,
      end(hook.x),
      across(container, margin),
      across(target),
      end(anchor.hook.x),
    )
    const top = placeOnAxis(height, end(hook.y), down(container, margin), down(target), end(anchor.hook.y))
    style.left = `${left}px`
    style.top = `${top}px`

    const widest = container.width - 2 * margin
    const highest = container.height - 2 * margin
    if (width > widest) style.width = `${widest}px`
    if (height > highest) style.height = `${highest}px`
  }
}
