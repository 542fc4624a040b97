import type { Selector } from '@/app/common/selector'
import { _ } from '@/app/common/translation'
import { useServices } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Card } from '@/services/records'

/**
 * The keys for cards act on the open one. Page Up and Page Down lead to its neighbours in the list from which it was
 * opened.
 */
export function useCardKeys(screen: Screen, card: Card, list?: Selector<Card> | null): void {
  const { cardModal, cardsSelector } = useServices()
  cardsSelector.push(screen, false).select(card, false, true)
  if (!list) return

  const key = (combo: string, name: () => string, step: () => Card | undefined) => ({
    combo,
    description: () => `${name()} (${_('in modal')})`,
    callback() {
      // The mouse may have taken the selection away on its way to the card.
      list.select(card, true)
      const next = step()
      if (next && next !== card) void cardModal.open(next, list)
    },
  })
  cardsSelector.hotkeys(screen, [
    key(
      'PageUp',
      () => _('Previous card'),
      () => list.prev(),
    ),
    key(
      'PageDown',
      () => _('Next card'),
      () => list.next(),
    ),
  ])
}
