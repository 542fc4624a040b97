/*
 * Adds to the `org` module a service for the selector menu, factories that hand out the invitation
 * modals as they are, and a widget component whose file is imported on demand.
 */
import { lazy } from '@/app/common/lazy'
import { module } from '@/app/registry'
import { orgInviteMembersModal, teamAddMemberModal } from './invitations/modals'
import { orgAddMembersToModal } from './invitations/orgAddMembersToModal'
import { OrgSelectorMenu } from './orgSelectorMenu'

export default module('org')
  .service('orgSelectorMenu', OrgSelectorMenu)
  .factory('orgAddMembersToModal', () => orgAddMembersToModal)
  .factory('orgInviteMembersModal', () => orgInviteMembersModal)
  .factory('teamAddMemberModal', () => teamAddMemberModal)
  .components({
    'options-widget-orgs': lazy(() => import('./OptionsWidgetOrgs.vue')),
  })
