import { onScopeDispose, shallowRef, watch } from 'vue'
import { Selector, type PageData, type PageSection, type SelectorPage } from '@/app/common/selector'
import type { Screen } from '@/app/screen'
import type { Card } from '@/services/records'

declare module '@/app/screen' {
  interface ScreenEvents {
    /** The pages of the view's selection are new, and empty. */
    cardSelectorRefreshPageItems: []
  }
}

/** What tells the list of a view from the others in the selection that the keyboard moves: `{ group }`, for example. */
export type ListPage = PageData

export interface PagePlace {
  selector: Selector<Card> | undefined
  page: () => ListPage | null | undefined
  screen: Screen
}

/** Keeps the cards of a list in its page. In a mode that names no pages, each list brings its own. */
export function useSelectorPage({ selector, page, screen }: PagePlace, cards: () => readonly Card[]): void {
  if (!selector) return
  let own: SelectorPage<Card> | undefined
  const fill = () => {
    const place = page()
    if (place === undefined) throw new Error('A list with a selector needs its `selectorPage`')
    if (selector.findPage(place)) selector.replacePageItems(place, [...cards()])
    else if (place) own = selector.addPage([...cards()], place).pages.at(-1)
  }
  watch([cards, page], fill, { immediate: true })
  screen.on('cardSelectorRefreshPageItems', fill)
  onScopeDispose(() => {
    if (own && selector.pages.includes(own)) selector.removePage(own)
  })
}

/** Keeps the selected card in sight. `reveal` answers its element, if the list has it. */
export function useSelectedCard(
  { selector, page, screen }: PagePlace,
  reveal: (card: Card) => Promise<HTMLElement | undefined>,
  isInSight = (_card: Card) => false,
): void {
  if (!selector) return
  const selected = shallowRef<Card>()
  selector.onForScreen(screen, (card) => (selected.value = card))
  selector.onUnselectForScreen(screen, () => (selected.value = undefined))
  // Each change of a page selects the same card anew: who watches a getter doesn't hear of that.
  watch(
    () => selected.value,
    (card) => card && !isInSight(card) && void reveal(card),
  )

  screen.on('focusCard', (card) => {
    // It may stand in several lists.
    if (page() && !Selector.matchPage(selector.getCurrentPage(), page())) return
    void reveal(card).then((element) => element?.focus({ preventScroll: true }))
  })
}

/** Opens a part of a list when the keyboard comes to it, and closes it when the selection goes elsewhere. */
export function usePageSection(
  { selector, page, screen }: PagePlace,
  section: PageSection,
  { open, close }: Record<'open' | 'close', () => void>,
): void {
  if (!selector) return
  const ifOwn = (act: () => void) => (_card?: Card, told?: object) => {
    if (selector.selectedPageSection === section && Selector.matchPage(told, page())) act()
  }
  selector.onForScreen(screen, ifOwn(open))
  selector.onUnselectForScreen(screen, ifOwn(close))
}

export const isTab = (event?: Event): boolean => event instanceof KeyboardEvent && event.key === 'Tab'

/** Hands the keyboard on to the same part of the next list. */
export function passOn({ selector, page }: PagePlace, section: PageSection): void {
  if (!selector) return
  selector.selectPage(page(), section)
  selector.nextPage()
  // There was no other.
  if (Selector.matchPage(selector.selectedPage, page())) selector.unselectPage()
}
