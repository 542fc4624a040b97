import type { SettingsPanelSpec } from '@/app/common/panels'
import { _ } from '@/app/common/translation'
import { reaches } from '@/app/org/orgRights'
import type { StoredOrg } from '@/app/org/orgStore'
import { module, type Named } from '@/app/registry'

const components = { 'org-settings-sso-panel': () => import('./SsoPanel.vue') }

declare module '@/app/registry' {
  interface Components extends Named<typeof components> {}
}

export default module('sso')
  .components(components)
  .run(({ orgSettingsPanels }) => {
    orgSettingsPanels.push<SettingsPanelSpec<StoredOrg>>(({ connectivity }) => {
      // Read once: the form must not vanish under the user's hands when the connection drops.
      const isConnected = !connectivity.offline
      return [
        {
          name: 'sso',
          title: _('SSO'),
          component: 'org-settings-sso-panel',
          enabled: (org) => isConnected && reaches(org, 'admin'),
        },
      ]
    })
  })
