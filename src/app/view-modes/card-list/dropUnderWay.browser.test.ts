/*
 * Checks how a list stands while a drop waits for its write: first `withDrop` alone with a
 * hand-made drop, then `showDrop` with a write that is answered only after its patience has run
 * out.
 */
import { expect, it, vi } from 'vitest'
import { makeCard, makeGroup } from '@/app/card/store/fixtures'
import { isDropUnderWay, showDrop, withDrop } from './dropUnderWay'

const [doing, done, ada, ben] = [1, 2, 3, 4].map((id) => makeGroup(id))
const cards = [1, 2, 3].map((id) => makeCard(id))
/**
 * Views are told apart by identity, so the fresh `{}` of the last case counts as another view.
 */
const options = {}
const drop = { card: cards[1], from: [doing, ada], to: [done, ben], index: 0, isCopy: false, options }

it.each([
  ['it was dropped into', drop.to, '2 1 3'],
  ['it came from', drop.from, '1 3'],
  ['it comes through, level by level', [done, ada], '1 3'],
  ['of another lane', [doing, null], '1 2 3'],
  ['of another view', drop.to, '1 2 3', {}],
])(
  'until a drop is written, its card stands accordingly in the list %s',
  (_, groups, shown, view = options) => {
    const ids = withDrop(cards, { options: view, groups }, drop).map(({ id }) => id)
    expect(ids.join(' ')).toBe(shown)
  },
)

it('lets cards be lifted after ten seconds without an answer, and goes on showing the drop', async () => {
  vi.useFakeTimers()
  let answer!: () => void
  const waiting = showDrop(drop, () => new Promise((resolve) => (answer = resolve)))
  await vi.advanceTimersByTimeAsync(9_900)
  expect(isDropUnderWay()).toBe(true)
  // 9,900 + 200 = 10,100 ms, just past the patience of 10,000.
  await vi.advanceTimersByTimeAsync(200)
  vi.useRealTimers()
  await waiting
  const first = () => withDrop(cards, { options, groups: drop.to })[0].id
  // Card 2 still stands at index 0, though dragging is free again.
  expect([isDropUnderWay(), first()]).toEqual([false, 2])
  answer()
  // The answer clears the drop, so the cards come back in their own order.
  await expect.poll(first).toBe(1)
})
