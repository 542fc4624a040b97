/*
 * Runs the inbox composables against requests that the tests answer by hand, and compares the feed
 * as a short text. The composables live in an effect scope that is stopped after each test, which
 * ends their listeners and watchers before the next one begins.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { effectScope, type EffectScope } from 'vue'
import { appEvents } from '@/app/common/appEvents'
import { signIn } from '@/app/project/fixtures'
import { replaceService, services } from '@/app/registry'
import type { Activity } from '@/services/records'
import { activitiesOf, type InboxFeedPage } from './feedEntries'
import { useInboxFeed } from './useInboxFeed'
import { useMyTasks } from './useMyTasks'

let scope: EffectScope
beforeEach(() => void (scope = effectScope()))
afterEach(() => {
  scope.stop()
  vi.restoreAllMocks()
})

describe('the feed', () => {
  // The answers below have summaries for cards 1 and 2 alone, so an activity of this card ends up
  // in a run.
  const DELETED = 99
  /** Higher ids are later, and each ten of them share a day. */
  const activity = (id: number, cardId?: number) =>
    ({
      id,
      stream_type: 'activity',
      date: new Date(2024, 2, 1 + Math.floor(id / 10), 12, id % 10).getTime() / 1000,
      card_id: 1000,
      object: 'a note',
      target: cardId ? { type: 'Card', id: cardId } : null,
    }) as Activity

  function open() {
    // Holding back both outcomes lets a test choose when, and in which order, requests are
    // answered.
    const requests: {
      page: unknown
      resolve: (answer: { data: InboxFeedPage }) => void
      reject: () => void
    }[] = []
    const ask = (_org: unknown, page: unknown) => ({
      get: () => new Promise((resolve, reject) => requests.push({ page, resolve, reject })),
    })
    vi.spyOn(services.userService, 'get_inbox_feed').mockImplementation(ask as never)
    // This sends the request for page 1 at once, so `requests` has an entry as soon as `open`
    // returns.
    const inbox = scope.run(() => useInboxFeed(null))!
    // A timer fires after the promise callbacks that are already due, so the feed has taken in the
    // answer by then.
    const settled = () => new Promise((resolve) => setTimeout(resolve))
    const cards = Object.fromEntries([1, 2].map((id) => [id, { id }])) as InboxFeedPage['cards']
    return {
      ...inbox,
      requests,
      // The default is looked up at the call, and so means the newest request.
      async answer(activities: Activity[], request = requests.at(-1)!) {
        request.resolve({ data: { activities, cards } })
        await settled()
      },
      async fail() {
        requests.at(-1)!.reject()
        await settled()
      },
      // Gives the kind of an item and the ids in it, such as `run 23 22`; headings and the marker
      // have no ids.
      outline: () =>
        inbox.feed.value
          .map((item) => [item.kind, ...activitiesOf(item).map(({ id }) => id)].join(' '))
          .join(', '),
    }
  }

  // The store is filled before the event, because the listener reads the whole store when it hears
  // of news.
  function notify(...activities: Activity[]): void {
    services.notifications.store.upsertMany(activities)
    appEvents.emit('newUnreadNotifications')
  }

  beforeEach(() => {
    replaceService('appContext', { focus: null })
    // The store outlives a test, and what is left in it would count as unread in the next.
    services.notifications.store.removeAll()
  })

  // Ids 20 to 23 fall on 3 March and 19 on 2 March, hence the second heading in the first case. In
  // the second case, page two puts up a heading, finds card 1 boxed already and takes the heading
  // off again. In the fourth, the day is tracked afresh for the new page, so 21 gets a heading
  // although 22 has the same day.
  it.each([
    [
      'a run ends at a box, and at a new day',
      [[activity(23), activity(22), activity(21, 1), activity(20), activity(19)]],
      'day, run 23 22, box 21, run 20, day, run 19',
    ],
    [
      'a page of known cards fills their boxes, and adds no heading',
      [[activity(22, 1), activity(21, 2)], [activity(11, 1)]],
      'day, box 22 11, box 21',
    ],
    [
      'no heading follows another',
      [[activity(31, 1), activity(21, 1), activity(11, 2)]],
      'day, box 31 21, day, box 11',
    ],
    [
      'what slips into the next page shows once',
      [[activity(22)], [activity(22), activity(21)]],
      'day, run 22, day, run 21',
    ],
    ['a deleted card has no box', [[activity(21, DELETED)]], 'day, run 21'],
  ])('%s', async (_name, pages, outline) => {
    const inbox = open()
    for (const page of pages) {
      await inbox.answer(page)
      // Sends the request that the next round answers; the one after the last page stays open and
      // adds nothing.
      void inbox.loadNextFeedPage()
    }
    expect(inbox.outline()).toBe(outline)
  })

  it('asks for one page at a time, for a failed one again, and for none after the end', async () => {
    const inbox = open()
    // Ignored, as the first request is still loading.
    void inbox.loadNextFeedPage()
    await inbox.fail()
    expect([inbox.state.value, inbox.refreshFeedNeeded.value]).toEqual(['failed', false])
    for (const page of [[activity(21)], []]) {
      void inbox.loadNextFeedPage()
      await inbox.answer(page)
    }
    void inbox.loadNextFeedPage()
    // Page 1 comes twice because the page number moves on only with an answer. The empty page 2
    // ends the feed, so the last call sends nothing.
    expect(inbox.requests.map(({ page }) => page)).toEqual([1, 1, 2])
  })

  it('drops the page that a refresh has overtaken', async () => {
    const inbox = open()
    await inbox.answer([activity(21)])
    void inbox.loadNextFeedPage()
    // The refresh sets the state back to waiting, without which the request under way would block
    // its own. Requests are then page 1, page 2 and page 1 again, and the answer to the second
    // must leave no trace of 11.
    void inbox.refreshFeed()
    await inbox.answer([activity(11)], inbox.requests[1])
    await inbox.answer([activity(22), activity(21)])
    expect([inbox.requests[2].page, inbox.outline()]).toEqual([1, 'day, run 22 21'])
  })

  it('counts all that is unread, as one click marks it, and shows where it ends', async () => {
    const { store } = services.notifications
    store.upsertMany([activity(22), activity(20, 1), activity(3), activity(2), activity(1)])
    const inbox = open()
    await inbox.answer([activity(23, 1), activity(22), activity(21, 2), activity(20, 1)])
    // All five in the store count, though 1, 2 and 3 are not in the feed. The marker follows the
    // last item with something unread: the run with 22, then the box with 20, then none.
    expect([inbox.unreadCount.value, inbox.outline()]).toEqual([5, 'day, box 23 20, run 22, marker, box 21'])
    store.removeAll({ id: 22 })
    expect([inbox.unreadCount.value, inbox.outline()]).toEqual([4, 'day, box 23 20, marker, run 22, box 21'])
    store.removeAll({ id: 20 })
    expect([inbox.unreadCount.value, inbox.outline()]).toEqual([3, 'day, box 23 20, run 22, box 21'])
  })

  it('shows news of the top card at once, and offers a refresh for any other', async () => {
    const inbox = open()
    await inbox.answer([activity(21, 1)])
    notify(activity(22, 1))
    // 22 is now the latest activity and belongs to the top box, so the box takes it in and no
    // refresh is offered.
    expect([inbox.refreshFeedNeeded.value, inbox.outline()]).toEqual([false, 'day, box 21 22, marker'])
    notify(activity(23, 2))
    expect(inbox.refreshFeedNeeded.value).toBe(true)
    notify(activity(24, 1))
    // News of the top card does not withdraw an offer made for another card; a refresh does.
    expect(inbox.refreshFeedNeeded.value).toBe(true)
  })

  it("offers a refresh for news that came in the same second as the top card's", async () => {
    const inbox = open()
    await inbox.answer([activity(21, 1)])
    // Both activities share the latest time, and one of another card among them is enough for the
    // offer.
    notify({ ...activity(22, 2), date: activity(21).date })
    expect(inbox.refreshFeedNeeded.value).toBe(true)
  })
})

it('keeps the workspaces of my tasks for each organisation', async () => {
  await signIn('ada')
  const { cardStore, currentUser, projectStore } = services
  currentUser.set({ app_params: { inboxProjects: { 0: [9] } } })
  // Writes the parameters straight to the user, where the assertions below read them.
  vi.spyOn(services.currentUserAppParams, 'update').mockImplementation((app_params) =>
    currentUser.set({ app_params }),
  )
  replaceService('connectivity', { offline: false })
  const search = vi.spyOn(cardStore.loader(), 'search')
  const { cards, choose } = scope.run(() => useMyTasks(1))!
  await vi.waitFor(() => expect(cards.value).toHaveLength(20))

  const launch = projectStore.get(1)
  // All workspaces are stored as null and none as an empty list, while the entry of key 0 stays as
  // it was.
  for (const [projects, isAll, stored] of [
    [[launch], false, [1]],
    [[launch], true, null],
    [[], false, []],
  ] as const) {
    choose([...projects], isAll)
    expect(currentUser.app_params.inboxProjects).toEqual({ 0: [9], 1: stored })
  }
  await vi.waitFor(() => expect(cards.value).toEqual([]))
  // The start and the first two choices search; choosing no workspace empties the list without a
  // search.
  expect(search.mock.calls.map(([, scopes]) => scopes)).toEqual([
    [['org', 1]],
    [['projects', 1]],
    [['org', 1]],
  ])
  // Lets the searches finish, so that none runs on past the test.
  await Promise.all(search.mock.results.map(({ value }) => value as unknown))
})
