import { module } from '@/app/registry'
import { OrgSettingsModal } from './orgSettingsModal'
import { makeOrgSettingsPanels } from './orgSettingsPanels'

// Plug-ins add their panels while the application starts.
export default module('orgSettings')
  .factory('orgSettingsPanels', makeOrgSettingsPanels)
  .service('orgSettingsModal', OrgSettingsModal)
