import { shallowRef } from 'vue'
import { _ } from './translation'

/** What the page's one live region holds. The same text may come twice. */
export const announced = shallowRef({ number: 0, text: '' })

/** Screen readers say it when they have ended what they are saying. For what only eyes would notice. */
export function announce(text: string): void {
  announced.value = { number: announced.value.number + 1, text }
}

export const announceHits = (count: number): void =>
  announce(count ? _('{count} cards found', { count }) : _('No card found'))
