/*
 * Keeps the state behind an invitation dialog for one organisation. The pending invitations are
 * requested at once, and whatever is invited before they arrive is merged with them. Answers to
 * `invite` run through `take`, which parts members from invitations and updates the stores, the
 * lists and the counts. Changes to a single invitation go through the membership functions first
 * and touch the list once those have succeeded.
 */
import { computed, shallowRef } from 'vue'
import type { InviteCallbacks } from '@/app/common/members'
import { sendAgain } from '@/app/common/records/sendOnce'
import { write } from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { live } from '@/app/live'
import { services } from '@/app/registry'
import type { OrgMember } from '@/services/records'
import { removeFromOrg, sendLevel } from '../members/orgMembership'
import type { Person } from '../members/peopleOf'
import type { StoredOrg } from '../orgStore'

/** Each once: a newer record takes the place of the older one of its id. */
const merged = (older: OrgMember[], newer: OrgMember[]) => [
  ...new Map([...older, ...newer].map((invite) => [invite.id, invite])).values(),
]

/** The pending invitations of an organisation, the people added meanwhile, and the room that is left for more. */
export function useInvitations(given: StoredOrg) {
  const { org_membersService, orgMemberStore, orgStore, swalService } = services
  const org = shallowRef(given)
  const invites = shallowRef<OrgMember[]>([])
  const newMembers = shallowRef<Person[]>([])

  // Counts the listed invitations, not `nb_invites`: 5 members and 1 invitation make 6. Until the
  // list has arrived, the members alone count.
  const nbUsers = computed(() => (live(org.value).nb_members ?? 0) + invites.value.length)
  const maxUsers = computed(() => live(org.value).max_allowed_users ?? 0)
  // A cap of 0, or none at all, sets no limit.
  const maxUserReached = computed(() => maxUsers.value > 0 && nbUsers.value >= maxUsers.value)

  // What is held already comes second in the merge, so it wins over a listed record of the same
  // id.
  void org_membersService.list_invites
    .prepare({ org_id: given.slug })
    .get<OrgMember[]>((listed) => (invites.value = merged(listed, invites.value)))

  function take(answers: OrgMember[]): void {
    const people = merged([], answers).filter((member): member is Person => !!member.user)
    // Has to be worked out before the upsert below, after which everybody would be known. A record
    // held without a user was an invitation, so that person counts as added.
    const added = people.filter(({ id }) => !orgMemberStore.tryGet(id)?.user)
    const invited = answers.filter(({ user, email }) => !user && email)
    // Only growth is counted. With one invitation listed, and answers for it and for a new one,
    // the length goes from 1 to 2 and `nb_invites` rises by 1.
    const before = invites.value.length
    orgMemberStore.upsertMany(people.map((member) => ({ ...member, org_id: given.id })))
    newMembers.value = [...newMembers.value, ...added]
    invites.value = merged(invites.value, invited)
    const { nb_members = 0, nb_invites = 0 } = org.value
    org.value = orgStore.upsert(org.value, {
      nb_members: nb_members + added.length,
      nb_invites: nb_invites + invites.value.length - before,
    })
  }

  function invite(email_or_usernames: string, message: string, form: InviteCallbacks): void {
    const values = { org_id: given.id, email_or_usernames, message: message || undefined }
    const { post } = org_membersService.invite.prepare(values)
    // An error thrown by `form.success` itself does not end up in `form.error`, as both are given
    // to the same `then`.
    write({ send: sendAgain(post), save: take }).then(form.success, form.error)
  }

  function resendInvite({ email }: OrgMember): void {
    // Invites the same address again. Nothing is saved, so the list and the counts stay as they
    // are.
    void write({
      send: sendAgain(
        org_membersService.invite.prepare({ org_id: given.id, email_or_usernames: email }).post,
      ),
      done: () => void swalService.success(_('Email sent')),
    })
  }

  const removeInvite = (invitation: OrgMember) =>
    removeFromOrg(org.value, invitation).then((stored) => {
      org.value = stored
      invites.value = invites.value.filter(({ id }) => id !== invitation.id)
    })

  const updateInvitePerm = (invitation: OrgMember, level: number) =>
    sendLevel(given, invitation, level).then((answer) => {
      invites.value = invites.value.map((held) => (held.id === answer.id ? answer : held))
    })

  const state = { invites, newMembers, nbUsers, maxUsers, maxUserReached }
  return { ...state, invite, resendInvite, removeInvite, updateInvitePerm }
}
