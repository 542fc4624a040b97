export { default as InviteForm } from './InviteForm.vue'
export type { InviteCallbacks, Member, MemberRole } from './member'
export { default as MemberList } from './MemberList.vue'
