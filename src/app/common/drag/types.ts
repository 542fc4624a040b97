import type { Point, ScrollArea } from './EdgeScroller'
import type { LiftOptions } from './pointer'

/** A list whose items can be dragged, and into which others can be dropped. */
export interface DragList<Item = unknown, Owner = unknown> {
  /** The drop zone: usually more than the items cover. */
  element: HTMLElement
  /** Holds the items' elements, in the order in which they show. */
  container: HTMLElement
  owner: Owner
  /** All items in display order, hidden ones included. */
  items: () => readonly Item[]
  /** Shows the items in another order, until the owner's data says so itself. */
  apply: (items: Item[]) => void
  options: DragOptions<Item, Owner>
  /** Whether its items can be taken now. */
  isOpen?: () => boolean
  /** Whether they can be taken only later: whoever still holds one then has it in the hand. Reactive. */
  isBusy?: () => boolean
}

export interface DragOptions<Item = unknown, Owner = unknown> extends LiftOptions {
  /** Lists with the same name exchange items. */
  group: string
  /** Selects the elements that can be dragged. */
  draggable?: string
  /** Selects the part of an item by which it is taken. */
  handle?: string
  /** How the items stand: below each other, side by side, or in lines. */
  flow?: 'column' | 'row' | 'wrap'
  /** The dragged copy moves along this axis only. */
  axis?: 'x' | 'y'
  /** How far the dragged copy must cover a neighbour to take its place; without it the pointer decides. */
  overlap?: number
  /** Pixels by which the placeholder is smaller than the dragged element. */
  inset?: { width?: number; height?: number }
  /** What scrolls while the item is carried to its edges, the inner areas first. Asked again in each list that is entered. */
  scrolls?: (drag: DragState<Item, Owner>) => ScrollArea[]
  /** Fills the placeholder, for example with a title. */
  fillPlaceholder?: (placeholder: HTMLElement, item: Item) => void

  /** Whether a drop with Ctrl or Alt held leaves the item where it was, too. */
  duplication?: (drag: DragState<Item, Owner>) => boolean
  /** Names the lists that refuse the item, through `report`: now or later, once or again. Lists that are drawn during the drag are asked about then. */
  disabledLists?: (
    drag: DragState<Item, Owner>,
    lists: DragList<Item, Owner>[],
    report: (refused: DragList<Item, Owner>[]) => void,
  ) => void
  /** The pointer is over a list that refuses the item, or over one that takes it (again). */
  disableDrop?: (list: DragList<Item, Owner>) => void
  enableDrop?: (list: DragList<Item, Owner>) => void

  start?: (drag: DragState<Item, Owner>) => void
  /** On entering a list. */
  over?: (drag: DragState<Item, Owner>) => void
  /** Before a drop that changes the order: `cancel` puts everything back. */
  update?: (drag: DragState<Item, Owner>) => void
  beforeStop?: (drag: DragState<Item, Owner>) => void
  /** After the drop: the lists already show it. */
  stop?: (drag: DragState<Item, Owner>) => void
}

/** What callbacks learn about the running drag. The options are those of the list it started in. */
export interface DragState<Item = unknown, Owner = unknown> {
  readonly item: Item
  /** The dragged item's element in its list. */
  readonly element: HTMLElement
  readonly placeholder: HTMLElement
  /** Follows the pointer, with a clone of the element in it. */
  readonly copy: HTMLElement
  readonly source: DragList<Item, Owner>
  readonly startIndex: number
  /** The list under the pointer, also when it refuses the item. */
  readonly hovered: DragList<Item, Owner> | null
  /** The list that the item would drop into, and its index among that list's items. */
  readonly target: DragList<Item, Owner> | null
  readonly index: number
  readonly size: { width: number; height: number }
  /** Where the pointer holds the element, and where it is in the window. */
  readonly grab: Point
  readonly pointer: Point
  /** The drop leaves the item in its first list, too. */
  readonly isCopy: boolean
  readonly cancelled: boolean
  cancel(): void
}
