import type { SettingsPanelSpec } from '@/app/common/panels'
import { reaches } from '@/app/org/orgRights'
import type { StoredOrg } from '@/app/org/orgStore'
import type { Services } from '@/app/registry'

declare module '@/app/registry' {
  interface Services {
    orgSettingsPanels: ReturnType<typeof makeOrgSettingsPanels>
  }
}
declare module '@/app/main/session/config' {
  interface ServerConfig {
    privacy_url?: string | null
    data_processing_agreement_url?: string | null
  }
}

/** The props of every panel. */
export interface OrgPanelContext {
  org: StoredOrg
  close: () => void
  dismiss: () => void
}

type Needs = Pick<Services, 'config' | 'connectivity' | 'currentUser' | 'translation'>

export function makeOrgSettingsPanels({ config, connectivity, currentUser, translation: { _ } }: Needs) {
  return config.obj((): SettingsPanelSpec<StoredOrg>[] => {
    // Read once: a form must not vanish under the user's hands when the connection drops.
    const isConnected = !connectivity.offline
    return [
      {
        name: 'options',
        title: _('Options'),
        component: 'org-settings-options-panel',
        enabled: (org) => isConnected && reaches(org, 'owner'),
      },
      {
        name: 'roles',
        title: _('Workspace roles'),
        component: 'org-settings-roles-panel',
        enabled: (org) => isConnected && reaches(org, 'member'),
      },
      {
        name: 'templates',
        title: _('Templates'),
        component: 'org-settings-templates-panel',
        enabled: (org) => reaches(org, 'member'),
      },
      {
        name: 'models',
        title: _('Card types'),
        component: 'org-settings-models-panel',
        enabled: (org) => reaches(org, 'member'),
      },
      {
        name: 'contexts',
        title: _('Contexts'),
        component: 'org-settings-group-types-panel',
        enabled: (org) => reaches(org, 'member') && !org.no_org_context,
      },
      {
        name: 'integrations',
        title: _('Integrations'),
        component: 'org-settings-integrations-panel',
        enabled: (org) => reaches(org, 'member'),
      },
      {
        name: 'pii',
        title: _('Privacy Compliance'),
        component: 'org-settings-pii-panel',
        enabled: (org) => isConnected && reaches(org, 'admin'),
      },
      {
        name: 'admin',
        title: _('Admin'),
        component: 'org-settings-admin-panel',
        enabled: () => isConnected && !!currentUser.is_morvane_admin,
      },
    ]
  })
}
