import { module } from '@/app/registry'
import { ProjectSettingsModal } from './projectSettingsModal'
import { makeProjectSettingsPanels } from './projectSettingsPanels'

export default module('projectSettings')
  .factory('projectSettingsPanels', makeProjectSettingsPanels)
  .service('projectSettingsModal', ProjectSettingsModal)
