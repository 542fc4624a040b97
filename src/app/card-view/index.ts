import { module } from '@/app/registry'
import { CardModal } from './cardModal'
import { CardViewTheme } from './cardViewTheme'
import { CardViewPanels } from './panels/cardViewPanels'

export default module('cardView')
  .service('cardModal', CardModal)
  .service('cardViewTheme', CardViewTheme)
  .service('cardViewPanels', CardViewPanels)
  .component('card-modal-host', () => import('./CardModalHost.vue'))
  .component('card-view-attr-group', () => import('./panels/CardViewAttrGroup.vue'))
