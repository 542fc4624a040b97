import { module } from '@/app/registry'
import { orgInviteMembersModal, teamAddMemberModal } from './invitations/modals'
import { orgAddMembersToModal } from './invitations/orgAddMembersToModal'
import { OrgSelectorMenu } from './orgSelectorMenu'

const components = {
  'options-widget-orgs': () => import('./OptionsWidgetOrgs.vue'),
}

declare module '@/app/registry' {
  interface Components extends Named<typeof components> {}
}

export default module('org')
  .service('orgSelectorMenu', OrgSelectorMenu)
  .factory('orgAddMembersToModal', () => orgAddMembersToModal)
  .factory('orgInviteMembersModal', () => orgInviteMembersModal)
  .factory('teamAddMemberModal', () => teamAddMemberModal)
  .components(components)
