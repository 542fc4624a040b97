import { offerTextOfCard } from '@/app/common/text/offerTypedText'
import { appEvents } from '@/app/common/appEvents'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Card } from '@/services/records'
import type { LoadFailure } from '@/store'

/**
 * Calls `leave` once the card has left the place from which it was opened. If somebody else did that, the user is told
 * why the card closes.
 */
export function followCard(card: Card, screen: Screen, leave: () => void): void {
  const { cardStore, connectivity, swalService } = services
  const { is_archived, parent_id } = card
  let hasLeft = false

  function end(reason?: string): void {
    if (hasLeft) return
    hasLeft = true
    if (reason) void swalService.info(card.title, reason)
    screen.nextUpdate(leave)
  }

  function endDeleted(): void {
    const texts: string[] = []
    if (!hasLeft) screen.broadcast('collectTexts', texts)
    if (texts.length) offerTextOfCard(texts.join('\n\n'))
    end(texts.length ? undefined : _('This card has been deleted'))
  }

  const offs = [
    cardStore.on(['updated', 'removed'], (changed) => {
      if (changed !== card) return
      // What others do waits until nobody here writes the card.
      const byOthers = !cardStore.isLocked(card)
      if (!cardStore.exists(card.id)) end()
      else if (card.is_archived !== is_archived) {
        const reason = card.is_archived ? _('This card has been archived') : _('This card has been restored')
        end(byOthers ? reason : undefined)
      } else if (card.parent_id !== parent_id) {
        end(byOthers ? _('This card has been moved to another board') : undefined)
      }
    }),
    appEvents.on('cardDeletedByOthers', (deleted) => {
      if (deleted === card) endDeleted()
    }),
  ]
  screen.whenEnded(() => offs.forEach((off) => off()))

  function lookAgain(): void {
    // The server has yet to hear of it.
    if (card._temp) return
    cardStore
      .loader()
      .get.load(card.id)
      .catch(({ status }: LoadFailure) => {
        if (status === 404 && !screen.ended) endDeleted()
      })
  }
  connectivity.watch(screen, lookAgain, undefined, false)
}
