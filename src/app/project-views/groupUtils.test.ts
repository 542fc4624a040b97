import { expect, test } from 'vitest'
import type { Card } from '@/services/records'
import { progressBars } from './boardUtils'
import { positionAmongGroups } from './dragging/positionAmongGroups'

test('a board is as far as the cards that still count', () => {
  const states =
    'completed completed completed in_progress in_progress waiting undecided undecided dropped closed'
  const cards = states.split(' ').map((state) => ({ state }) as Card)
  expect(progressBars(cards).map(({ title, progress }) => [title, progress])).toEqual([
    ['Completed', 38],
    ['In Progress', 38],
  ])
  expect(progressBars(cards.slice(-2))).toEqual([])
})

test('a group takes the position of the one it passed last', () => {
  const at = (...positions: number[]) => positions.map((position) => ({ position }))
  expect(positionAmongGroups(at(1, 3, 4, 2), 1, 3)).toBe(4)
  expect(positionAmongGroups(at(4, 1, 2, 3), 3, 0)).toBe(1)
  expect(positionAmongGroups(at(1, 2), 1, 1)).toBeUndefined()
})
