import { shallowReactive } from 'vue'
import { live } from '@/app/live'
import { services } from '@/app/registry'
import type { Card, CardPathEntry, Id } from '@/services/records'
import { session } from '@/store'
import { targetIdOf } from './store/links'

/** By id: a workspace that was left comes back with new records. A new card is its own key until it has one. */
const titles = shallowReactive(new Map<Card | Id | null | undefined, string>())
session.onEnd(() => titles.clear())

export function forgetPendingTitle(card: Card): void {
  titles.delete(card)
  titles.delete(card.id)
}

/** Shows what the user has typed, in whatever place, until the server has answered. */
export function showPendingTitle(card: Card, title: string) {
  forgetPendingTitle(card)
  const key = card._temp ? card : card.id
  titles.set(key, title)
  const isNewest = () => titles.get(key) === title
  return { isNewest, drop: () => isNewest() && titles.delete(key) }
}

/** A link has that of its card. */
export const pendingTitle = (card: Card): string | undefined =>
  titles.get(card) ?? titles.get(card.id) ?? (card.is_link ? titles.get(targetIdOf(card)) : undefined)

/** The title wherever it is to be read. */
export const shownTitle = (card: Card): string => pendingTitle(card) ?? card.title

/** A path is as old as the last answer of its card: what is above it may have been renamed since. */
export function titleAbove({ id, title }: CardPathEntry): string {
  const card = live(services.cardStore.tryGet(id))
  return card ? shownTitle(card) : title
}
