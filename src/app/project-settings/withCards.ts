import { module, type Named } from '@/app/registry'
import { ConvertContextScopeModal } from './conversion/convertContextScopeModal'
import { ProjectSettingsModal } from './projectSettingsModal'

const components = {
  'project-settings-access-panel': () => import('./panels/access/AccessPanel.vue'),
  'project-settings-appearance-panel': () => import('./panels/options/OptionsPanel.vue'),
  'project-settings-group-types-panel': () => import('./panels/ContextsPanel.vue'),
  'project-settings-integrations-panel': () => import('./panels/integrations/IntegrationsPanel.vue'),
  'project-settings-models-panel': () => import('./panels/models/ModelsPanel.vue'),
  'project-settings-pii-panel': () => import('./panels/PiiPanel.vue'),
  'project-settings-recurring-cards-panel': () => import('./panels/RecurringCardsPanel.vue'),
  'project-settings-request-forms-panel': () => import('./panels/RequestFormsPanel.vue'),
  'project-settings-roles-panel': () => import('./panels/RolesPanel.vue'),
  'project-settings-webhooks-panel': () => import('./panels/webhooks/WebhooksPanel.vue'),
}

declare module '@/app/registry' {
  interface Components extends Named<typeof components> {}
}

export default module('projectSettings')
  .service('projectSettingsModal', ProjectSettingsModal)
  .service('convertContextScopeModal', ConvertContextScopeModal)
  .components(components)
