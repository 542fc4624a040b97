/*
 * Builds the panels of the organisation settings, in the order in which they are listed. Each has
 * a lazily imported component and a test that decides, for a given organisation, whether it is
 * offered. That test joins the user's reach in the organisation with the connection as it was when
 * the list was built, so a change of connection shows only in a newly built list, while the rights
 * are worked out at each call.
 */
import { lazy } from '@/app/common/lazy'
import type { SettingsPanelSpec } from '@/app/common/panels'
import { _ } from '@/app/common/translation'
import { reaches } from '@/app/org/orgRights'
import type { StoredOrg } from '@/app/org/orgStore'
import type { Services } from '@/app/registry'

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

const AdminPanel = lazy(() => import('./panels/AdminPanel.vue'))
const ContextsPanel = lazy(() => import('./panels/ContextsPanel.vue'))
const IntegrationsPanel = lazy(() => import('./panels/IntegrationsPanel.vue'))
const ModelsPanel = lazy(() => import('./panels/ModelsPanel.vue'))
const OptionsPanel = lazy(() => import('./panels/OptionsPanel.vue'))
const PiiPanel = lazy(() => import('./panels/PiiPanel.vue'))
const RolesPanel = lazy(() => import('./panels/RolesPanel.vue'))
const TemplatesPanel = lazy(() => import('./panels/TemplatesPanel.vue'))

export function orgSettingsPanels({ connectivity, currentUser }: Services): SettingsPanelSpec<StoredOrg>[] {
  // Read once: a form must not vanish under the user's hands when the connection drops.
  const isConnected = !connectivity.offline
  return [
    {
      name: 'options',
      title: _('Options'),
      component: OptionsPanel,
      // Needs both the connection and the highest reach asked for in this list; a manager or admin
      // gets the other panels without this one.
      enabled: (org) => isConnected && reaches(org, 'owner'),
    },
    {
      name: 'roles',
      title: _('Workspace roles'),
      component: RolesPanel,
      enabled: (org) => isConnected && reaches(org, 'member'),
    },
    {
      name: 'templates',
      title: _('Templates'),
      component: TemplatesPanel,
      // Leaves the connection out on purpose of the condition: this panel, like those for card
      // types, contexts and integrations, stays listed offline.
      enabled: (org) => reaches(org, 'member'),
    },
    {
      name: 'models',
      title: _('Card types'),
      component: ModelsPanel,
      enabled: (org) => reaches(org, 'member'),
    },
    {
      name: 'contexts',
      title: _('Contexts'),
      component: ContextsPanel,
      // An organisation with no_org_context set hides this panel from everyone, its owner
      // included.
      enabled: (org) => reaches(org, 'member') && !org.no_org_context,
    },
    {
      name: 'integrations',
      title: _('Integrations'),
      component: IntegrationsPanel,
      enabled: (org) => reaches(org, 'member'),
    },
    {
      name: 'pii',
      title: _('Privacy Compliance'),
      component: PiiPanel,
      enabled: (org) => isConnected && reaches(org, 'admin'),
    },
    {
      name: 'admin',
      title: _('Admin'),
      component: AdminPanel,
      // Looks at the user alone and not at the organisation, so no membership is needed. A missing
      // flag counts as false.
      enabled: () => isConnected && !!currentUser.is_morvane_admin,
    },
  ]
}
