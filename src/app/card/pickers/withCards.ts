import { module } from '@/app/registry'
import { addCardLinkModal, cardBrowserModal, cardTargetModal } from './modals'

const components = {
  'options-widget-card': () => import('./OptionsWidgetCard.vue'),
  'options-widget-card-target': () => import('./target/OptionsWidgetCardTarget.vue'),
}

declare module '@/app/registry' {
  interface Components extends Named<typeof components> {}
}

export default module('cardPickers')
  .factory('addCardLinkModal', () => addCardLinkModal)
  .factory('cardBrowserModal', () => cardBrowserModal)
  .factory('cardTargetModal', () => cardTargetModal)
  .components(components)
