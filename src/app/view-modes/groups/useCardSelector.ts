import { useCurrentElement, useEventListener } from '@vueuse/core'
import { watch } from 'vue'
import type { CardHotkey } from '@/app/card/selection/CardSelector'
import type { Selector } from '@/app/common/selector'
import { _ } from '@/app/common/translation'
import { useServices } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Card } from '@/services/records'
import type { ListPage } from '../card-list/useSelectorPage'
import type { Level } from './useLevel'

/** The keys of every mode that shows cards in lists. */
export const getBoardBasicHotkeys = (): CardHotkey[] => [
  {
    combo: 'c',
    description: () => _('Add a card'),
    needsCard: false,
    callback: (_card, selector) => selector.selectPage(selector.getCurrentPage() ?? 0, 'bottom'),
  },
  {
    combo: 'shift+i',
    description: () => _('Edit group title'),
    needsCard: true,
    callback(_card, selector) {
      const page = selector.getCurrentPage()
      if (page && !page.ungrouped) selector.selectPage(page, 'header')
    },
  },
]

/** The selection that the keyboard moves over a board, with a page for each list, and the keys that move it. */
export function useCardSelector(screen: Screen, pages: () => ListPage[]): Selector<Card> {
  const services = useServices()
  const selector = services.cardsSelector.push(screen)
  selector.canSelectPages = true
  selector.cycleThroughPagesWhenSelected = true

  useEventListener(useCurrentElement<HTMLElement>(), ['pointerdown', 'focusin'], () =>
    services.cardsSelector.use(selector),
  )

  watch(
    pages,
    (all) => {
      selector.resetPages(all.map((page) => ({ ...page, items: [] })))
      screen.broadcast('cardSelectorRefreshPageItems')
    },
    { immediate: true, flush: 'post' },
  )

  services.cardsSelector.hotkeys(screen, getBoardBasicHotkeys(), () => !services.cardModal.current)
  return selector
}

/** With a page for each list of a level. */
export const useLevelSelector = (screen: Screen, level: Level): Selector<Card> =>
  useCardSelector(screen, () => [
    ...(level.isUngroupedShown ? [{ ungrouped: true } as const] : []),
    ...level.groups.map((group) => ({ group })),
  ])
