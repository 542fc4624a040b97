import { module } from '@/app/registry'
import { DraftMenu } from './draftMenu'
import { ProjectNavSidebarFactory } from './projectNavSidebarFactory'
import { ViewMenuFactory } from './views/viewMenuFactory'

export default module('board')
  .service('viewMenuFactory', ViewMenuFactory)
  .service('projectNavSidebarFactory', ProjectNavSidebarFactory)
  .service('draftMenu', DraftMenu)
