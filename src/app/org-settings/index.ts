import { ExtensionList } from '@/app/common/extensionList'
import type { SettingsPanelSpec } from '@/app/common/panels'
import type { StoredOrg } from '@/app/org/orgStore'
import { module } from '@/app/registry'
import { OrgSettingsModal } from './orgSettingsModal'

declare module '@/app/registry' {
  interface Services {
    orgSettingsPanels: ExtensionList<SettingsPanelSpec<StoredOrg>[]>
  }
}

export default module('orgSettings')
  // Plug-ins add their panels while the application starts; ours come with the cards.
  .factory('orgSettingsPanels', () => new ExtensionList((): SettingsPanelSpec<StoredOrg>[] => []))
  .service('orgSettingsModal', OrgSettingsModal)
