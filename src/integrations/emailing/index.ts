import type { SettingsPanelSpec } from '@/app/common/panels'
import { _ } from '@/app/common/translation'
import { module, type Named } from '@/app/registry'
import type { Project } from '@/services/records'

const components = {
  'options-widget-email-template': () => import('./OptionsWidgetEmailTemplate.vue'),
  'project-settings-emailing-panel': () => import('./EmailingPanel.vue'),
}

declare module '@/app/registry' {
  interface Components extends Named<typeof components> {}
}
declare module '@/app/main/session/config' {
  interface ServerConfig {
    /** The address of the built-in sender. */
    emailing_sender?: string
    /** For all workspaces of an organisation together. */
    max_email_template_send_per_day?: number | null
  }
}

export default module('emailing')
  .components(components)
  .run(({ projectSettingsPanels, rolePermissionMap }) => {
    projectSettingsPanels.push<SettingsPanelSpec<Project>>(({ rolePermissions }) => [
      {
        name: 'emailTemplates',
        title: _('Emailing'),
        component: 'project-settings-emailing-panel',
        enabled: (project) =>
          !project.is_template &&
          rolePermissions.isAllowedInProject(project, 'project', 'MANAGE_EMAIL_TEMPLATES', project.id),
      },
    ])
    rolePermissionMap.merge((sections) => {
      sections
        .find(({ key }) => key === 'project')
        ?.actions.push({
          label: _('Manage emailing'),
          map: [{ object_type: 'project', actions: ['MANAGE_EMAIL_TEMPLATES'] }],
        })
      return sections
    })
  })
