import { module } from '@/app/registry'
import { DraftMenu } from './draftMenu'
import { ProjectNavSidebarFactory } from './projectNavSidebarFactory'

export default module('board')
  .service('projectNavSidebarFactory', ProjectNavSidebarFactory)
  .service('draftMenu', DraftMenu)
