import { computed, onScopeDispose, shallowRef } from 'vue'
import { appEvents } from '@/app/common/appEvents'
import { latest } from '@/app/common/latest'
import { live } from '@/app/live'
import { services } from '@/app/registry'
import type { Activity } from '@/services/records'
import {
  activitiesOf,
  getActivityCardId,
  type InboxFeedItem,
  type InboxFeedPage,
  withPage,
} from './feedEntries'

/** The pages of the inbox, of one organisation or of all, and what is unread in them. */
export function useInboxFeed(orgId: number | null) {
  const { activityStore, dateFormatter, notifications, userService } = services
  /** A refresh leaves it filled, so that boxes keep what they have shown. */
  const feedActivityStore = activityStore.newInstance()
  const entries = shallowRef<readonly InboxFeedItem[]>([])
  /** "waiting": for the reader to come near the end. */
  const state = shallowRef<'loading' | 'waiting' | 'failed' | 'ended'>('waiting')
  const hasNews = shallowRef(false)
  const newest = latest()
  let feedPage = 1

  function keep(activities: Activity[]): Activity[] {
    // An answer written in a box gives way to the server's account of it.
    for (const { object } of activities) {
      const isComment = typeof object === 'object' && object?.type === 'CardComment'
      const standIn = isComment && feedActivityStore.tryGet(`a${object.id}`)
      if (standIn) feedActivityStore.remove(standIn)
    }
    return feedActivityStore.upsertMany(
      activities.map((activity) => ({ ...activity, card_id: getActivityCardId(activity) })),
    ) as Activity[]
  }

  async function loadNextFeedPage(): Promise<void> {
    if (state.value === 'loading' || state.value === 'ended') return
    state.value = 'loading'
    const answer = await newest(userService.get_inbox_feed(orgId, feedPage).get<InboxFeedPage>()).catch(
      () => null,
    )
    if (!answer) return void (state.value = 'failed')
    const { activities, cards } = answer.data
    feedPage++
    state.value = activities.length ? 'waiting' : 'ended'
    entries.value = withPage(entries.value, { activities: keep(activities), cards }, feedActivityStore)
  }

  function refreshFeed(): Promise<void> {
    entries.value = []
    hasNews.value = false
    state.value = 'waiting'
    feedPage = 1
    return loadNextFeedPage()
  }

  /** The top box shows the news of its own card by itself. */
  function checkIfFeedNeedsRefresh(): void {
    const timeOf = ({ date }: { date: Activity['date'] }) => dateFormatter.parseTimestamp(date).valueOf()
    const all = feedActivityStore.query().toArray()
    const lastTime = Math.max(...all.map(timeOf))
    // Dates are whole seconds, so several may be the last.
    const last = all.filter((activity) => timeOf(activity) === lastTime)
    const top = entries.value.at(1)
    if (top?.kind !== 'box' || last.some(({ card_id }) => card_id !== top.card.id)) hasNews.value = true
  }

  const stopListening = appEvents.on('newUnreadNotifications', () => {
    keep(notifications.store.query().toArray() as Activity[])
    checkIfFeedNeedsRefresh()
  })
  onScopeDispose(() => {
    stopListening()
    newest.cancel()
  })

  const unreadIds = computed(() =>
    live(notifications.focusStore)
      .query()
      .toArray()
      .map(({ id }) => id),
  )
  const lastUnread = computed(() => {
    const unread = new Set(unreadIds.value)
    live(feedActivityStore)
    return entries.value.findLastIndex((item) => activitiesOf(item).some(({ id }) => unread.has(id)))
  })

  const feed = computed((): readonly InboxFeedItem[] => {
    if (lastUnread.value < 0) return entries.value
    return entries.value.toSpliced(lastUnread.value + 1, 0, { kind: 'marker', key: 'marker' })
  })

  /** The number in the notice, which offers to mark all as read; 0 for no notice. */
  const unreadCount = computed(() => {
    const isComing = hasNews.value || (state.value === 'loading' && !entries.value.length)
    return isComing && lastUnread.value < 0 ? 0 : unreadIds.value.length
  })

  void refreshFeed()
  return { feed, state, unreadIds, unreadCount, refreshFeedNeeded: hasNews, loadNextFeedPage, refreshFeed }
}
