/*
 * Registers the board's services and factories under the names by which they are injected, then
 * hands three functions to the module's run step. The last of these does nothing with viewAddress
 * except take it from the services.
 */
import { projectViewModes } from '@/app/project-views/projectViewModes'
import { module } from '@/app/registry'
import { makeBoardContext } from './boardContext'
import { forgetLeftBoards } from './OpenBoards'
import { colorBoardsEarly } from './page/boardTheme'
import { ProjectViewUtils } from './projectViewUtils'
import { UnsavedViewConflictDrop } from './unsavedViewConflictDrop'
import { ViewAddress } from './viewAddress'

export default module('board')
  .service('viewAddress', ViewAddress)
  .factory('boardContext', makeBoardContext)
  .factory('projectViewModes', () => projectViewModes)
  .service('projectViewUtils', ProjectViewUtils)
  .service('unsavedViewConflictDrop', UnsavedViewConflictDrop)
  .run(forgetLeftBoards)
  .run(colorBoardsEarly)
  .run(({ viewAddress }) => void viewAddress)
