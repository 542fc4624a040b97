/*
 * Registers what emailing adds to the application: an options widget, a panel in the project
 * settings and an entry among the role permissions. Panel and permission entry name the same
 * action, so whoever is granted it in a role gets to see the panel.
 */
import { lazy } from '@/app/common/lazy'
import type { SettingsPanelSpec } from '@/app/common/panels'
import { _ } from '@/app/common/translation'
import { module } from '@/app/registry'
import type { Project } from '@/services/records'

const EmailingPanel = lazy(() => import('./EmailingPanel.vue'))

declare module '@/app/main/session/config' {
  interface ServerConfig {
    /** The address of the built-in sender. */
    emailing_sender?: string
    /** For all workspaces of an organisation together. */
    max_email_template_send_per_day?: number | null
  }
}

export default module('emailing')
  .components({ 'options-widget-email-template': lazy(() => import('./OptionsWidgetEmailTemplate.vue')) })
  .run(({ projectSettingsPanels, rolePermissionMap }) => {
    projectSettingsPanels.push<SettingsPanelSpec<Project>>(({ rolePermissions }) => [
      {
        name: 'emailTemplates',
        title: _('Emailing'),
        component: EmailingPanel,
        // Both conditions have to hold: a project that is a template has no panel, whatever the
        // user's role.
        enabled: (project) =>
          !project.is_template &&
          rolePermissions.isAllowedInProject(project, 'project', 'MANAGE_EMAIL_TEMPLATES', project.id),
      },
    ])
    // Adds to the section in place and hands back the same list. Without a section of the key
    // project nothing is added.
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
