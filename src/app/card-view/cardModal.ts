import type { Selector } from '@/app/common/selector'
import type { Card, Id, Project } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    cardModal: CardModal
  }
}

/**
 * What the address says while a card is open: its number (true, or nothing given), another value, or (false or null)
 * nothing about it.
 */
export type LocationHashRule = boolean | string | number | null

/** Opens cards, one at a time, in a window or in the pane beside the board. */
export interface CardModal {
  /** The card that shows now. */
  readonly current: Card | null
  /** What the open card put into the address: false for nothing, null while no card is open. */
  readonly currentLocationHash: string | number | false | null
  readonly currentModalInstance: unknown

  /** Whether cards open in the pane from now on; the other way round when nothing is given. */
  toggleDocked(docked?: boolean): boolean
  isDocked(): boolean
  /** In pixels. */
  getDockWidth(): number
  setDockWidth(width: number): void

  /**
   * Settles when the card has loaded in the pane, or when its window has closed. `parentSelection` is the selection of
   * the list that the card is from, `isReplacing` says that it takes the place of another card.
   */
  open(
    card: Card,
    parentSelection?: Selector<Card> | null,
    hashRule?: LocationHashRule,
    isReplacing?: boolean,
    loadRelated?: boolean,
  ): Promise<void>
  /** `leaveOpen` when another card follows at once, `toggling` when it goes between window and pane. */
  close(preventLocationChange?: boolean, leaveOpen?: boolean, toggling?: boolean): Promise<void>
  /** Opens a card as the server has it now. */
  load(
    cardId: Id,
    parentSelection?: Selector<Card> | null,
    hashRule?: LocationHashRule,
    isReplacing?: boolean,
    silent?: boolean,
  ): Promise<void>
  loadByRef(
    project: Pick<Project, 'id'>,
    ref: number | string,
    parentSelection?: Selector<Card> | null,
    hashRule?: LocationHashRule,
    isReplacing?: boolean,
    silent?: boolean,
  ): Promise<void>
  /** Lets a page open the card that its address names, and closes the open one when it names none. */
  checkLocationHash(onHash: (hash: string) => unknown, otherwise?: (hash: string) => unknown): void
}
