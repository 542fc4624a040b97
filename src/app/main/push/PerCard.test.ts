/*
 * Drives `PerCard` with fake timers and a `work` that at first leaves `done` uncalled, to check
 * both the delay and the kept callbacks.
 */
import { expect, it, vi } from 'vitest'
import { makeCard } from '@/app/card/store/fixtures'
import type { Card } from '@/services/records'
import { PerCard } from './PerCard'

it('works once per burst and card, and keeps the callbacks of a burst that failed', () => {
  vi.useFakeTimers()
  let isDown = true
  const work = vi.fn((card: Card, done: (card: Card) => void) => {
    if (!isDown) done(card)
  })
  const perCard = new PerCard(work)
  const [card, other] = [makeCard(1), makeCard(2)]
  const heard: string[] = []

  perCard.run(card, () => heard.push('first'))
  vi.advanceTimersByTime(90)
  perCard.run(card, () => heard.push('second'))
  perCard.run(other)
  // The second call at 90 ms restarted the wait of 100, so both cards come due at 190, exactly
  // where this step ends.
  vi.advanceTimersByTime(100)
  expect([work.mock.calls.map(([{ id }]) => id), heard]).toEqual([[1, 2], []])

  isDown = false
  perCard.run(card, () => heard.push('third'))
  vi.advanceTimersByTime(100)
  expect(heard).toEqual(['first', 'second', 'third'])
  vi.useRealTimers()
})
