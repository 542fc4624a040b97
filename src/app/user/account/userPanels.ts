import type { ExtensionList } from '@/app/common/extensionList'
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

export const makeUserPanels = ({ config, connectivity }: Services): ExtensionList<SettingsPanelSpec[]> =>
  config.obj((): SettingsPanelSpec[] => [
    { name: 'settings', title: _('Account'), component: 'user-settings-panel' },
    {
      name: 'security',
      title: _('Security'),
      component: 'user-security-panel',
      enabled: () => !!(config.user_can_reset_password || config.enable_2fa) && !connectivity.offline,
    },
    { name: 'appearance', title: _('Appearance'), component: 'user-appearance-panel' },
    {
      name: 'third-party-accounts',
      title: _('Third-party accounts'),
      component: 'user-third-party-accounts-panel',
      enabled: () => !connectivity.offline,
    },
    {
      name: 'developer',
      title: _('Developer'),
      component: 'user-developer-panel',
      enabled: () => !config.disable_user_api_keys && !connectivity.offline,
    },
    {
      name: 'delete',
      title: _('Delete account'),
      component: 'user-delete-panel',
      enabled: () => !!config.user_can_delete_account && !connectivity.offline,
    },
  ])
