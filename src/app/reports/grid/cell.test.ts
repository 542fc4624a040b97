/*
 * Checks how positions become grid cells, from the default without a position to sizes that would
 * round to nothing.
 */
import { expect, test } from 'vitest'
import { cellOf } from './cell'

// Fractions are dropped: a height of 8 gives 8 * 11 / 20 = 4.4, so 4.
test.each([
  [null, { w: 6, h: 5 }],
  [
    { left: 1, top: 1, width: 30, height: 20 },
    { x: 0, y: 0, w: 12, h: 11 },
  ],
  [
    { left: 11, top: 21, width: 10, height: 8 },
    { x: 4, y: 11, w: 4, h: 4 },
  ],
  [
    { left: 0, top: 0, width: 2, height: 1 },
    { x: 0, y: 0, w: 1, h: 1 },
  ],
])('the position %j is the cell %j', (position, cell) => {
  expect(cellOf(position)).toEqual(cell)
})
