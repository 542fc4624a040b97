import { listSince } from '@/app/common/records/listSince'
import { madeHere } from '@/app/common/records/madeHere'
import type { Creation } from '@/app/common/records/sendOnce'
import { ownTerms } from '@/app/common/vql'
import { services } from '@/app/registry'
import type { Card, Id } from '@/services/records'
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

/**
 * For `sendOnce`: what the server makes in a workspace, `chosen` among the cards that the user has made there since.
 * Archived ones are older, and may not be known here.
 */
export function newCards<Made>(
  of: string,
  project_id: number,
  chosen: (made: Card[], isNew: (card: Card) => boolean) => Made | undefined | Promise<Made | undefined>,
) {
  const find: Creation<Made>['find'] = async (isNew, since) => {
    const made = await listOwnSince(project_id, since)
    return chosen(
      made.filter((card) => isNew(card) && !madeHere.has('card', card.id) && !card.is_archived),
      isNew,
    )
  }
  return { of, known: services.cardStore.query({ project_id }), find }
}

/** The server may have put the card into further groups. */
export const standsIn =
  (groups: readonly Id[]) =>
  (held?: Card['groups']): boolean =>
    groups.every((wanted) => !!held?.some(({ id }) => id === wanted))

/** For `sendOnce`: a card that the server makes in a workspace. */
export const newCard = (of: string, project_id: number, values: PropertyFilters<Card>) => ({
  makes: 'card',
  ...newCards(of, project_id, (made) => made.find((card) => Matchers.matchObject(card, values))),
})
