import { module } from '@/app/registry'
import { CardModal } from './cardModal'
import { CardViewTheme } from './cardViewTheme'
import { CardViewPanels } from './panels/cardViewPanels'

export default module('cardView')
  .service('cardModal', CardModal)
  .service('cardViewTheme', CardViewTheme)
  .service('cardViewPanels', CardViewPanels)
  .run(({ cardModal, router }) => {
    // A card goes with the page from which it was opened.
    router.afterEach((to, from) => void (to.path !== from.path && cardModal.close()))
  })
  .component('card-modal-host', () => import('./CardModalHost.vue'))
  .component('card-view-attr-group', () => import('./panels/CardViewAttrGroup.vue'))
