import type { SettingsPanelSpec } from '@/app/common/panels'
import { live } from '@/app/live'
import type { Services } from '@/app/registry'
import type { PermissionObject, Project } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    projectSettingsPanels: ReturnType<typeof makeProjectSettingsPanels>
  }
}

/** The props of every panel. */
export interface SettingsPanelContext {
  project: Project
  currentPanel?: SettingsPanelSpec<Project>
  /** The "12" of "models/12". */
  panelArg?: string
  resetPanelArg: () => void
  /** With true when the panel leads elsewhere: the address is then left alone. */
  close: (isLeaving?: boolean) => void
  dismiss: () => void
}

type Needs = Pick<Services, 'config' | 'orgStore' | 'rolePermissions' | 'translation'>

export function makeProjectSettingsPanels({ config, orgStore, rolePermissions, translation: { _ } }: Needs) {
  const managesAll = (project: Project, kind: PermissionObject) =>
    rolePermissions.isAllowedInProject(project, kind, ['CREATE', 'EDIT', 'DELETE'])
  const isOfOrg = (project: Project) => live(project).owner.type === 'org'

  return config.obj((): SettingsPanelSpec<Project>[] => [
    {
      name: 'appearance',
      title: _('Options'),
      component: 'project-settings-appearance-panel',
      enabled: (project) => rolePermissions.canManageSettings(project),
    },
    { name: 'access', title: _('Members & access'), component: 'project-settings-access-panel' },
    {
      name: 'roles',
      title: _('Roles'),
      component: 'project-settings-roles-panel',
      enabled: (project) => isOfOrg(project) && rolePermissions.canManageMembers(project),
    },
    {
      name: 'models',
      title: _('Card types'),
      component: 'project-settings-models-panel',
      enabled: (project) => managesAll(project, 'card_model') || rolePermissions.canManageAttributes(project),
    },
    {
      name: 'contexts',
      title: _('Contexts'),
      component: 'project-settings-group-types-panel',
      enabled: (project) =>
        isOfOrg(project) &&
        live(orgStore).tryGet(project.owner.id)?.no_org_context === false &&
        managesAll(project, 'card_group_type'),
    },
    {
      name: 'recurringCards',
      title: _('Recurring cards'),
      component: 'project-settings-recurring-cards-panel',
      enabled: (project) => !project.is_template && rolePermissions.canManageRecurring(project),
    },
    {
      name: 'integrations',
      title: _('Integrations'),
      component: 'project-settings-integrations-panel',
      enabled: (project) => !project.is_template && isOfOrg(project),
    },
    {
      name: 'webhooks',
      title: _('Webhooks'),
      component: 'project-settings-webhooks-panel',
      enabled: (project) => !project.is_template && rolePermissions.canManageSettings(project),
    },
    {
      name: 'pii',
      title: _('Privacy Compliance'),
      component: 'project-settings-pii-panel',
      enabled: (project) => !project.is_template && rolePermissions.canManagePIIData(project),
    },
  ])
}
