import { module } from '@/app/registry'
import { makeProjectSettingsPanels } from './projectSettingsPanels'

// Plug-ins add their panels while the application starts.
export default module('projectSettings').factory('projectSettingsPanels', makeProjectSettingsPanels)
