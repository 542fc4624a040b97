import { offerDraft, offerTextOfCard, offerTextOfWorkspace } from '@/app/common/text/offerTypedText'
import { appEvents } from '@/app/common/appEvents'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Card } from '@/services/records'
import { isPassing, type LoadFailure } from '@/store'
import { keepCardFresh, type Freshness } from './keepCardFresh'

/**
 * Keeps an open card up to date, and calls `leave` once it has left the place from which it was opened. If somebody else
 * did that, the user is told why the card closes.
 */
export function followCard(
  card: Card,
  screen: Screen,
  origin: Parameters<typeof keepCardFresh>[2],
  leave: () => void,
): Freshness {
  const { boardContext, cardStore, cardWriter, swalService } = services
  let { is_archived, parent_id } = card
  let hasLeft = false
  let isDeletedHere = false

  function end(reason?: string): void {
    if (hasLeft) return
    hasLeft = true
    if (reason) void swalService.info(card.title, reason)
    screen.nextUpdate(leave)
  }

  function typedText(): string {
    const texts: string[] = []
    if (!hasLeft) screen.broadcast('collectTexts', texts)
    return texts.join('\n\n')
  }

  /** What is being typed has no place to come back to. Answers whether there was anything. */
  function offerTyped(offer: (text: string) => void): boolean {
    const text = typedText()
    if (text) offer(text)
    return !!text
  }

  async function tellOfLoss(text: string): Promise<void> {
    const hasMoved = await cardWriter.hasMoved(card)
    if (text) return offerTextOfCard(text, hasMoved)
    const reason = hasMoved
      ? _('This card has been moved to another workspace')
      : _('This card has been deleted')
    void swalService.info(card.title, reason)
  }

  /** A list lacks the card, and nobody has said why. What was typed can be found again unless the card is gone. */
  function lose(): void {
    const text = typedText()
    end()
    if (!text) return
    cardWriter.find(card).then(
      (found) => found || isDeletedHere || offerTextOfCard(text),
      (failure: LoadFailure) => isPassing(failure) && offerDraft(text),
    )
  }

  const freshness = keepCardFresh(card, screen, origin)
  const offs = [
    cardStore.on(['updated', 'removed'], (changed) => {
      if (changed !== card) return
      // What others do waits until nobody here writes the card.
      const byOthers = !cardStore.isLocked(card)
      if (!cardStore.exists(card.id)) lose()
      // It has left an old place before it was opened.
      else if (!freshness.isFresh) ({ is_archived, parent_id } = card)
      else if (card.is_archived !== is_archived) {
        const reason = card.is_archived ? _('This card has been archived') : _('This card has been restored')
        end(byOthers ? reason : undefined)
      } else if (card.parent_id !== parent_id) {
        end(byOthers ? _('This card has been moved to another board') : undefined)
      }
    }),
    appEvents.on('cardDeleted', (deleted) => void (isDeletedHere ||= deleted === card)),
    appEvents.on('cardDeletedByOthers', (deleted, isTold) => {
      if (deleted !== card || hasLeft) return
      const text = typedText()
      end()
      if (text || !isTold) void tellOfLoss(text)
    }),
    appEvents.on('projectLost', ({ id }) => {
      if (id !== card.project_id) return
      const isTold = offerTyped(offerTextOfWorkspace)
      // Its board closes with all that lies over it, and says why.
      if (!boardContext.isActiveProject(id))
        end(isTold ? undefined : _('You may not see it, or it has been deleted.'))
    }),
  ]
  screen.whenEnded(() => offs.forEach((off) => off()))
  return freshness
}
