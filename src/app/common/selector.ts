import type { Screen } from '@/app/screen'
import { Emitter, type Off } from '@/store/emitter'
import { Matchers } from '@/store/matchers'

export class SelectorError extends Error {}

/** The part of a page that is selected with it, such as the header of a column. */
export type PageSection = 'header' | 'top' | 'bottom'

export type PageData = Record<string, unknown>

/** A column or group of a screen: its items, and their place in the flat list of all items. */
export type SelectorPage<Item> = PageData & {
  index: number
  items: Item[]
  start: number
  /** The place after the last item. */
  end: number
}

/** A page's index, or the page itself, or some of its fields. */
type PageRef = number | PageData | null | undefined
type NewPage<Item> = PageData & { items: Item[] }

type Listener<Item> = (item?: Item, page?: SelectorPage<Item>) => void
type ListenerArgs<Item> =
  | [listener: Listener<Item>]
  | [item: Item | null | undefined, listener: Listener<Item>]
  | [item: Item | null | undefined, page: PageData | null | undefined, listener: Listener<Item>]

interface Events<Item> {
  on: Parameters<Listener<Item>>
  off: Parameters<Listener<Item>>
}

/**
 * The selection that the keyboard moves over a screen: one item, or one whole page, at a time. Up and down
 * step through the items, left and right through the pages.
 */
export class Selector<Item extends object> {
  pages: SelectorPage<Item>[] = []
  total = 0
  position?: number
  selected?: Item
  selectedPage?: SelectorPage<Item>
  selectedPageSection?: PageSection
  /** The selection has left this page empty: while nothing is selected, moves go on from there, even if it has gone. */
  protected emptied?: SelectorPage<Item>

  canSelectPages = false
  /** Moves from a selected page go on to select pages. */
  cycleThroughPagesWhenSelected = false
  /** A selected page is left only by a selection that takes over. */
  blockItemSelectionWhilePageSelected = true

  private events = new Emitter<Events<Item>>()

  constructor(pages?: NewPage<Item>[]) {
    this.resetPages(pages)
  }

  /** Back to a new selector with these pages; nobody listens any more. */
  reset(pages?: NewPage<Item>[]): this {
    this.position = this.selected = this.selectedPage = this.selectedPageSection = this.emptied = undefined
    this.canSelectPages = this.cycleThroughPagesWhenSelected = false
    this.blockItemSelectionWhilePageSelected = true
    this.events = new Emitter()
    return this.resetPages(pages)
  }

  hasItems(): number {
    return this.total
  }

  /** Replaces the pages and leaves the selection as it is. */
  resetPages(pages: NewPage<Item>[] = []): this {
    this.pages = []
    this.total = 0
    for (const page of pages) this.addPage(page.items, page)
    return this
  }

  addPage(items: Item[], data?: PageData): this {
    const start = this.total
    this.total += items.length
    this.pages.push({ index: this.pages.length, items, start, end: this.total, ...data })
    return this
  }

  static matchPage(page: object | null | undefined, fields: object | null | undefined): boolean {
    return !!page && !!fields && (page === fields || Matchers.matchObject(page, fields as PageData))
  }

  findPage(page: PageRef): SelectorPage<Item> | undefined {
    if (typeof page === 'number') return this.pages[page]
    return this.pages.find((one) => Selector.matchPage(one, page))
  }

  replacePageItems(page: PageRef, items: Item[]): void {
    const found = this.findPage(page)
    if (!found) return
    found.items = items
    this.countAgain()
  }

  removePage(page: PageRef): void {
    const found = this.findPage(page)
    if (!found) return
    this.pages.splice(this.pages.indexOf(found), 1)
    this.countAgain()
  }

  getPageFromPosition(position = 0): SelectorPage<Item> | undefined {
    return this.pages.find(({ start, end }) => start <= position && position < end)
  }

  getCurrentPage(): SelectorPage<Item> | undefined {
    const { emptied, pages, position, selectedPage } = this
    if (emptied && pages.includes(emptied)) return emptied
    return selectedPage ?? this.getPageFromPosition(position ?? emptied?.start)
  }

  prev(delta = 1): Item | undefined {
    return this.isFresh ? this.selectByPosition(this.total - 1) : this.moveByItems(-delta)
  }

  next(delta = 1): Item | undefined {
    return this.isFresh ? this.selectByPosition(0) : this.moveByItems(delta)
  }

  prevPage(delta = 1): Item | undefined {
    return this.isFresh ? this.selectByPosition(0) : this.moveByPages(-delta)
  }

  nextPage(delta = 1): Item | undefined {
    return this.isFresh ? this.selectByPosition(0) : this.moveByPages(delta)
  }

  selectPage(page: PageRef, section?: PageSection, takeOverPage = true): void {
    const found = this.findPage(page)
    if (!found) return
    if (!this.canSelectPages) {
      this.selectFirstOfPage(found.index, takeOverPage)
    } else if (found !== this.selectedPage) {
      this.unselect()
      this.selectedPage = found
      this.selectedPageSection = section
      this.events.emit('on', undefined, found)
    }
  }

  unselectPage(): void {
    if (this.selectedPage) this.unselect()
  }

  selectFirstOfPage(page: PageRef, takeOverPage = false): Item | undefined {
    const { items, start } = this.knownPage(page)
    if (items.length || takeOverPage) return this.selectByPosition(start, takeOverPage)
  }

  selectLastOfPage(page: PageRef, takeOverPage = false): Item | undefined {
    const { items, start, end } = this.knownPage(page)
    if (items.length || takeOverPage) return this.selectByPosition(Math.max(end - 1, start), takeOverPage)
  }

  /** `selectIfNotFound` selects an item that is on no page. */
  select(item: Item, takeOverPage = false, selectIfNotFound = false): Item | undefined {
    if (item === this.selected || this.isBlocked(takeOverPage)) return
    if (this.selectAt(this.positionOf(item), takeOverPage)) return item
    if (!selectIfNotFound) return
    this.unselect()
    this.selected = item
    this.events.emit('on', item, undefined)
    return item
  }

  selectByPosition(position: number, takeOverPage = false): Item | undefined {
    const page = this.getPageFromPosition(position)
    if (position === this.position || !page || this.isBlocked(takeOverPage)) return
    this.unselect()
    this.position = position
    this.selected = page.items[position - page.start]
    this.events.emit('on', this.selected, undefined)
    return this.selected
  }

  unselect(): void {
    const { selected, selectedPage } = this
    if (selected) {
      this.position = undefined
      this.events.emit('off', selected, undefined)
    } else if (selectedPage) {
      this.events.emit('off', undefined, selectedPage)
    }
    this.selected = this.selectedPage = this.selectedPageSection = this.emptied = undefined
  }

  /** Hears of selections: of all, of one item (none for pages), or of pages that match. */
  on(...args: ListenerArgs<Item>): Off {
    return this.listen('on', args)
  }

  /** Hears of the end of selections, as `on` does of their beginning. */
  onUnselect(...args: ListenerArgs<Item>): Off {
    return this.listen('off', args)
  }

  onForScreen(screen: Screen, ...args: ListenerArgs<Item>): void {
    screen.whenEnded(this.on(...args))
  }

  onUnselectForScreen(screen: Screen, ...args: ListenerArgs<Item>): void {
    screen.whenEnded(this.onUnselect(...args))
  }

  private get isFresh(): boolean {
    return !this.selectedPage && !this.emptied && this.position === undefined
  }

  private isBlocked(takeOverPage: boolean): boolean {
    return !!this.selectedPage && this.blockItemSelectionWhilePageSelected && !takeOverPage
  }

  private knownPage(page: PageRef): SelectorPage<Item> {
    const found = this.findPage(page)
    if (!found) throw new SelectorError('Unknown page')
    return found
  }

  private positionOf(item: Item): number | undefined {
    for (const { items, start } of this.pages) {
      const index = items.indexOf(item)
      if (index >= 0) return start + index
    }
  }

  /** After pages have changed: their bounds, and the place of the selected item. */
  private countAgain(): void {
    this.total = 0
    this.pages.forEach((page, index) => {
      const start = this.total
      this.total += page.items.length
      Object.assign(page, { index, start, end: this.total })
    })
    if (this.selected) this.follow(this.selected)
  }

  /** To the place where the selected item stands now. One that is on no page keeps the selection as it is. */
  protected follow(item: Item): void {
    this.selectAt(this.positionOf(item))
  }

  private selectAt(position: number | undefined, takeOverPage = false): Item | undefined {
    if (position === undefined) return
    this.unselect()
    return this.selectByPosition(position, takeOverPage)
  }

  /** Wraps only from the very end; a longer step stops there first. */
  private moveByItems(delta: number): Item | undefined {
    // The first item behind an empty page has the place at which that begins.
    const start = this.emptied && this.emptied.start - (delta > 0 ? 1 : 0)
    const from = start ?? this.position ?? 0
    const last = this.total - 1
    if (from === 0 && delta < 0) return this.selectByPosition(last)
    if (from === last && delta > 0) return this.selectByPosition(0)
    return this.selectByPosition(Math.min(Math.max(from + delta, 0), last))
  }

  /** To the same row of another page, or the last one where that page is shorter. */
  private moveByPages(delta: number): Item | undefined {
    if (!this.total) return
    const { pages, selectedPage } = this
    const current = this.getCurrentPage()
    const step = Math.sign(delta)
    if (!current || (!selectedPage && pages.length === 1)) return this.moveByItems(step)

    const at = (index: number) => pages.at(index % pages.length)!
    let index = current.index + delta
    if (selectedPage && this.cycleThroughPagesWhenSelected) {
      this.selectPage(at(index), this.selectedPageSection)
      return
    }
    for (let tries = pages.length; !at(index).items.length && tries > 0; tries--) index += step
    const { start, end } = at(index)
    const row = Math.max((this.position ?? 0) - current.start, 0)
    return this.selectByPosition(Math.min(start + row, end - 1))
  }

  private listen(event: 'on' | 'off', args: ListenerArgs<Item>): Off {
    const listener = args.at(-1) as Listener<Item>
    if (args.length === 1) return this.events.on(event, listener)
    const wantedItem = (args[0] as Item | null) ?? undefined
    const wantedPage = args.length === 3 ? args[1] : undefined
    return this.events.on(event, (item, page) => {
      if (item === wantedItem && (!wantedPage || Selector.matchPage(page, wantedPage))) listener(item, page)
    })
  }
}
