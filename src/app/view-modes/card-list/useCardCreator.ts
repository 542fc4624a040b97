import { nextTick, shallowRef } from 'vue'
import { services } from '@/app/registry'
import type { Card } from '@/services/records'
import type { NewCards } from '../cardEditing'
import { isTab, passOn, usePageSection, type PagePlace } from './useSelectorPage'

interface Creation {
  canCreate: () => boolean
  create: (cards: NewCards) => void
}

/** Whether the place to type new cards into a list is open, and where the selection goes from there. */
export function useCardCreator(place: PagePlace, { canCreate, create }: Creation) {
  const { selector, page } = place
  const isOpen = shallowRef(false)
  const lastCreated = shallowRef<Card>()

  function open(): void {
    if (isOpen.value || !canCreate()) return
    isOpen.value = true
    lastCreated.value = undefined
    selector?.selectPage(page(), 'bottom')
  }

  function close(event?: Event): void {
    if (!isOpen.value) return
    isOpen.value = false
    if (isTab(event)) return passOn(place, 'bottom')
    selector?.unselectPage()
    // A selected card scrolls into view: the page would move from under the press that closes this.
    if (event?.type === 'mousedown') return
    if (lastCreated.value) selector?.select(lastCreated.value)
    else if (selector?.findPage(page())) selector.selectLastOfPage(page())
    // The field that had the focus is about to go.
    if (event instanceof KeyboardEvent) void nextTick(services.cardsSelector.focus)
  }

  function submit({ text, mustOpen, refused }: NewCards): void {
    create({
      text,
      mustOpen,
      selector,
      shown: (card) => (lastCreated.value = card),
      refused(...returned) {
        refused?.(...returned)
        // What comes back shows at once, unless the user is busy elsewhere by now.
        if (document.activeElement === document.body) open()
      },
    })
    if (mustOpen) close()
  }

  usePageSection(place, 'bottom', {
    // A page that stayed selected would hold the keys back.
    open: () => (canCreate() ? open() : selector?.unselectPage()),
    close: () => (isOpen.value = false),
  })
  return { isOpen, lastCreated, open, close, submit }
}
