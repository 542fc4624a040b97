/*
 * Registers the module of the card pickers: three modals as factories that hand out the imported
 * values, and two widgets whose Vue files come through dynamic imports.
 */
import { lazy } from '@/app/common/lazy'
import { module } from '@/app/registry'
import { addCardLinkModal, cardBrowserModal, cardTargetModal } from './modals'

export default module('cardPickers')
  .factory('addCardLinkModal', () => addCardLinkModal)
  .factory('cardBrowserModal', () => cardBrowserModal)
  .factory('cardTargetModal', () => cardTargetModal)
  .components({
    'options-widget-card': lazy(() => import('./OptionsWidgetCard.vue')),
    'options-widget-card-target': lazy(() => import('./target/OptionsWidgetCardTarget.vue')),
  })
