import { module } from '@/app/registry'
import { CardModal } from './cardModal'
import { CardViewTheme } from './cardViewTheme'
import { CardViewPanels } from './panels/cardViewPanels'

const components = {
  'card-modal-host': () => import('./CardModalHost.vue'),
  'card-view-attr-group': () => import('./panels/CardViewAttrGroup.vue'),
}

declare module '@/app/registry' {
  interface Components extends Named<typeof components> {}
}

export default module('cardView')
  .service('cardModal', CardModal)
  .service('cardViewTheme', CardViewTheme)
  .service('cardViewPanels', CardViewPanels)
  .run(({ cardModal, router }) => {
    // A card goes with the page from which it was opened.
    router.afterEach((to, from) => void (to.path !== from.path && cardModal.close()))
  })
  .components(components)
