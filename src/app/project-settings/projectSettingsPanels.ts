/*
 * Lists the panels of the project settings, each with a name, a title and a component. All but one
 * also have an `enabled` test, which combines the user's rights with the kind of owner or whether
 * the project is a template. The tests take the project as an argument, so one list serves for
 * different projects, while the services are bound when the list is built.
 */
import { lazy } from '@/app/common/lazy'
import type { SettingsPanelSpec } from '@/app/common/panels'
import { _ } from '@/app/common/translation'
import { live } from '@/app/live'
import type { Services } from '@/app/registry'
import type { PermissionObject, Project } from '@/services/records'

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

/**
 * The imports are wrapped in functions, so `lazy` decides when a panel's code is loaded and the
 * list can be built without it.
 */
const AccessPanel = lazy(() => import('./panels/access/AccessPanel.vue'))
const ContextsPanel = lazy(() => import('./panels/ContextsPanel.vue'))
const IntegrationsPanel = lazy(() => import('./panels/integrations/IntegrationsPanel.vue'))
const ModelsPanel = lazy(() => import('./panels/models/ModelsPanel.vue'))
const OptionsPanel = lazy(() => import('./panels/options/OptionsPanel.vue'))
const PiiPanel = lazy(() => import('./panels/PiiPanel.vue'))
const RecurringCardsPanel = lazy(() => import('./panels/RecurringCardsPanel.vue'))
const RolesPanel = lazy(() => import('./panels/RolesPanel.vue'))
const WebhooksPanel = lazy(() => import('./panels/webhooks/WebhooksPanel.vue'))

export function projectSettingsPanels({ orgStore, rolePermissions }: Services): SettingsPanelSpec<Project>[] {
  const managesAll = (project: Project, kind: PermissionObject) =>
    rolePermissions.isAllowedInProject(project, kind, ['CREATE', 'EDIT', 'DELETE'])
  const isOfOrg = (project: Project) => live(project).owner.type === 'org'

  return [
    {
      name: 'appearance',
      title: _('Options'),
      component: OptionsPanel,
      enabled: (project) => rolePermissions.canManageSettings(project),
    },
    { name: 'access', title: _('Members & access'), component: AccessPanel },
    {
      name: 'roles',
      title: _('Roles'),
      component: RolesPanel,
      // Both must hold: the right to manage members doesn't bring up this panel where the owner is
      // no org.
      enabled: (project) => isOfOrg(project) && rolePermissions.canManageMembers(project),
    },
    {
      name: 'models',
      title: _('Card types'),
      component: ModelsPanel,
      // Either right is enough, so somebody who may only manage attributes gets in too.
      enabled: (project) => managesAll(project, 'card_model') || rolePermissions.canManageAttributes(project),
    },
    {
      name: 'contexts',
      title: _('Contexts'),
      component: ContextsPanel,
      // The type comes first, so that the id of another kind of owner isn't looked up among the
      // orgs. An org that the store doesn't have gives undefined, which is not `false`: the panel
      // stays off until the org is there and its flag is exactly `false`.
      enabled: (project) =>
        isOfOrg(project) &&
        live(orgStore).tryGet(project.owner.id)?.no_org_context === false &&
        managesAll(project, 'card_group_type'),
    },
    {
      name: 'recurringCards',
      title: _('Recurring cards'),
      component: RecurringCardsPanel,
      enabled: (project) => !project.is_template && rolePermissions.canManageRecurring(project),
    },
    {
      name: 'integrations',
      title: _('Integrations'),
      component: IntegrationsPanel,
      // No right is asked for here, only an org as owner and a project that is no template.
      enabled: (project) => !project.is_template && isOfOrg(project),
    },
    {
      name: 'webhooks',
      title: _('Webhooks'),
      component: WebhooksPanel,
      // The same right as for the options, but a template has no webhooks panel.
      enabled: (project) => !project.is_template && rolePermissions.canManageSettings(project),
    },
    {
      name: 'pii',
      title: _('Privacy Compliance'),
      component: PiiPanel,
      enabled: (project) => !project.is_template && rolePermissions.canManagePIIData(project),
    },
  ]
}
