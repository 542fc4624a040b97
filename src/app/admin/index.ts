import { module, type Named } from '@/app/registry'
import { makeAdminPanels } from './adminPanels'

const components = {
  'admin-logs-panel': () => import('./LogsPanel.vue'),
  'admin-orgs-panel': () => import('./OrgsPanel.vue'),
  'admin-overview-panel': () => import('./OverviewPanel.vue'),
  'admin-users-panel': () => import('./users/UsersPanel.vue'),
}

declare module '@/app/registry' {
  interface Components extends Named<typeof components> {}
}

export default module('admin').factory('adminPanels', makeAdminPanels).components(components)
