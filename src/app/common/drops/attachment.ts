import { autoUpdate } from '@floating-ui/dom'
import type { Off } from '@/store/emitter'
import { scrollAreaOf } from '../browser/scrollAreaOf'
import { isSheet, type DropConfig } from './dropConfig'
import {
  place,
  type AttachmentPoint,
  type AttachOptions,
  type DropConstraint,
  type Placement,
} from './placement'

const arrowGap = 8
const windowMargin = 8
const settleTime = 300

/** The points for a side and an alignment: "bottom left" hangs below the target, level with its left edge. */
function pointsOf(position: string): AttachOptions {
  const [side = 'bottom', alignment = 'center'] = position.split(' ')
  const opposite = { top: 'bottom', bottom: 'top', left: 'right', right: 'left' }[side] ?? 'top'
  const isLevel = side === 'left' || side === 'right'
  const point = (edge: string) =>
    (isLevel ? `${alignment} ${edge}` : `${edge} ${alignment}`) as AttachmentPoint
  return { attachment: point(opposite), targetAttachment: point(side) }
}

/** The height that the drop would take if there were room for it. */
function naturalHeight(element: HTMLElement): number {
  const { maxHeight } = element.style
  if (!maxHeight) return element.offsetHeight
  const scrollers = [...element.querySelectorAll('.drop-content, .drop-body, .menu-content')]
  const places = scrollers.map(({ scrollTop }) => scrollTop)
  element.style.maxHeight = ''
  const height = element.offsetHeight
  element.style.maxHeight = maxHeight
  scrollers.forEach((scroller, index) => (scroller.scrollTop = places[index]!))
  return height
}

/** The middle of the part of the target that the drop covers, which its arrow points to. */
function arrowPlace(start: number, size: number, targetStart: number, targetEnd: number): string {
  const middle = (Math.max(start, targetStart) + Math.min(start + size, targetEnd)) / 2
  return `${Math.min(Math.max(middle - start, 16), size - 16)}px`
}

/** Holds a drop at its target while the page scrolls and the window or the content changes its size. */
export class Attachment {
  private options: AttachOptions
  private scrollArea?: Element
  private target = new DOMRect()
  /** An open drop stays on its side of the target for as long as it fits there. */
  private side?: Placement['points']
  private settling?: ReturnType<typeof setTimeout>
  private settled: boolean
  private letGo?: Off

  constructor(
    private readonly element: HTMLElement,
    private targetElement: HTMLElement,
    private readonly config: DropConfig,
  ) {
    this.options = { ...pointsOf(config.position ?? 'bottom left'), ...config.attachOptions }
    this.settled = !config._fixDropAfterMenuInit
  }

  hold(): Off {
    this.scrollArea = scrollAreaOf(this.targetElement)
    this.side = undefined
    this.letGo = autoUpdate(this.targetElement, this.element, () => this.update())
    return () => {
      clearTimeout(this.settling)
      this.letGo?.()
    }
  }

  moveTo(target: HTMLElement): void {
    this.letGo?.()
    this.targetElement = target
    this.hold()
  }

  update(): void {
    const { element, targetElement } = this
    if (isSheet(this.config)) {
      element.removeAttribute('style')
      return
    }
    // A target that was drawn anew leaves the drop where it is.
    if (targetElement.isConnected) this.target = targetElement.getBoundingClientRect()
    const height = naturalHeight(element)
    // A list can be short, but half a calendar is of no use.
    const leastHeight = element.querySelector('.date-picker') ? height : undefined
    const size = { width: element.offsetWidth, height, leastHeight }
    const gap = element.classList.contains('drop-theme-arrow') ? arrowGap : 0
    const options = { ...this.options, ...this.side }
    const placement = place(this.target, size, options, (name) => this.area(name), gap)
    this.apply(placement, size.width, placement.maxHeight ?? size.height)
    this.side = placement.points
    if (!this.settled) this.settleSoon(placement)
  }

  private area(name: DropConstraint['to']) {
    if (name === 'scrollParent' && this.scrollArea) return this.scrollArea.getBoundingClientRect()
    const { clientWidth, clientHeight } = document.documentElement
    const page = getComputedStyle(document.documentElement)
    const margin = (side: string) =>
      Math.max(windowMargin, parseFloat(page.getPropertyValue(`--safe-${side}`)) || 0)
    return {
      top: margin('top'),
      left: margin('left'),
      bottom: clientHeight - margin('bottom'),
      right: clientWidth - margin('right'),
    }
  }

  private apply({ left, top, maxHeight, points, facing }: Placement, width: number, height: number): void {
    const { element, target } = this
    element.style.left = `${Math.round(left)}px`
    element.style.top = `${Math.round(top)}px`
    element.style.maxHeight = maxHeight === undefined ? '' : `${maxHeight}px`
    element.style.setProperty('--arrow-x', arrowPlace(left, width, target.left, target.right))
    element.style.setProperty('--arrow-y', arrowPlace(top, height, target.top, target.bottom))
    element.dataset.facing = facing ?? ''
    element.classList.toggle('drop-resized', maxHeight !== undefined)
    for (const edge of ['top', 'bottom', 'left', 'right']) {
      element.classList.toggle(`drop-element-attached-${edge}`, points.attachment.split(' ').includes(edge))
    }
  }

  private settleSoon({ points }: Placement): void {
    clearTimeout(this.settling)
    this.settling = setTimeout(() => {
      this.settled = true
      const constraints = this.options.constraints?.map((limit) => ({
        ...limit,
        attachment: 'none' as const,
      }))
      this.options = { ...this.options, ...points, constraints }
    }, settleTime)
  }
}
