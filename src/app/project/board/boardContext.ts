import { sideBySide } from '@/app/common/sideBySide'
import { BoardCards } from './BoardCards'
import { BoardFilter } from './BoardFilter'
import { BoardGrouping } from './BoardGrouping'
import { BoardMode } from './BoardMode'
import { BoardViews } from './BoardViews'
import { nothingAttribute } from './BoardGroupBy'
import { OpenBoards } from './OpenBoards'

declare module '@/app/registry' {
  interface Services {
    boardContext: BoardContext
  }
}

export interface BoardContext extends ReturnType<typeof makeBoardContext> {}

/** The open board, for all who show or change it. */
export const makeBoardContext = () => ({
  ...sideBySide(
    new OpenBoards(),
    new BoardViews(),
    new BoardMode(),
    new BoardGrouping(),
    new BoardCards(),
    new BoardFilter(),
  ),
  nothingAttribute,
})
