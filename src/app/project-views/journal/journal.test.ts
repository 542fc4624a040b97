/*
 * Checks the journal from three sides: how spans of time are loaded, which activities pass the
 * filters, and how the menus change and describe those filters. The loading tests use bare numbers
 * and a fake fetch. The filter tests run `journalTest` over five made-up activities. The menu
 * tests need a signed-in user and a real board bound to `boardContext`, since the filters live in
 * the options of its view.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import '@/app/cardModules'
import dayjs from '@/app/common/dates/dayjs'
import type { MenuItemSpec } from '@/app/common/menu'
import '@/app/project-roles'
import '@/app/project/board'
import { makeBoardScope } from '@/app/project/board/boardScope'
import { signIn } from '@/app/project/fixtures'
import { replaceService, services } from '@/app/registry'
import { Screen } from '@/app/screen'
import type { Activity, UserRef } from '@/services/records'
import type { Span } from '../modes/daySpan'
import { journalFilters, journalTest, type JournalFilters } from './journalFilters'
import { spanLoader } from './spanLoader'

replaceService('router', createRouter({ history: createMemoryHistory(), routes: [] }))
replaceService('connectivity', { offline: false })
replaceService('currentUser', { isAuthenticated: () => true })

describe('loading', () => {
  // All five calls are made at once, yet each is worked out from what the ones before it have
  // loaded. After [50, 59] and [40, 50] the loaded span is 40 to 59, so [45, 55] asks for nothing.
  // [70, 79] starts from 59 to leave no gap, and [10, 99] reaches out on both sides, so it is
  // fetched whole.
  it('asks only for what is missing, also while answers are on their way', async () => {
    const asked: number[][] = []
    const load = spanLoader(({ start, end }) => Promise.resolve(asked.push([start, end])))
    const wanted = [
      [50, 59],
      [40, 49],
      [45, 55],
      [70, 79],
      [10, 99],
    ]
    await Promise.all(wanted.map(([start, end]) => load({ start, end })))
    expect(asked).toEqual([
      [50, 59],
      [40, 50],
      [59, 79],
      [10, 99],
    ])
  })

  // The end of today still lies ahead, so the first call counts as loaded only up to the moment
  // its fetch began. The second call therefore has a remainder to fetch, although it wants the
  // same span.
  it('asks again for what was still to come', async () => {
    const fetch = vi.fn<(span: Span) => Promise<void>>().mockResolvedValue()
    const load = spanLoader(fetch)
    const today = { start: dayjs().startOf('day').unix(), end: dayjs().endOf('day').unix() }
    await load(today)
    const before = dayjs().unix()
    await load(today)
    expect(fetch).toHaveBeenCalledTimes(2)
    expect(fetch.mock.lastCall![0].start).toBeLessThanOrEqual(before)
  })

  // The failed call leaves nothing marked as loaded, so 2 to 3 is fetched although it lies within
  // 0 to 9. It also shows that a failure reaches its own caller without blocking the next call.
  it('asks again for what has failed', async () => {
    const fetch = vi
      .fn<(span: Span) => Promise<void>>()
      .mockRejectedValueOnce(new Error())
      .mockResolvedValue()
    const load = spanLoader(fetch)
    await expect(load({ start: 0, end: 9 })).rejects.toThrow()
    await load({ start: 2, end: 3 })
    expect(fetch).toHaveBeenLastCalledWith({ start: 2, end: 3 })
  })
})

describe('filtering', () => {
  const [ann, bob] = [{ id: 1 }, { id: 2 }] as UserRef[]
  const card = { type: 'Card', id: 7 }
  const midnight = dayjs().startOf('day').unix()
  // The keys become the ids that the table below expects. An entry is dated midnight today unless
  // it brings its own date, which wins because `rest` is spread last; only `late` does, one second
  // before today.
  const activities = Object.entries({
    created: { actor: ann, verb: 'CREATE', object: card },
    restored: { actor: bob, verb: 'RESTORE', object: card },
    renamed: { actor: null, verb: 'UPDATE', object: card },
    finished: { actor: bob, verb: 'UPDATE', object: card, origin: 'Open', target: 'Done' },
    late: { actor: ann, verb: 'CREATE', object: { type: 'CardGroup' }, date: midnight - 1 },
  }).map(([id, rest]) => ({ id, stream_type: 'activity', date: midnight, ...rest }) as Activity)
  // Fails on a name that no preset has, so a renamed preset breaks these tests.
  const preset = (name: string) =>
    services.defaultActivityActions.get().find(({ display_name }) => display_name === name)!.queryParams

  // The filters are functions so that presets are looked up when a test runs, not while the table
  // is built. The range at midnight minus 9000 seconds is a single moment, yet it finds `late`
  // because it is widened to its whole day. In the last row neither the person nor the verb is
  // known, so both are ignored and only the date filters.
  it.each<[string, () => JournalFilters, string]>([
    ['today', () => ({}), 'created restored renamed finished'],
    ['whole days of a range', () => ({ dates: { start: midnight - 9000, end: midnight - 9000 } }), 'late'],
    ['a person', () => ({ actors: [2] }), 'restored finished'],
    [
      'any of the actions',
      () => ({ actions: ['Created cards', 'Archived/Restored cards'].map(preset), dates: 'last_seven_days' }),
      'created restored',
    ],
    ['an action that needs both ends', () => ({ actions: [preset('Changed card state')] }), 'finished'],
    ['person and action', () => ({ actors: [1], actions: [preset('Updated cards')] }), ''],
    [
      'nothing that is unknown',
      () => ({ actors: [99], actions: [{ verb: 'FLY' }], dates: 'yesterday' }),
      'late',
    ],
  ])('by %s', (_name, filters, shown) => {
    expect(
      activities
        .filter(journalTest(filters(), [ann, bob]))
        .map(({ id }) => id)
        .join(' '),
    ).toBe(shown)
  })
})

describe('menus', () => {
  type Item = Exclude<MenuItemSpec, string>
  const { activitiesFiltersMenuFactory: menu, boardContext } = services
  // Takes the entries as an argument, so callers pass freshly built ones for each click.
  const choose = (items: MenuItemSpec[], label: string) =>
    ((items as Item[]).find((item) => item.label === label)!.action as () => void)()

  // The returned function is run by Vitest after each test and ends the screen that the board was
  // bound to.
  beforeEach(async () => {
    await signIn('ada')
    const screen = new Screen()
    const opened = await services.projectStoreLoader.loadBoard('spring-launch', null)
    boardContext.bind(makeBoardScope({ screen, ...opened, editable: true, withLocalStorage: false }))
    return () => screen.end()
  })

  it('toggle people and actions, and say what is chosen', () => {
    boardContext.setViewMode('activities')
    const ben = services.projectMemberStore.query(({ user }) => user?.username === 'ben').first()!
    // The markup in the name is there to prove that the label escapes it.
    services.projectMemberStore.update(ben, { user: { ...ben.user!, display_name: '<i>Ben' } })
    // "Deleted cards" is picked twice, which selects it and takes it out again, so two actions
    // remain.
    for (const name of ['Created cards', 'Deleted cards', 'Moved cards', 'Deleted cards'])
      choose(menu.getActionItems(), name)
    // Four people are one more than the label names, so the last turns into dots.
    for (const name of ['<i>Ben', 'Ada Moreau', 'Kim Tanaka', 'Farid Haddad'])
      choose(menu.getActorItems(), name)
    expect(menu.getToggleLabel(true)).toBe(
      'Only showing <strong>created cards, moved cards</strong> for <strong>&lt;i&gt;Ben, Ada Moreau, Kim Tanaka, ...</strong>',
    )
    choose(menu.getActorItems(), 'Deselect all')
    expect(menu.getToggleLabel()).toBe('Only showing created cards, moved cards for everybody')
    expect(boardContext.getActiveView()!.mode_options).toMatchObject({ filters: journalFilters() })
  })

  it.each([
    ['activities', ['Journal', 'Showing all actions for everybody', 'Export to CSV']],
    ['logs', ['Logs', 'Time spent', 'Export to CSV']],
  ])('of a phone reach the tools of the mode "%s"', (mode, labels) => {
    boardContext.setViewMode(mode)
    const items = services.mobileMenuFactory.getItems() as Item[]
    // Entries without a label are dropped before the first three are taken.
    expect(items.flatMap(({ label }) => label ?? []).slice(0, 3)).toEqual(labels)
    // The logs menu names "Time spent" though no category is stored: showing the default must not
    // write it to the view.
    expect(boardContext.getViewModeOptions().logsTypeId).toBeUndefined()
  })
})
