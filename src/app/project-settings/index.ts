import { ExtensionList } from '@/app/common/extensionList'
import type { SettingsPanelSpec } from '@/app/common/panels'
import { module } from '@/app/registry'
import type { Project } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    projectSettingsPanels: ExtensionList<SettingsPanelSpec<Project>[]>
  }
}

// Plug-ins add their panels while the application starts; ours come with the cards.
export default module('projectSettings').factory(
  'projectSettingsPanels',
  () => new ExtensionList((): SettingsPanelSpec<Project>[] => []),
)
