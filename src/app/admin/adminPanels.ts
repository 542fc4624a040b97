import type { ExtensionList } from '@/app/common/extensionList'
import type { SettingsPanelSpec } from '@/app/common/panels'
import { _ } from '@/app/common/translation'
import type { Services } from '@/app/registry'
import type { AdminConfig } from './records'

type AdminPanelSpec = SettingsPanelSpec<AdminConfig>

declare module '@/app/registry' {
  interface Services {
    adminPanels: ExtensionList<AdminPanelSpec[]>
  }
}

export const makeAdminPanels = ({ config }: Services): ExtensionList<AdminPanelSpec[]> =>
  config.obj((): AdminPanelSpec[] => [
    { name: 'overview', title: _('Overview'), component: 'admin-overview-panel' },
    { name: 'users', title: _('Users'), component: 'admin-users-panel' },
    { name: 'orgs', title: _('Organizations'), component: 'admin-orgs-panel' },
    { name: 'logs', title: _('Logs'), component: 'admin-logs-panel', enabled: ({ has_logs }) => !!has_logs },
  ])
