import { usualTileHeight } from '../card-list/cardListProps'
import type { Line, Matrix } from './useMatrix'

// As the styles have them
const OPEN = 294
const COLLAPSED = 74
/** What a cell holds beside its tiles. */
const FRAME = 56

/** What is expected of a cell that isn't drawn. */
export function cellHeight(matrix: Matrix, column: Line, lane: Line): number {
  if (matrix.isCollapsed(0, column) || matrix.isCollapsed(1, lane)) return 0
  return matrix.cardsAt(column, lane).filter(matrix.matches).length * usualTileHeight() + FRAME
}

/** And of a lane, which grows with the cells of these columns. */
export const laneHeight = (matrix: Matrix, columns: readonly Line[], lane: Line): number =>
  matrix.isCollapsed(1, lane)
    ? COLLAPSED
    : Math.max(OPEN, ...columns.map((column) => cellHeight(matrix, column, lane)))
