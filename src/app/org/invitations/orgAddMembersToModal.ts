import { lazy } from '@/app/common/lazy'
import { openModal } from '@/app/common/modal'
import type { Person } from '../members/peopleOf'

declare module '@/app/registry' {
  interface Services {
    orgAddMembersToModal: typeof orgAddMembersToModal
  }
}

export interface MemberPicking {
  org: { id: number; name: string; slug?: string }
  /** The list starts with its members alone. */
  team?: { id: number; name: string; slug: string } | null
  title: string
  isMemberAddedFunc: (member: Person) => boolean
  onAddCallback: (member: Person) => void
}

const OrgAddMembersToModal = lazy(() => import('./OrgAddMembersToModal.vue'), { offline: false })

/** Picks people of an organisation. It ends dismissed: with "navigate" when the user left for the members' page. */
export const orgAddMembersToModal = {
  open: (picking: MemberPicking) => openModal(OrgAddMembersToModal, picking),
}
