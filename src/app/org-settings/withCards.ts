/*
 * Puts the organisation's panels ahead of those contributed by others.
 */
import { module } from '@/app/registry'
import { orgSettingsPanels } from './orgSettingsPanels'

export default module('orgSettings').run((services) => {
  services.orgSettingsPanels.merge((others) => [...orgSettingsPanels(services), ...others])
})
