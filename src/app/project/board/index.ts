import { module } from '@/app/registry'
import { BoardContext } from './boardContext'
import { DraftMenu } from './draftMenu'
import { forgetLeftBoards } from './OpenBoards'
import { colorBoardsEarly } from './page/boardTheme'
import { ProjectNavSidebarFactory } from './projectNavSidebarFactory'
import { ProjectViewUtils } from './projectViewUtils'
import { UnsavedViewConflictDrop } from './unsavedViewConflictDrop'
import { ViewAddress } from './viewAddress'

export default module('board')
  .service('viewAddress', ViewAddress)
  .service('boardContext', BoardContext)
  .service('projectViewUtils', ProjectViewUtils)
  .service('projectNavSidebarFactory', ProjectNavSidebarFactory)
  .service('draftMenu', DraftMenu)
  .service('unsavedViewConflictDrop', UnsavedViewConflictDrop)
  .run(forgetLeftBoards)
  .run(colorBoardsEarly)
  .run(({ viewAddress }) => void viewAddress)
