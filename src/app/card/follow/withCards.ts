import { module } from '@/app/registry'
import { cardSubscriptionMenuSpecFactory } from './cardSubscriptionMenuSpecFactory'

const components = {
  'card-clip-copy-menu': () => import('./CardClipCopyMenu.vue'),
  'reminder-editor-menu-component': () => import('./ReminderEditorMenuComponent.vue'),
}

declare module '@/app/registry' {
  interface Components extends Named<typeof components> {}
}

export default module('card')
  .factory('cardSubscriptionMenuSpecFactory', () => cardSubscriptionMenuSpecFactory)
  .components(components)
