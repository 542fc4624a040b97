/*
 * Checks how many activities become few lines, and how lines are parted into days. Each case
 * numbers its items from 1 in the order given, aggregates them and compares a short outline: a
 * bare id for a single line, joined ids and the message for a run.
 */
import { expect, it } from 'vitest'
import { DateFormatter } from '@/app/common/dates/dateFormatter'
import type { Activity, UserRef } from '@/services/records'
import { ActivitiesAggregator, type MergedActivity } from './activitiesAggregator'

const aggregator = new ActivitiesAggregator({ dateFormatter: new DateFormatter() })

/**
 * Items are alike and of the same time unless they say otherwise, so each case states just what
 * sets its items apart.
 */
const numbered = (items: Partial<Activity>[]) =>
  items.map((item, index): Activity => ({
    id: index + 1,
    stream_type: 'activity',
    date: 0,
    project_id: 1,
    actor: { id: 1 } as UserRef,
    verb: 'UPDATE',
    message: '{actor} updated {object}',
    ...item,
  }))
const about = (type: string, id: number, date = 0) => ({ date, object: { type, id, value: '' } })
/**
 * The time grows with the length of the verb: "A" and "BB" lie 10,000 seconds apart, far over the
 * pause of 900, while "A" and "B" share a moment.
 */
const unrelated = (...verbs: string[]) => verbs.map((verb) => ({ verb, date: 10_000 * verb.length }))

/** An id, or the ids of a run with its message. */
const outline = ({ id, aggregated, aggr_message }: MergedActivity) =>
  aggregated ? `${aggregated.map((item) => item.id).join('+')} ${aggr_message}` : id

// In the first case the fourth item is about card 1 again: it replaces the first and moves to the
// end, hence 2+3+4.
it.each<[string, Partial<Activity>[], boolean, unknown[]]>([
  [
    'of a run about several cards all are told, each once',
    [1, 2, 3, 1].map((id) => about('Card', id)),
    false,
    ['2+3+4 {actor} updated {aggrObjects}'],
  ],
  ['the newest about one card stands for the others', [1, 1, 1].map((id) => about('Card', id)), false, [3]],
  [
    'cards that go to different columns keep their lines',
    [7, 7, 8].map((id, index) => ({ ...about('Card', index), target: { type: 'CardGroup', id, value: '' } })),
    false,
    ['1+2 {actor} updated {aggrObjects}', 3],
  ],
  ['other people keep their lines', [{}, { actor: { id: 2 } as UserRef }], false, [1, 2]],
  [
    'so do those known by name only',
    ['a', 'b'].map((username) => ({ actor: { username } as UserRef })),
    false,
    [1, 2],
  ],
  [
    'a run lasts while no pause is over 15 minutes',
    [0, 900, 1800, 2701].map((date, index) => about('CardLog', index + 1, date)),
    false,
    ['1+2+3 {actor} updated {aggrObjects}', 4],
  ],
  ['force counts all but the newest', unrelated('A', 'BB', 'CCC', 'DDDD'), true, ['1+2+3 3 activities', 4]],
  [
    'comments end a run and never merge',
    [...unrelated('A', 'B'), about('CardComment', 1), about('CardComment', 2), ...unrelated('C', 'D')],
    true,
    ['1+2 2 activities', 3, 4, 5, 6],
  ],
])('%s', (_, items, force, lines) => {
  expect((aggregator.aggregate(numbered(items), force) as MergedActivity[]).map(outline)).toEqual(lines)
})

it('sorts by time and id, and parts days at local midnight', () => {
  // Ids 2 and 3 share a minute, so after the reversal their ids alone can restore the order.
  // Midnight itself belongs to the day that it begins.
  const items = numbered(
    ['2024-03-08 00:00', '2024-03-07 23:59', '2024-03-07 23:59'].map((date) => ({ date })),
  )
  const days = aggregator.groupByDate(aggregator.oldestFirst(items.toReversed()))
  expect(
    days.map(({ formattedDate, activities }) => [formattedDate, activities.map(({ id }) => id)]),
  ).toEqual([
    ['March 7, 2024', [2, 3]],
    ['March 8, 2024', [1]],
  ])
})
