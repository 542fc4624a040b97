/*
 * Registers the services of the card view and closes the open card when the route's path changes.
 */
import { module } from '@/app/registry'
import { CardModal } from './cardModal'
import { CardViewTheme } from './cardViewTheme'
import { CardViewPanels } from './panels/cardViewPanels'
import { ImagePasteService } from './paste/imagePasteService'

/**
 * Showing a card changes only the hash of the address, so the path comparison leaves it open.
 */
export default module('cardView')
  .service('cardModal', CardModal)
  .service('cardViewTheme', CardViewTheme)
  .service('cardViewPanels', CardViewPanels)
  .service('imagePasteService', ImagePasteService)
  .run(({ cardModal, router }) => {
    // A card goes with the page from which it was opened.
    router.afterEach((to, from) => void (to.path !== from.path && cardModal.close()))
  })
