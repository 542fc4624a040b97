/*
 * Registers the settings dialog, the dialog for converting a context's scope and the request forms
 * panel, and adds the project's panels to the shared list when the module runs.
 */
import { lazy } from '@/app/common/lazy'
import { module } from '@/app/registry'
import { ConvertContextScopeModal } from './conversion/convertContextScopeModal'
import { ProjectSettingsModal } from './projectSettingsModal'
import { projectSettingsPanels } from './projectSettingsPanels'

export default module('projectSettings')
  .service('projectSettingsModal', ProjectSettingsModal)
  .service('convertContextScopeModal', ConvertContextScopeModal)
  // Offered only where a plug-in lists it.
  .components({
    'project-settings-request-forms-panel': lazy(() => import('./panels/RequestFormsPanel.vue')),
  })
  .run((services) => {
    // The project's own panels go ahead of those already listed.
    services.projectSettingsPanels.merge((others) => [...projectSettingsPanels(services), ...others])
  })
