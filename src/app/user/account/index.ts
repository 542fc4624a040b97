import { module, type Named } from '@/app/registry'
import { makeUserPanels } from './userPanels'

const components = {
  'user-appearance-panel': () => import('./AppearancePanel.vue'),
  'user-delete-panel': () => import('./DeletePanel.vue'),
  'user-developer-panel': () => import('./DeveloperPanel.vue'),
  'user-security-panel': () => import('./SecurityPanel.vue'),
  'user-settings-panel': () => import('./SettingsPanel.vue'),
  'user-third-party-accounts-panel': () => import('./ThirdPartyAccountsPanel.vue'),
}

declare module '@/app/registry' {
  interface Components extends Named<typeof components> {}
}

export default module('account').factory('userPanels', makeUserPanels).components(components)
