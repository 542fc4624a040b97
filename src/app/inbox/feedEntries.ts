import type { ActivityStore } from '@/app/activities/activityStore'
import type { Activity, Id } from '@/services/records'

export interface InboxCard {
  id: number
  ref: number
  title: string
  project_id: number
  project_slug: string
  project_title: string
}

export interface InboxFeedPage {
  /** Newest first. None: there is no further page. */
  activities: Activity[]
  cards: Record<Id, InboxCard | undefined>
}

export type InboxFeedItem = { key: string } & (
  | { kind: 'day'; date: Activity['date'] }
  | { kind: 'marker' }
  | { kind: 'run'; activities: Activity[] }
  | { kind: 'box'; card: InboxCard; activities: ActivityStore }
)

/** The card that an activity speaks of, which need not be the one that it was written down with. */
export function getActivityCardId({ object, target }: Activity): Id | undefined {
  for (const reference of [object, target]) {
    if (typeof reference === 'object' && reference?.type === 'Card') return reference.id
  }
}

export function activitiesOf(item: InboxFeedItem): { id: Id }[] {
  if (item.kind === 'run') return item.activities
  return item.kind === 'box' ? item.activities.query().toArray() : []
}

/**
 * The feed with one more page, whose activities are in `store` already. A card has one box in the whole feed, which
 * shows all that the store has of it.
 */
export function withPage(
  before: readonly InboxFeedItem[],
  { activities, cards }: InboxFeedPage,
  store: ActivityStore,
): InboxFeedItem[] {
  const feed = [...before]
  // What happens between two requests pushes the end of one page into the next.
  const shown = new Set(
    feed.flatMap((item) => (item.kind === 'run' ? item.activities : [])).map(({ id }) => id),
  )
  const boxed = new Set(feed.flatMap((item) => (item.kind === 'box' ? item.card.id : [])))
  let day: string | undefined

  for (const activity of activities) {
    const { id, card_id, date, formatted_date } = activity
    if (formatted_date !== day && feed.at(-1)?.kind !== 'day')
      feed.push({ kind: 'day', key: `day ${feed.length}`, date })
    day = formatted_date

    // A deleted card comes without a summary.
    const card = card_id ? cards[card_id] : undefined
    const last = feed.at(-1)
    if (card) {
      if (!boxed.has(card.id)) {
        feed.push({ kind: 'box', key: `card ${card.id}`, card, activities: store.scoped({ card_id }) })
      }
      boxed.add(card.id)
    } else if (!shown.has(id)) {
      if (last?.kind === 'run') last.activities.push(activity)
      else feed.push({ kind: 'run', key: `run ${id}`, activities: [activity] })
    }
  }
  if (feed.at(-1)?.kind === 'day') feed.pop()
  return feed
}
