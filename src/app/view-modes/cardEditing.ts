import type { DragOptions } from '@/app/common/drag'
import type { Selector } from '@/app/common/selector'
import type { SaveRefused } from '@/app/common/text'
import type { Card, CardGroup, Id } from '@/services/records'
import type { CardListOwner } from './card-list/cardListOwner'

/** The group of a list at each level of the grouping; null for the cards that have none there. */
export type ListGroups = readonly (CardGroup | null)[]

/** What was typed into a list: a card for each line. */
export interface NewCards {
  text: string
  mustOpen: boolean
  /** Of the view: the keys lead from the opened card to its neighbours. */
  selector?: Selector<Card>
  /** Gets the first card as soon as it shows. */
  shown?: (card: Card) => void
  /** Gets back the lines that the server did not take. */
  refused?: SaveRefused
}

export interface CardDrop {
  card: Card
  /** The groups of the list that it comes from. */
  from: ListGroups
  position?: number
  isCopy: boolean
}

/** How near to an edge, in pixels, a drag scrolls the view: on wide screens and on phones. */
type Edge = [wide: number, phone: number]

export interface EdgeScrolling {
  viewport: () => HTMLElement
  /** An axis without them never scrolls. */
  edges: { x?: Edge; y?: Edge }
  /** One step towards the edge, for phones that show one column at a time. */
  turnPage?: (way: { x: number }) => void
}

export interface CardDragSettings extends EdgeScrolling {
  /** Whether the lists have scroll bars of their own. */
  scrollsLists?: boolean
  /** Absent: where a card can be in several groups of the first level. */
  canDuplicate?: boolean
  /** The cards are the rows of a table. */
  areRows?: boolean
}

export interface GroupDragSettings extends EdgeScrolling {
  level: number
  /** The groups stand side by side, or below each other. */
  flow: 'row' | 'column'
  axis?: 'x' | 'y'
  /** The server has answered: from now on the groups stand as the store says. */
  settled: () => void
}

/** How cards are made and moved, where a host allows that. */
export interface CardEditing {
  /** Of the card that the new ones come into. */
  readonly parentId: Id
  canCreate(groups: ListGroups): boolean
  create(groups: ListGroups, cards: NewCards): void
  /** Asks for a card that a new one in these groups shall stand for. */
  createLink(groups: ListGroups): void
  /** Between the lists of that many levels. */
  canDragCards(levels: number): boolean
  /** One for all lists of a view. */
  cardDrag(settings: CardDragSettings): DragOptions<Card, CardListOwner>
  /** Settles when the server has answered, with whatever answer. */
  drop(groups: ListGroups, drop: CardDrop): Promise<void>
  canDragGroups(level: number): boolean
  groupDrag(settings: GroupDragSettings): DragOptions<CardGroup, null>
}
