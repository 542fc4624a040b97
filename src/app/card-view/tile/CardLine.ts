import { nextTick } from 'vue'
import { pointerOffset } from '@/app/common/drops/menuDropdown'
import { returnFocus } from '@/app/common/layers/layers'
import { typingPause } from '@/app/common/layers/typing'
import type { Selector } from '@/app/common/selector'
import { CardSelector } from '@/app/card/selection/CardSelector'
import { live, touch } from '@/app/live'
import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Card } from '@/services/records'
import { offerTitle } from '../useTitleEditor'
import { lineOf } from './lineOf'
import type { TileView } from './tileView'

interface CardLineProps {
  card: Card
  editable?: boolean
  selector?: Selector<Card> | null
  modalLoad?: boolean
}

/** A finger that rests this long on a card means to drag it, not to open it. */
const HOLD = 200

/** When the finger came down that pressed last; nothing after a mouse. */
let touchedAt: number | undefined
document.addEventListener(
  'pointerdown',
  ({ pointerType, timeStamp }) => (touchedAt = pointerType === 'touch' ? timeStamp : undefined),
  true,
)
/** Clicks that no pointer made count none. */
const isHeld = ({ type, detail, timeStamp }: UIEvent): boolean =>
  touchedAt !== undefined && timeStamp - touchedAt > HOLD && (detail > 0 || type === 'contextmenu')

/** The card that had the focus last. */
let focused: HTMLElement | undefined

/** A card may stand in several columns at once: the key opens one editor. */
let renamed: Card | undefined

/** Its line has gone while somebody was writing the title there. */
let unfinished: Card | undefined

const followed = new WeakSet<Selector<Card>>()

/** Whether the selection stands on the card. What asks is drawn again when that changes. */
function isSelected(card: Card, selector: Selector<Card>): boolean {
  if (!followed.has(selector)) {
    followed.add(selector)
    const changed = (selected?: Card) => selected && touch(selected)
    selector.on(changed)
    selector.onUnselect(changed)
  }
  return selector.selected === live(card)
}

/** What fingers, mouse and keys do to a card that stands in a list, be it a tile or a row. */
export class CardLine {
  /** What the key does that renames the selected card. */
  onRenameKey?: () => void
  /** Once it has had the focus. */
  element?: HTMLElement
  private hearsKeys = false

  constructor(
    private readonly props: CardLineProps,
    private readonly screen: Screen,
    private readonly view: TileView,
  ) {}

  get isSelected(): boolean {
    const { card, selector } = this.props
    const isIt = !!selector && isSelected(card, selector)
    if (isIt) this.hearKeys()
    return isIt
  }

  /** Of the thousands of lines on a board, only those listen that have been selected. */
  private hearKeys(): void {
    if (this.hearsKeys) return
    this.hearsKeys = true
    const rename = () => {
      unfinished = undefined
      this.onRenameKey?.()
    }
    this.screen.on('hotkeys:rename', (card) => {
      if (card !== this.props.card || renamed) return
      renamed = card
      queueMicrotask(() => (renamed = undefined))
      rename()
    })
    if (unfinished === this.props.card) this.screen.nextUpdate(rename)
    // A card that is moved gets another element. The keyboard goes along with the selection. For a colleague's move,
    // nothing scrolls.
    this.screen.whenEnded(() => {
      const { card, selector } = this.props
      const { activeElement } = document
      // The focus may still be in the menu by which the user has moved the card.
      const isOwn = services.cardWriter.ownChanges.has(card)
      if (!(isOwn || this.element === activeElement) || !activeElement?.matches(':focus-visible')) return
      if (isOwn && selector instanceof CardSelector) return selector.goOn()
      void nextTick(() => {
        const line = !selector || selector.selected === card ? lineOf(card) : undefined
        if (isOwn) line?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
        if (line) returnFocus(line)
      })
    })
  }

  /** The line goes while its title is being written: that goes on in the card's new place, if there is one in sight. */
  handOnTitle(): void {
    const { card, selector } = this.props
    unfinished = card
    void nextTick(() => {
      if (unfinished === card && selector instanceof CardSelector)
        selector.screen.broadcast('hotkeys:rename', card)
    })
    setTimeout(() => {
      if (unfinished !== card) return
      unfinished = undefined
      // Whoever has left the page finds the text when they come back.
      if (!this.screen.parent?.ended) offerTitle(card)
    }, typingPause)
  }

  /** The mouse takes over from the keyboard, but not when the list only scrolls below it. */
  hover({ movementX, movementY }: MouseEvent): void {
    const { selector } = this.props
    if (!selector || !(movementX || movementY)) return
    // A selected page has an editor open.
    if (!selector.selectedPage) selector.unselect()
    const { activeElement } = document
    // The button that was pressed last has kept the focus, and with it the keys for cards.
    if (activeElement === focused || activeElement?.matches('button:not(.drop *, .card-view *)'))
      (activeElement as HTMLElement | null)?.blur()
  }

  /** In a table, the selection follows the mouse. */
  point(event: MouseEvent): void {
    const { card, selector } = this.props
    const hasMoved = event.movementX || event.movementY
    if (!hasMoved || event.buttons || selector?.selected === card || services.cardModal.current) return
    this.hover(event)
    this.select()
  }

  leave(): void {
    const { card, selector } = this.props
    if (selector?.selected === card && !services.cardModal.current) selector.unselect()
  }

  /** An open card keeps the selection, and so does a list with an editor open. */
  select(): void {
    const { card, selector } = this.props
    if (!selector || selector.selected === card || selector.selectedPage || services.cardModal.current) return
    services.cardsSelector.use(selector)
    selector.select(card)
  }

  /** The selection goes with the focus. A mere press selects nothing yet. */
  focus({ currentTarget }: FocusEvent): void {
    const { card, selector } = this.props
    focused = this.element = currentTarget as HTMLElement
    if (!selector) return this.hearKeys()
    services.cardsSelector.use(selector)
    if (selector.selected || focused.matches(':focus-visible')) selector.select(card, true)
  }

  open(event: UIEvent): void {
    if (isHeld(event)) return
    const { card, selector, modalLoad } = this.props
    const { cardModal } = services
    selector?.select(card, true)
    if (modalLoad) void cardModal.load(card.id, selector)
    else void cardModal.open(card, selector)
  }

  openMenu(event: MouseEvent): void {
    const { card, editable, modalLoad } = this.props
    // Without its workspace, nobody knows what may be done with a card.
    if (!editable || !services.projectStore.tryGetForCard(card)) return
    event.preventDefault()
    event.stopPropagation()
    if (isHeld(event)) return
    const menu = services.cardActionsMenuFactory.get(card, {
      context: this.view,
      modalLoad,
      editable: true,
      hideShareableLink: true,
      hideMakeReccuring: true,
      hideRequest: true,
    })
    services.menuDropdown.openContextMenu(event.currentTarget as HTMLElement, menu, this.screen, {
      classes: 'drop-theme-contextmenu mod-tall',
      attachOptions: { targetOffset: pointerOffset(event) },
    })
  }
}
