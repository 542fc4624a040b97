import { onScopeDispose, shallowRef } from 'vue'
import { pointerOffset } from '@/app/common/drops/menuDropdown'
import type { Selector } from '@/app/common/selector'
import { live, touch } from '@/app/live'
import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Card } from '@/services/records'
import { neighbours } from './neighbours'

interface CardLineProps {
  card: Card
  editable?: boolean
  selector?: Selector<Card> | null
  modalLoad?: boolean
}

/** A finger that rests this long on a card means to drag it, not to open it. */
const HOLD = 200

const followed = new WeakSet<Selector<Card>>()

/** Whether the selection stands on the card. What asks is drawn again when that changes. */
function isSelected(card: Card, selector?: Selector<Card> | null): boolean {
  if (!selector) return false
  if (!followed.has(selector)) {
    followed.add(selector)
    const changed = (selected?: Card) => selected && touch(selected)
    selector.on(changed)
    selector.off(changed)
  }
  return selector.selected === live(card)
}

/** What fingers, mouse and keys do to a card that stands in a list, be it a tile or a row. */
export function useCardLine(props: CardLineProps, screen: Screen) {
  const isTouched = shallowRef(false)
  let isHeld = false
  let timer: ReturnType<typeof setTimeout> | undefined

  function release(): void {
    clearTimeout(timer)
    isTouched.value = false
  }
  onScopeDispose(release)

  return {
    isTouched,
    isSelected: () => isSelected(props.card, props.selector),
    release,

    press({ pointerType }: PointerEvent): void {
      isHeld = false
      if (pointerType !== 'touch') return
      isTouched.value = true
      timer = setTimeout(() => (isHeld = true), HOLD)
    },

    /** The mouse takes over from the keyboard, unless the list only scrolled below it. */
    enter({ movementX, movementY }: MouseEvent): void {
      if (movementX || movementY) props.selector?.unselect()
    },

    open(): void {
      release()
      if (isHeld) return
      const { card, selector, modalLoad } = props
      const { cardModal } = services
      selector?.select(card, true)
      if (modalLoad) void cardModal.load(card.id, selector)
      else void cardModal.open(card, selector)
    },

    openMenu(event: MouseEvent): void {
      const { card, editable } = props
      if (!editable) return
      event.preventDefault()
      event.stopPropagation()
      if (isHeld) return
      const menu = neighbours.cardActionsMenuFactory.get(card, {
        context: neighbours.boardContext,
        editable: true,
        hideShareableLink: true,
        hideMakeReccuring: true,
        hideRequest: true,
      })
      services.menuDropdown.openContextMenu(event.currentTarget as HTMLElement, menu, screen, {
        attachOptions: { targetOffset: pointerOffset(event) },
      })
    },
  }
}
