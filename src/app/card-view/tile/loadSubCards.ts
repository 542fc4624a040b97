import { keepTrying } from '@/app/common/records/tryLater'
import { services } from '@/app/registry'
import type { Card } from '@/services/records'
import { parentShownBy } from './subCardChoices'

/** An open board holds all cards of its workspace. Of other cards, those below them come when they are to show. */
export const mustLoadSubCards = (card: Card): boolean =>
  !services.boardContext.isActiveProject((parentShownBy(card) as Card).project_id)

export async function loadSubCards(card: Card, withArchived: boolean): Promise<void> {
  const loader = services.cardStore.loader()
  const parent = parentShownBy(card) as Card
  await Promise.all([loader.loadChildrenOf(parent), withArchived && loader.loadArchivedChildrenOf(parent)])
}

/** For a card that is open already, and shows what there is. */
export function loadMissingSubCards(card: Card, withArchived: boolean): void {
  const held = services.cardStore.scopedByParent(parentShownBy(card), false).query().length
  if (held < card.nb_children && mustLoadSubCards(card))
    void keepTrying(() => loadSubCards(card, withArchived))
}
