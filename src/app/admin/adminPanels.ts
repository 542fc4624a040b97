/*
 * Defines the panels of the admin console, each with a name, a translated title and a component.
 * Every call of the factory function makes a list of its own.
 */
import { ExtensionList } from '@/app/common/extensionList'
import { lazy } from '@/app/common/lazy'
import type { SettingsPanelSpec } from '@/app/common/panels'
import { _ } from '@/app/common/translation'
import type { AdminConfig } from './records'

type AdminPanelSpec = SettingsPanelSpec<AdminConfig>

declare module '@/app/registry' {
  interface Services {
    adminPanels: ExtensionList<AdminPanelSpec[]>
  }
}

/**
 * Each import stands inside a function, so a panel's code is not loaded along with this list.
 */
const LogsPanel = lazy(() => import('./LogsPanel.vue'))
const OrgsPanel = lazy(() => import('./OrgsPanel.vue'))
const OverviewPanel = lazy(() => import('./OverviewPanel.vue'))
const UsersPanel = lazy(() => import('./users/UsersPanel.vue'))

/**
 * The logs panel depends on the configuration: a missing `has_logs` counts as false and leaves it
 * disabled.
 */
export const makeAdminPanels = () =>
  new ExtensionList((): AdminPanelSpec[] => [
    { name: 'overview', title: _('Overview'), component: OverviewPanel },
    { name: 'users', title: _('Users'), component: UsersPanel },
    { name: 'orgs', title: _('Organizations'), component: OrgsPanel },
    { name: 'logs', title: _('Logs'), component: LogsPanel, enabled: ({ has_logs }) => !!has_logs },
  ])
