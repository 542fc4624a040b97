import { promiseTimeout } from '@vueuse/core'
import { nextTick } from 'vue'
import { isTextField } from '@/app/common/layers/focus'
import { layers } from '@/app/common/layers/stack'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Card } from '@/services/records'

/** Leads to a card that has just been made, or tells of it where it doesn't show: below an open card, for instance. */
export async function showNewCard(card: Card): Promise<void> {
  const { cardsSelector, swalService } = services
  // Lists take it in by and by: a filter asks the server about it first.
  await promiseTimeout(300)
  const top = layers.at(-1)
  // Whoever has begun to type, or has opened another menu, goes on there.
  if (isTextField(document.activeElement) || (top && !top.modal)) return
  if (!top) cardsSelector.listWith(card)?.select(card)
  await nextTick()
  const lines = [...document.querySelectorAll<HTMLElement>(`[data-card="${card.id}"]`)]
  const line = lines.find((line) => !line.closest('[inert]'))
  if (line) line.focus()
  else void swalService.success(_('New card: {text}', { text: card.title }))
}
