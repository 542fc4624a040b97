import { module, type Named } from '@/app/registry'

const components = {
  'org-settings-admin-panel': () => import('./panels/AdminPanel.vue'),
  'org-settings-group-types-panel': () => import('./panels/ContextsPanel.vue'),
  'org-settings-integrations-panel': () => import('./panels/IntegrationsPanel.vue'),
  'org-settings-models-panel': () => import('./panels/ModelsPanel.vue'),
  'org-settings-options-panel': () => import('./panels/OptionsPanel.vue'),
  'org-settings-pii-panel': () => import('./panels/PiiPanel.vue'),
  'org-settings-roles-panel': () => import('./panels/RolesPanel.vue'),
  'org-settings-templates-panel': () => import('./panels/TemplatesPanel.vue'),
}

declare module '@/app/registry' {
  interface Components extends Named<typeof components> {}
}

export default module('orgSettings').components(components)
