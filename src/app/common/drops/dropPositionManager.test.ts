/*
 * Checks where `placeOnAxis` begins an element between 4 and 996, with and without room on the
 * side it hangs to.
 */
import { expect, test } from 'vitest'
import { placeOnAxis } from './dropPositionManager'

// In the last row, 946 is free after the anchor's near edge at 50; size 980 exceeds that by 34, so
// it begins at 16.
test.each([
  ['begins at its anchor', 200, 'near', { near: 100, far: 140 }, 'near', 100],
  [
    'ends at the anchor where there is more room before it',
    200,
    'near',
    { near: 900, far: 940 },
    'near',
    740,
  ],
  ['stays inside where neither side has room', 700, 'near', { near: 400, far: 500 }, 'near', 296],
  ['ends at its anchor', 200, 'far', { near: 850, far: 890 }, 'far', 690],
  ['begins at the anchor where there is more room after it', 200, 'far', { near: 50, far: 90 }, 'far', 50],
  ['moves back by what would not fit', 980, 'far', { near: 50, far: 90 }, 'far', 16],
] as const)('a menu %s', (_, size, hangsBy, anchor, anchorHook, begin) => {
  expect(placeOnAxis(size, hangsBy, { near: 4, far: 996 }, anchor, anchorHook)).toBe(begin)
})
