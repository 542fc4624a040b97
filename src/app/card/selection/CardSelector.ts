import { nextTick } from 'vue'
import { isTextField } from '@/app/common/layers/focus'
import { Selector, type SelectorPage } from '@/app/common/selector'
import type { Screen } from '@/app/screen'
import type { Card } from '@/services/records'

declare module '@/app/screen' {
  interface ScreenEvents {
    /** To the lists of a selection: the one that it stands in gives the card the focus. */
    focusCard: [card: Card]
  }
}

interface Place {
  page: SelectorPage<Card>
  row: number
}

/** The selection among the cards of one screen. */
export class CardSelector extends Selector<Card> {
  /** Where the selected card stands, or stood when it left. */
  private place?: Place
  private leaving?: Place & { card: Card }

  constructor(readonly screen: Screen) {
    super()
  }

  /** The card that keys act on. One that has left its list since it was selected, by a filter for instance, is none. */
  get card(): Card | undefined {
    const { selected, position, pages } = this
    const isGone = position !== undefined && !pages.some(({ items }) => items.includes(selected!))
    return isGone ? undefined : selected
  }

  /** Keys and screen readers go on from the selected card or, when it has left its list, from the one in its place. */
  focus(): void {
    if (isTextField(document.activeElement)) return
    if (!this.card && this.position !== undefined) this.goOnAt(this.place!)
    if (this.card) this.screen.broadcast('focusCard', this.card)
  }

  /**
   * A key is about to finish the selected card, which may take it to another list. Whoever goes through a list by keys
   * stays there.
   */
  stay(): void {
    const { card, position, place } = this
    this.leaving = card && position !== undefined ? { card, ...place! } : undefined
  }

  override selectByPosition(position: number, takeOverPage?: boolean): Card | undefined {
    const card = super.selectByPosition(position, takeOverPage)
    const page = card && this.getPageFromPosition(position)
    if (page) this.place = { page, row: position - page.start }
    return card
  }

  protected override follow(card: Card): void {
    const { leaving } = this
    if (card !== leaving?.card || leaving.page.items.includes(card)) return super.follow(card)
    this.leaving = undefined
    this.goOnAt(leaving)
  }

  /** At the next card of the list, else at the last one. In an empty list nothing is selected: no key hits a card elsewhere. */
  private goOnAt({ page, row }: Place): void {
    this.unselect()
    const next = page.items[row] ?? page.items.at(-1)
    if (!next || !this.select(next)) this.emptied = page
  }

  /** The user has just changed a card, which may take the focus along from its place. Whoever works by mouse has none there. */
  goOn(): void {
    if (!document.activeElement?.matches(':focus-visible')) return
    const focus = () => document.activeElement === document.body && this.focus()
    void nextTick(focus)
    // A calendar says later which cards it shows.
    setTimeout(focus, 100)
  }
}

interface Keys {
  combo: string | string[]
  /** Lists the keys in the help sheet. */
  description?: () => string
}

interface NeedsCard extends Keys {
  needsCard?: true
  callback(card: Card, selector: CardSelector, event: KeyboardEvent): unknown
}

interface NeedsNoCard extends Keys {
  needsCard: false
  callback(card: Card | undefined, selector: CardSelector, event: KeyboardEvent): unknown
}

/** A key that acts on the current selection; unless `needsCard` is false, only while a card is selected. */
export type CardHotkey = NeedsCard | NeedsNoCard
