import { module } from '@/app/registry'
import { orgAddMembersToModal } from './orgAddMembersToModal'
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
  .components(components)
