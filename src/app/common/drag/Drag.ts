import { clamp } from '@vueuse/core'
import { copyOf } from './copyOf'
import { EdgeScroller, type Point } from './EdgeScroller'
import { itemOf, listAround, listsOf } from './lists'
import { coveringBefore, Heading, placeInLine, pointerBefore, type Box } from './place'
import { followPointer } from './pointer'
import type { DragList, DragState } from './types'

const copyKey = (event: MouseEvent | KeyboardEvent) => event.ctrlKey || event.altKey

const isSame = (a: unknown, b: unknown) => {
  const id = (a as { id?: unknown } | null)?.id
  return a === b || (id !== undefined && id === (b as { id?: unknown } | null)?.id)
}

/**
 * One drag, from the moment the item is lifted until it lies again. A copy of the item's element follows the
 * pointer, a placeholder shows where it would land; both are looked after here and never by the component
 * that shows the list, whose data changes once, at the drop.
 */
export class Drag implements DragState {
  readonly item: unknown
  readonly startIndex: number
  readonly size: { width: number; height: number }
  readonly grab: Point
  readonly placeholder = document.createElement('div')
  readonly copy: HTMLElement
  pointer: Point
  hovered: DragList | null = null
  target: DragList | null
  isCopy = false
  cancelled = false

  private readonly canCopy: boolean
  private readonly listening: AbortController
  private readonly heading = new Heading()
  private readonly scroller: EdgeScroller
  /** The lists of which it was asked whether they take the item. */
  private readonly asked = new WeakSet<DragList>()
  private refused: DragList[] = []
  private frame = 0
  private undo: (() => void) | null = null
  private landedAt?: number

  constructor(
    readonly source: DragList,
    public element: HTMLElement,
    pressed: PointerEvent,
    at: PointerEvent,
    private readonly ended: () => void,
  ) {
    const { options } = source
    const box = element.getBoundingClientRect()
    this.item = itemOf(element)
    this.startIndex = source.items().findIndex((item) => isSame(item, this.item))
    this.target = source
    this.size = { width: box.width, height: box.height }
    // The list may have scrolled since the press.
    this.grab = {
      x: clamp(pressed.clientX - box.left, 0, box.width),
      y: clamp(pressed.clientY - box.top, 0, box.height),
    }
    this.pointer = { x: at.clientX, y: at.clientY }
    this.scroller = new EdgeScroller(this.pointer, options.scrolls?.(this) ?? [])

    this.copy = copyOf(element)

    this.placeholder.className = 'drag-placeholder'
    Object.assign(this.placeholder.style, {
      width: `${box.width - (options.inset?.width ?? 0)}px`,
      height: `${box.height - (options.inset?.height ?? 0)}px`,
    })
    options.fillPlaceholder?.(this.placeholder, this.item)
    this.putBack()

    this.canCopy = options.duplication?.(this) ?? false
    this.capture(pressed.pointerId)
    this.listening = this.listen(pressed)
    this.askLists()
    options.start?.(this)
    this.follow()
  }

  /** Read from the page: while the item hangs in the air, others may join and leave the list. */
  get index(): number {
    if (this.landedAt !== undefined) return this.landedAt
    const { placeholder, target } = this
    if (!target || placeholder.parentElement !== target.container || this.isInItsPlace) return this.startIndex
    const others = target.items().filter((item) => !isSame(item, this.item))
    const indexOf = (element: Element) => others.findIndex((item) => isSame(item, itemOf(element)))
    const next = this.neighbour('nextElementSibling')
    if (next) return indexOf(next)
    const last = this.neighbour('previousElementSibling')
    return last ? indexOf(last) + 1 : 0
  }

  /** Between the same neighbours as before, of those that show: it must not pass the hidden ones. */
  private get isInItsPlace(): boolean {
    return (['nextElementSibling', 'previousElementSibling'] as const).some((side) => {
      let at = this.placeholder[side]
      while (at && at !== this.element && !this.stands(at)) at = at[side]
      return at === this.element
    })
  }

  cancel(): void {
    this.cancelled = true
    this.undo?.()
    this.undo = null
  }

  /** Lets go of the item: where it is, or back where it was. */
  finish(drop: boolean): void {
    if (this.listening.signal.aborted) return
    const { source, item, startIndex } = this
    const { options } = source
    if (drop && this.frame) this.follow()
    this.listening.abort()
    cancelAnimationFrame(this.frame)
    this.scroller.stop()
    if (!drop || !this.target) this.cancelled = true
    const { target, index } = this
    this.landedAt = index
    const changes = target !== source || index !== startIndex
    if (!this.cancelled && changes) options.update?.(this)
    if (!this.cancelled && target && changes) this.show(target, index, item)

    this.copy.remove()
    this.placeholder.remove()
    this.element.removeAttribute('data-drag-source')
    try {
      options.beforeStop?.(this)
      options.stop?.(this)
    } finally {
      this.ended()
    }
  }

  /** Shows the lists as they are after the drop. */
  private show(target: DragList, index: number, item: unknown): void {
    const { source } = this
    const changed = [...new Set([source, target])].map((list) => ({ list, items: [...list.items()] }))
    this.undo = () => changed.forEach(({ list, items }) => list.apply(items))
    for (const { list, items } of changed) {
      const after =
        list === source && this.isCopy ? [...items] : items.filter((other) => !isSame(other, item))
      if (list === target) after.splice(index, 0, item)
      list.apply(after)
    }
  }

  /** Nothing below the pointer shows that it could be clicked, and the cursor is that of the copy. */
  private capture(pointerId: number): void {
    try {
      this.copy.setPointerCapture(pointerId)
    } catch {
      // The pointer has gone up by now: the drag hears of that, too.
    }
  }

  private listen(pressed: PointerEvent): AbortController {
    const schedule = () => {
      this.frame ||= requestAnimationFrame(() => this.follow())
    }
    return followPointer(pressed, {
      move: (event) => {
        this.pointer = { x: event.clientX, y: event.clientY }
        this.markCopy(copyKey(event))
        schedule()
      },
      scroll: schedule,
      key: (event) => this.markCopy(copyKey(event)),
      end: (isDrop) => this.finish(isDrop && this.item !== undefined),
    })
  }

  private markCopy(wanted: boolean): void {
    this.isCopy = wanted && this.canCopy
    this.copy.classList.toggle('drag-copies', this.isCopy)
    this.copy.classList.toggle('drag-copies-not', wanted && !this.canCopy)
    this.makeWay()
  }

  private putBack(): void {
    this.element.before(this.placeholder)
    this.makeWay()
  }

  /** Sorted lists open no gap: there the element leaves its room, or what lies below would slip away from the hand. */
  private makeWay(): void {
    const { element, placeholder, isCopy } = this
    if (isCopy) element.removeAttribute('data-drag-source')
    else element.setAttribute('data-drag-source', placeholder.offsetHeight ? 'gone' : 'room')
  }

  /** Once per frame: moves the copy, finds the place under it, lets the lists scroll. */
  private follow(): void {
    this.frame = 0
    const { source, grab, pointer } = this
    const { axis, group } = source.options
    const start = this.placeholder.getBoundingClientRect()
    const x = axis === 'y' ? start.left : pointer.x - grab.x
    const y = axis === 'x' ? start.top : pointer.y - grab.y
    this.copy.style.transform = `translate(${x}px, ${y}px)`

    const under = document.elementFromPoint(pointer.x, pointer.y)
    const list = listAround(under, group)
    if (!under) this.target = null
    else if (list && list !== this.hovered) this.enter(list)
    if (under && this.hovered && !this.refused.includes(this.hovered)) this.place(this.hovered)
    this.makeWay()
    this.scroller.follow(pointer)
  }

  private askLists(): void {
    const { options } = this.source
    const lists = listsOf(options.group).filter((list) => !this.asked.has(list))
    for (const list of lists) this.asked.add(list)
    options.disabledLists?.(this, lists, (refused) => {
      this.refused = [...this.refused.filter((list) => !lists.includes(list)), ...refused]
      if (this.hovered) this.hover(this.hovered)
    })
  }

  private enter(list: DragList): void {
    // Lists may be drawn only when they are scrolled to.
    if (!this.asked.has(list)) this.askLists()
    this.hover(list)
    const { options } = this.source
    this.scroller.areas = options.scrolls?.(this) ?? []
    options.over?.(this)
  }

  private hover(list: DragList): void {
    const { options } = this.source
    this.hovered = list
    if (this.refused.includes(list)) {
      this.target = null
      this.putBack()
      options.disableDrop?.(list)
    } else {
      options.enableDrop?.(list)
    }
  }

  /** Long lists draw only what shows: the item may have got another element meanwhile. */
  private findElement({ container }: DragList): void {
    const other = [...container.children].find(
      (child) => child !== this.element && isSame(itemOf(child), this.item),
    )
    if (other) this.element = other as HTMLElement
  }

  /** Whether an element shows an item beside which the dragged one can lie. */
  private stands(element: Element): boolean {
    if (element === this.element && !this.isCopy) return false
    return !(element as HTMLElement).hidden && itemOf(element) !== undefined
  }

  private neighbour(side: 'nextElementSibling' | 'previousElementSibling'): Element | null {
    let at = this.placeholder[side]
    while (at && (at === this.element || !this.stands(at))) at = at[side]
    return at
  }

  private place(list: DragList): void {
    if (list === this.source && !this.element.isConnected) this.findElement(list)
    const elements = [...list.container.children].filter((child) => this.stands(child))
    const at = this.source.options.overlap
      ? this.placeByCover(list, elements)
      : this.placeByPointer(list, elements)
    this.target = list
    if (at === undefined) return
    const [last, next] = [elements[at - 1], elements[at]]
    if (next) {
      if (this.placeholder.nextElementSibling !== next) next.before(this.placeholder)
    } else if (last) {
      if (this.placeholder.previousElementSibling !== last) last.after(this.placeholder)
    } else if (this.placeholder.parentElement !== list.container) list.container.prepend(this.placeholder)
  }

  /** The index of the element that the placeholder goes before; none where it stays. */
  private placeByPointer(list: DragList, elements: Element[]): number | undefined {
    const { left, right, top, bottom } = this.placeholder.getBoundingClientRect()
    const { x, y } = this.pointer
    if (this.target === list && x >= left && x <= right && y >= top && y <= bottom) return undefined
    return placeAmong(elements, pointerBefore(this.source.options.flow ?? 'column', this.pointer))
  }

  private placeByCover(list: DragList, elements: Element[]): number | undefined {
    const { flow = 'column', overlap } = this.source.options
    const side = flow === 'row' ? 'left' : 'top'
    const [hole, copy, line] = [this.placeholder, this.copy, list.container].map((one) =>
      one.getBoundingClientRect(),
    )
    const isPassed = (box: Box) => box[side] < hole[side]
    const at = placeAmong(elements, coveringBefore(flow, copy, overlap!, isPassed))
    // A neighbour that has just made way is still covered: it stays there until the item turns back.
    const heading = this.heading.at(copy[side] - line[side])
    const present = placeAmong(elements, (box) => !isPassed(box))
    return this.target !== list || (at - present) * heading > 0 ? at : undefined
  }
}

const placeAmong = (elements: Element[], isBefore: (box: Box) => boolean): number =>
  placeInLine(elements.length, (index) => elements[index].getBoundingClientRect(), isBefore)
