import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { CardHotkey, CardSelector } from './CardSelector'

function move(
  combo: string[],
  description: () => string,
  step: (selector: CardSelector) => unknown,
): CardHotkey {
  return {
    combo,
    description,
    needsCard: false,
    callback(_card, selector, { target }) {
      if (services.cardModal.current || !selector.hasItems()) return
      // Enter is for the selected card from now on, not for what had the focus.
      if (target instanceof HTMLElement) target.blur()
      step(selector)
      selector.focus()
    },
  }
}

/** The keys that move the selection and open its card. */
export const navigationHotkeys = (): CardHotkey[] => [
  move(
    ['up', 'k'],
    () => _('Navigate up'),
    (selector) => selector.prev(),
  ),
  move(
    ['down', 'j'],
    () => _('Navigate down'),
    (selector) => selector.next(),
  ),
  move(
    ['left'],
    () => _('Navigate left'),
    (selector) => selector.prevPage(),
  ),
  move(
    ['right'],
    () => _('Navigate right'),
    (selector) => selector.nextPage(),
  ),
  {
    combo: 'enter',
    description: () => _('Open card'),
    callback: (card, selector) => services.cardModal.open(card, selector),
  },
]
