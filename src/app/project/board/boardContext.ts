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

/**
 * The open board, for all who show or change it. It shows a saved view or a draft:
 *
 *     opens ──► saved view ──── a change ────► draft ◄──┐
 *       │        ▲     ▲                       │ │ │    │ more changes
 *       │        │     └─ all changes undone ──┘ │ └────┘
 *       │        └─────── saved, or given up ────┘
 *       ├─ where a draft was left ──► that draft
 *       └─ without views ──► free draft
 *
 * `showView` takes the mode, grouping, cards and filter from a view; meanwhile `activatingView` keeps them from making a
 * draft. Each change by the user ends in `updateDraftView`. The parts call each other through this object.
 */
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
