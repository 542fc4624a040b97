import { usualTileHeight } from '../card-list/cardListProps'
import type { Line, Matrix } from './useMatrix'

// As the styles have them
const OPEN = 294
const COLLAPSED = 74
/** What a cell holds beside its tiles. */
const FRAME = 56

const heightFor = (count: number) => count * usualTileHeight() + FRAME

/** What is expected of a lane, which grows with its cells in these columns. */
export function laneHeight(matrix: Matrix, growing: readonly Line[], lane: Line): number {
  if (matrix.isCollapsed(1, lane)) return COLLAPSED
  return Math.max(OPEN, heightFor(Math.max(0, ...growing.map(matrix.counterOf(lane)))))
}
