import { watch } from 'vue'
import type { PageSection, Selector } from '@/app/common/selector'
import type { Screen } from '@/app/screen'
import type { Card, CardGroup } from '@/services/records'

declare module '@/app/screen' {
  interface ScreenEvents {
    /** The pages of the board's selection are new, and empty. */
    cardSelectorRefreshPageItems: []
  }
}

/** What tells the list of a board from the others in the selection that the keyboard moves. */
export type ListPage = { group: CardGroup } | { ungrouped: true }

/** Keeps the cards of a list in its page, and opens its parts when the keyboard asks for them. */
export function useSelectorPage(
  selector: Selector<Card> | undefined,
  page: ListPage,
  screen: Screen,
  cards: () => readonly Card[],
  open: Partial<Record<PageSection, () => void>>,
): void {
  if (!selector) return
  const fill = () => selector.replacePageItems(page, [...cards()])
  watch(cards, fill, { immediate: true })
  screen.on('cardSelectorRefreshPageItems', fill)
  selector.onForScreen(screen, null, page, () => {
    const { selectedPageSection: section } = selector
    if (section) open[section]?.()
  })
}
