import type { Selector } from '@/app/common/selector'
import { _ } from '@/app/common/translation'
import { useServices } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Card } from '@/services/records'

/** Page Up and Page Down lead to the neighbours of the card in the list from which it was opened. */
export function useCardKeys(screen: Screen, card: Card, list?: Selector<Card> | null): void {
  if (!list) return
  const { cardModal, hotkeys } = useServices()

  const key = (combo: string, name: () => string, step: () => Card | undefined) => ({
    combo,
    description: () => `${name()} (${_('in modal')})`,
    callback(event: KeyboardEvent) {
      if (document.querySelector('[role="alertdialog"]')) return
      event.preventDefault()
      // The mouse may have taken the selection away on its way to the card.
      list.select(card, true)
      const next = step()
      if (next && next !== card) void cardModal.open(next, list)
    },
  })
  hotkeys.bind(screen, [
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
