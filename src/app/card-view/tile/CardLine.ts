import { pointerOffset } from '@/app/common/drops/menuDropdown'
import type { Selector } from '@/app/common/selector'
import { live, touch } from '@/app/live'
import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Card } from '@/services/records'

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

const followed = new WeakSet<Selector<Card>>()

/** Whether the selection stands on the card. What asks is drawn again when that changes. */
function isSelected(card: Card, selector: Selector<Card>): boolean {
  if (!followed.has(selector)) {
    followed.add(selector)
    const changed = (selected?: Card) => selected && touch(selected)
    selector.on(changed)
    selector.off(changed)
  }
  return selector.selected === live(card)
}

/** What fingers, mouse and keys do to a card that stands in a list, be it a tile or a row. */
export class CardLine {
  constructor(
    private readonly props: CardLineProps,
    private readonly screen: Screen,
  ) {}

  get isSelected(): boolean {
    const { card, selector } = this.props
    return !!selector && isSelected(card, selector)
  }

  /** The mouse takes over from the keyboard, but not when the list only scrolls below it. */
  hover({ movementX, movementY }: MouseEvent): void {
    if (movementX || movementY) this.props.selector?.unselect()
  }

  open(event: UIEvent): void {
    if (isHeld(event)) return
    const { card, selector, modalLoad } = this.props
    const { cardModal } = services
    selector?.select(card, true)
    if (modalLoad) void cardModal.load(card.id, selector)
    else void cardModal.open(card, selector)
  }

  openMenu(event: MouseEvent, rename?: () => void): void {
    const { card, editable, modalLoad } = this.props
    if (!editable) return
    event.preventDefault()
    event.stopPropagation()
    if (isHeld(event)) return
    const menu = services.cardActionsMenuFactory.get(card, {
      context: services.boardContext,
      modalLoad,
      rename,
    })
    services.menuDropdown.openContextMenu(event.currentTarget as HTMLElement, menu, this.screen, {
      attachOptions: { targetOffset: pointerOffset(event) },
    })
  }
}
