import { watch } from 'vue'
import type { Selector } from '@/app/common/selector'
import { _ } from '@/app/common/translation'
import { useServices } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Card } from '@/services/records'
import type { ListPage } from '../card-list/useSelectorPage'

/** The selection that the keyboard moves over a board, with a page for each list, and the keys that move it. */
export function useCardSelector(screen: Screen, pages: () => ListPage[]): Selector<Card> {
  const services = useServices()
  const selector = services.cardsSelector.push(screen)
  selector.canSelectPages = true
  selector.cycleThroughPagesWhenSelected = true

  watch(
    pages,
    (all) => {
      selector.resetPages(all.map((page) => ({ ...page, items: [] })))
      screen.broadcast('cardSelectorRefreshPageItems')
    },
    { immediate: true, flush: 'post' },
  )

  const key = (combo: string | string[], description: () => string, act: () => unknown) => ({
    combo,
    description,
    callback(event: KeyboardEvent) {
      // Menus, dialogs and the focused button have keys of their own.
      const isTaken = event.defaultPrevented || (event.target as Element).closest('button, a, [role="menu"]')
      if (isTaken || services.cardModal.current || document.querySelector('[aria-modal="true"]')) return
      event.preventDefault()
      act()
    },
  })
  services.hotkeys.bind(screen, [
    key(
      ['up', 'k'],
      () => _('Navigate up'),
      () => selector.prev(),
    ),
    key(
      ['down', 'j'],
      () => _('Navigate down'),
      () => selector.next(),
    ),
    key(
      'left',
      () => _('Navigate left'),
      () => selector.prevPage(),
    ),
    key(
      'right',
      () => _('Navigate right'),
      () => selector.nextPage(),
    ),
    key(
      'enter',
      () => _('Open card'),
      () => selector.selected && services.cardModal.open(selector.selected, selector),
    ),
    key(
      'x',
      () => `${_('Mark as completed')} / ${_('Re-open card')}`,
      () => selector.selected && services.cardActions.toggleMarkAsCompleted(selector.selected),
    ),
    key(
      'c',
      () => _('Add a card'),
      () => selector.selectPage(selector.getCurrentPage() ?? 0, 'bottom'),
    ),
    key(
      'shift+i',
      () => _('Edit group title'),
      () => {
        const page = selector.selected && selector.getCurrentPage()
        if (page && !page.ungrouped) selector.selectPage(page, 'header')
      },
    ),
  ])
  return selector
}
