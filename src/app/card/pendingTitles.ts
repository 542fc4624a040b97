import { shallowReactive } from 'vue'
import { services } from '@/app/registry'
import type { Card } from '@/services/records'
import { session } from '@/store'
import { targetIdOf } from './store/links'

/** What the user has typed, in whatever place, until the server has answered. */
export const pendingTitles = shallowReactive(new Map<Card, string>())
session.onEnd(() => pendingTitles.clear())

/** What shows in place of the title meanwhile. A link has that of its card. */
export function pendingTitle(card: Card): string | undefined {
  const target = card.is_link && services.cardStore.tryGet(targetIdOf(card))
  return pendingTitles.get(card) ?? (target ? pendingTitles.get(target) : undefined)
}
