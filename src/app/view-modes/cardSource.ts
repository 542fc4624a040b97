import { inject, provide, type InjectionKey } from 'vue'
import type { CardTileProps } from '@/app/card-view/tile/tileProps'
import type { OrderBy } from '@/app/card/store/cardUtils'
import type { Services } from '@/app/registry'
import type { Attribute, Card, CardGroup, Project } from '@/services/records'
import type { CardEditing } from './cardEditing'

type CardStore = Services['cardStore']

/** One of the things that a view groups its cards by. */
export interface GroupLevel {
  /** The cards of the view that are in none of the groups. */
  readonly ungroupedCardsStore: CardStore
  getGroupStore(): Services['cardGroupStore']
  getLabel(): string
  getAttribute(): Attribute | null | undefined
  isNothing(): boolean
}

/** Hides some of the cards that a source holds. They keep their places, and are still counted. */
export interface CardFilter {
  readonly isActive: boolean
  matches(card: Card): boolean
  /** Whether a list is left out. Without a group it is that of the level's ungrouped cards. */
  hides(group: CardGroup | undefined, level: number, hasMatch: () => boolean): boolean
}

/**
 * All that a mode shows. Its host provides one for as long as the mode lives; whoever reads it follows its changes.
 * What it lacks is not drawn.
 */
export interface CardSource {
  readonly cards: CardStore
  /** Columns, then swimlanes. */
  readonly levels: readonly GroupLevel[]
  /** In no order; see `cardsByGroup`. */
  cardsIn(group: CardGroup): readonly Card[]
  /** Of the list with this key; none where cards stand as they were dragged. `forced`: there is always one. */
  orderOf(key: string, group?: CardGroup, forced?: boolean): OrderBy | null
  /** Whether the dragged order can be chosen for a list. */
  canOrderByHand(group?: CardGroup): boolean
  option(name: string): unknown
  setOption(name: string, value: unknown): void
  readonly project?: Project
  readonly loaded: boolean
  /** What tiles tell beside the card itself. */
  readonly tiles: Pick<CardTileProps, 'showProject' | 'showParents' | 'showAttributes'>
  readonly canEditCards: boolean
  /** Both are asked for stored groups only. */
  canEditGroup(group: CardGroup): boolean
  canOpenSettings(group: CardGroup): boolean
  /**
   * Heads keep to one line, without progress, sums or description. In that line they write out the group's last day,
   * and mark a group that gives its cards a type or a state, not only one with automations.
   */
  readonly hasBriefHeads?: boolean
  readonly filter?: CardFilter
  readonly edit?: CardEditing
}

/** Those that the filter of the source leaves. */
export const filtered = ({ filter }: CardSource, cards: readonly Card[]): readonly Card[] =>
  filter?.isActive ? cards.filter((card) => filter.matches(card)) : cards

const key: InjectionKey<CardSource> = Symbol('cardSource')

export const provideCardSource = (source: CardSource): void => provide(key, source)

export function useCardSource(): CardSource {
  const source = inject(key)
  if (!source) throw new Error('A view mode needs a host that provides its cards')
  return source
}
