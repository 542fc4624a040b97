import { lazy } from '@/app/common/lazy'
import type { SettingsPanelSpec } from '@/app/common/panels'
import { _ } from '@/app/common/translation'
import { reaches } from '@/app/org/orgRights'
import type { StoredOrg } from '@/app/org/orgStore'
import { module } from '@/app/registry'

const SsoPanel = lazy(() => import('./SsoPanel.vue'))

export default module('sso').run(({ orgSettingsPanels }) => {
  orgSettingsPanels.push<SettingsPanelSpec<StoredOrg>>(({ connectivity }) => {
    // Read once: the form must not vanish under the user's hands when the connection drops.
    const isConnected = !connectivity.offline
    return [
      {
        name: 'sso',
        title: _('SSO'),
        component: SsoPanel,
        enabled: (org) => isConnected && reaches(org, 'admin'),
      },
    ]
  })
})
