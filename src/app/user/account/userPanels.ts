/*
 * Lists the panels of the user's account settings and declares the server settings that decide
 * which of them are enabled. The panels' components are imported on demand, and the list is an
 * `ExtensionList` built from a function.
 */
import { ExtensionList } from '@/app/common/extensionList'
import { lazy } from '@/app/common/lazy'
import type { SettingsPanelSpec } from '@/app/common/panels'
import { _ } from '@/app/common/translation'
import type { Services } from '@/app/registry'

declare module '@/app/registry' {
  interface Services {
    userPanels: ExtensionList<SettingsPanelSpec[]>
  }
}
declare module '@/app/main/session/config' {
  interface ServerConfig {
    readonly_username?: boolean
    readonly_email?: boolean
    user_can_reset_password?: boolean
    enable_2fa?: boolean
    disable_user_api_keys?: boolean
    zapier_url?: string | null
    user_can_delete_account?: boolean
  }
}

/**
 * Dynamic imports keep the panels out of the code that loads with this list.
 */
const AppearancePanel = lazy(() => import('./AppearancePanel.vue'))
const DeletePanel = lazy(() => import('./DeletePanel.vue'))
const DeveloperPanel = lazy(() => import('./DeveloperPanel.vue'))
const SecurityPanel = lazy(() => import('./SecurityPanel.vue'))
const SettingsPanel = lazy(() => import('./SettingsPanel.vue'))
const ThirdPartyAccountsPanel = lazy(() => import('./ThirdPartyAccountsPanel.vue'))

/**
 * Only the objects are taken out of the services here. Their properties are read inside each
 * `enabled`, so an answer follows the connection and the settings as they are when it is asked.
 */
export const makeUserPanels = ({ config, connectivity }: Services) =>
  new ExtensionList((): SettingsPanelSpec[] => [
    { name: 'settings', title: _('Account'), component: SettingsPanel },
    {
      name: 'security',
      title: _('Security'),
      component: SecurityPanel,
      // Either of the two features is enough to give the panel something to show.
      enabled: () => !!(config.user_can_reset_password || config.enable_2fa) && !connectivity.offline,
    },
    { name: 'appearance', title: _('Appearance'), component: AppearancePanel },
    {
      name: 'third-party-accounts',
      title: _('Third-party accounts'),
      component: ThirdPartyAccountsPanel,
      enabled: () => !connectivity.offline,
    },
    {
      name: 'developer',
      title: _('Developer'),
      component: DeveloperPanel,
      // This setting turns a feature off, so when it is absent the panel shows. The one for
      // deleting an account works the other way round.
      enabled: () => !config.disable_user_api_keys && !connectivity.offline,
    },
    {
      name: 'delete',
      title: _('Delete account'),
      component: DeletePanel,
      enabled: () => !!config.user_can_delete_account && !connectivity.offline,
    },
  ])
