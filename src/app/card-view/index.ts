import { module } from '@/app/registry'
import { CardModal } from './cardModal'
import { CardViewTheme } from './cardViewTheme'
import { CardViewPanels } from './panels/cardViewPanels'
import { ImagePasteService } from './paste/imagePasteService'

const components = {
  'card-modal-host': () => import('./CardModalHost.vue'),
  'card-view-attr-group': () => import('./panels/CardViewAttrGroup.vue'),
  'card-view-children': () => import('./tabs/CardViewChildren.vue'),
  'card-view-logs': () => import('./tabs/CardViewLogs.vue'),
  'card-view-stream': () => import('./tabs/CardViewStream.vue'),
}

declare module '@/app/registry' {
  interface Components extends Named<typeof components> {}
}

export default module('cardView')
  .service('cardModal', CardModal)
  .service('cardViewTheme', CardViewTheme)
  .service('cardViewPanels', CardViewPanels)
  .service('imagePasteService', ImagePasteService)
  .run(({ cardModal, router }) => {
    // A card goes with the page from which it was opened.
    router.afterEach((to, from) => void (to.path !== from.path && cardModal.close()))
  })
  .components(components)
