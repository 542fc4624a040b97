import type { Creation } from '@/app/common/records/sendOnce'
import { ownTerms } from '@/app/common/vql'
import { listSince } from '@/app/main/offline/writeKind'
import { services } from '@/app/registry'
import type { Card } from '@/services/records'
import { Matchers, type PropertyFilters } from '@/store'

/** The cards that the user has made in a workspace since a time of this device. */
export function listOwnSince(project_id: number, since: number): Promise<Card[]> {
  const { list_cards } = services.projectsService
  // A card doesn't say who made it, but a filter can ask.
  const mine = { project_id, filter: ownTerms.created, with_archived: true }
  return listSince<Card>(
    since,
    (page) => list_cards.prepare({ ...mine, page }).get,
    (card) => card.created_at,
  )
}

/** For `sendOnce`: a card that the server makes in a workspace. Archived ones are older, and may not be known here. */
export function newCard(of: string, project_id: number, values: PropertyFilters<Card> = {}) {
  const find: Creation<Card>['find'] = async (isNew, since) =>
    (await listOwnSince(project_id, since)).find(
      (card) => isNew(card) && Matchers.matchObject(card, { ...values, is_archived: false }),
    )
  return { of, known: services.cardStore.query({ project_id }), find }
}
