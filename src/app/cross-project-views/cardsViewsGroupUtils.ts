import { isDynamic } from '@/app/card-groups/dynamicGroup'
import type { OrderBy } from '@/app/card/store/cardUtils'
import { injectInto } from '@/app/view-modes/groups/injectInto'
import { byReference, getFinishedCardsCount, getStats } from '@/app/view-modes/groups/listCards'
import type { CardGroup } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    cardsViewsGroupUtils: CardsViewsGroupUtils
  }
}

/** How the lists of a view that spans workspaces order and count their cards. */
export class CardsViewsGroupUtils {
  readonly injectInto = injectInto
  readonly getFinishedCardsCount = getFinishedCardsCount
  readonly getStats = getStats

  /** None: as the cards were dragged, which only stored groups know. `forced`: there is always an order. */
  getOrderBy(stored: OrderBy | null | undefined, group?: CardGroup, forced = false): OrderBy | null {
    return stored ?? (forced || !group || isDynamic(group) ? byReference : null)
  }
}
