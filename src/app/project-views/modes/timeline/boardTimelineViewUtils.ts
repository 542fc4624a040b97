/*
 * Registers the type of a service that joins the shared date range operations with a conversion of
 * cards for the open board.
 */
import { services } from '@/app/registry'
import { dateRangeOperations, toTimelineObjects } from '@/app/view-modes/timeline/timelineUtils'
import type { Attribute, Card } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    boardTimelineViewUtils: typeof boardTimelineViewUtils
  }
}

export const boardTimelineViewUtils = {
  ...dateRangeOperations,
  // The helper takes a list of fields, so the one field is wrapped. Whether archived cards count
  // is asked at each call.
  convertCardsToTimelineObjects: (cards: readonly Card[], field: Attribute) =>
    toTimelineObjects(cards, [field], services.boardContext.areArchivedIncluded()),
}
