/*
 * Checks where `layOut` puts bars, using small plans in place of real cards. `lay` turns a plan
 * into cards and the facts asked about them, and answers the tops by path, so that a case reads as
 * a table of pixels. Rows are 39 high, and 29 for sub-cards.
 */
import { expect, test } from 'vitest'
import { makeCard } from '@/app/card/store/fixtures'
import type { Card } from '@/services/records'
import { layOut, type CardFacts } from './layout'

interface Plan {
  days?: [first: number, last: number]
  below?: number[]
  /** It shows the sub-cards of that card. */
  mirrors?: number
  open?: boolean
  lacksField?: boolean
}

function lay(plans: Record<number, Plan>, lane: number[], options: Parameters<typeof layOut>[2]) {
  const parentIdOf = ({ id }: Pick<Card, 'id'>) => plans[Number(id)].mirrors ?? Number(id)
  const below = (card: Pick<Card, 'id'>) => plans[parentIdOf(card)].below ?? []
  // The count must match `below`, as `layOut` doesn't ask for the children of a card that counts
  // none.
  const cardOf = (id: number) => makeCard(id, { nb_children: below({ id }).length })
  const facts: CardFacts = {
    takesPart: ({ id }) => !plans[Number(id)].lacksField,
    spanOf({ id }) {
      const { days } = plans[Number(id)]
      return days && { first: days[0], last: days[1] }
    },
    parentIdOf,
    childrenOf: (card) => below(card).map(cardOf),
    isOpen: (card) => !!plans[parentIdOf(card)].open,
  }
  const { bars, height } = layOut(lane.map(cardOf), facts, options)
  // Drops the leading slash: the key "/1/2" is listed as "1/2".
  return { bars, height, tops: Object.fromEntries(bars.map(({ key, top }) => [key.slice(1), top])) }
}

const flat: Record<number, Plan> = {
  1: { days: [1, 3] },
  2: { days: [3, 5] },
  3: { days: [4, 6] },
  4: { days: [6, 8] },
  5: {},
  6: { lacksField: true },
}
const notFirst = ({ id }: Card) => id !== 1

test.each([
  ['share rows unless they have a day in common', { compact: true }, { 1: 0, 3: 0, 2: 39, 4: 39 }, 78],
  [
    'leave a gap where the filter hides one',
    { compact: true, isShown: notFirst },
    { 3: 0, 2: 39, 4: 39 },
    78,
  ],
  ['have a row each, dated or not', { compact: false }, { 5: 0, 4: 39, 3: 78, 2: 117, 1: 156 }, 195],
  [
    'close up behind a hidden one',
    { compact: false, isShown: ({ id }: Card) => id !== 5 && id !== 3 },
    { 4: 0, 2: 39, 1: 78 },
    117,
  ],
])('cards %s', (_, options, tops, height) => {
  // The lane is given backwards. Shared rows sort by first day, so card 3 (from day 4) follows
  // card 1 (to day 3) in the first row, while separate rows keep the lane's order.
  const layout = lay(flat, [6, 5, 4, 3, 2, 1], options)
  expect([layout.tops, layout.height]).toEqual([tops, height])
})

const family = (open: boolean): Record<number, Plan> => ({
  1: { days: [5, 6], below: [2, 3, 4], open },
  2: { days: [1, 2] },
  3: { below: [5], open },
  4: { lacksField: true },
  5: { days: [8, 9] },
  6: { days: [9, 9] },
  7: { days: [10, 10] },
})

test('a card takes the days of all below it, open or not', () => {
  const { bars, tops } = lay(family(false), [1, 6, 7], { compact: true })
  // Card 2 begins on day 1 and card 5, two levels down, ends on day 9. Card 6 on day 9 therefore
  // needs another row, and card 7 on day 10 fits behind.
  expect(bars[0]).toMatchObject({ span: { first: 5, last: 6 }, band: { first: 1, last: 9 }, next: 10 })
  expect(tops).toEqual({ 1: 0, 7: 0, 6: 39 })
})

test.each([
  [true, { 1: 0, '1/2': 39, '1/3': 39, '1/3/5': 68, 7: 0, 6: 97 }],
  [false, { 1: 0, '1/2': 39, '1/3': 68, '1/3/5': 97, 6: 126, 7: 165 }],
])('open sub-cards push down what follows (compact: %s)', (compact, tops) => {
  // Compact, cards 2 and 3 share a row, and card 3 is 29 + 29 high with card 5. Card 6 thus starts
  // at 39 + 58 = 97.
  expect(lay(family(true), [1, 6, 7], { compact }).tops).toEqual(tops)
})

test('mirrors that lead in a circle unfold once', () => {
  const plans = {
    1: { below: [3], open: true },
    2: { below: [4], open: true },
    3: { mirrors: 2 },
    4: { mirrors: 1 },
  }
  const { bars } = lay(plans, [1], { compact: false })
  // Card 4 stands for card 1, which is already among those above it, so it cannot be opened and
  // the circle ends there.
  expect(bars.map(({ key, canToggle }) => [key, canToggle])).toEqual([
    ['/1', true],
    ['/1/3', true],
    ['/1/3/4', false],
  ])
})
