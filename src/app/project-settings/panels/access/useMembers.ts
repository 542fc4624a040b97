/*
 * Loads the members and invitations of a workspace and returns the actions that change them.
 * Members are read live from the shared store, while invitations, entries without a user, sit in a
 * local list. Adding, inviting and changing a role send the answer through one function that sorts
 * entries into either place, and a removal clears both. Everything is loaded again when the right
 * to manage members changes or a role change fails.
 */
import { computed, shallowRef, watch } from 'vue'
import type { InviteCallbacks, Member } from '@/app/common/members/member'
import { useLoadingOnline } from '@/app/common/panels'
import { sendAgain, sendRemoval } from '@/app/common/records/sendOnce'
import { ifChanged, quietly, write } from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { live } from '@/app/live'
import { ownerAsMember } from '@/app/project/projectMemberStore'
import { useServices } from '@/app/registry'
import type { Id, Project, ProjectMember } from '@/services/records'

/** The people of a workspace, and the writes that change them. Nothing changes before the server has answered. */
export function useMembers(project: Project) {
  const { currentUser, projectMemberStore, projectStore, rolePermissions, roleStore, swalService } =
    useServices()
  const service = useServices().project_membersService
  const project_id = project.id
  const alert = swalService.makeAutoHttpErrorHandler([400, 403])

  // An owner who is a person is returned apart, and the query below leaves out that id so that
  // nobody is listed twice.
  const owner = project.owner.type === 'user' ? ownerAsMember(project) : undefined
  const members = computed(() =>
    live(projectMemberStore)
      .scopedByProject(project)
      .query(({ id, user }) => !!user && id !== owner?.id)
      .toArray(),
  )
  const invitations = shallowRef<ProjectMember[]>([])

  // Without the right to manage members the list is emptied and no request is made, so losing the
  // right also removes what was shown.
  async function loadInvitations(): Promise<void> {
    invitations.value = rolePermissions.canManageMembers(project)
      ? await quietly<ProjectMember[]>(service.list_invites.prepare({ project_id }).get)
      : []
  }
  const loading = useLoadingOnline(() =>
    Promise.all([
      projectMemberStore.loader().loadForProject(project_id),
      loadInvitations(),
      rolePermissions.canManageMembers(project) && roleStore.loader().loadAllForProject(project),
    ]),
  )
  watch(
    () => rolePermissions.canManageMembers(project),
    () => loading.load(),
  )

  // A known invitation is replaced at its position, and an unknown one is appended if it has an
  // email; an entry with neither user nor email is dropped. Each change makes a new array, since a
  // shallow ref does not notice changes inside the old one.
  function keep(entry: ProjectMember): void {
    const held = invitations.value
    if (entry.user) projectMemberStore.upsert({ ...entry, project_id })
    else if (held.some(({ id }) => id === entry.id))
      invitations.value = held.map((other) => (other.id === entry.id ? entry : other))
    else if (entry.email) invitations.value = [...held, entry]
  }

  /** The server tells everybody of their new rights but the one who changed them. */
  function refreshOwnRights({ user }: Member): void {
    if (user?.id === currentUser.id) void projectStore.loader().get.load(project_id)
  }

  return {
    owner,
    members,
    invitations,
    loading,
    add: (user: { id: number }) =>
      void write({
        send: sendAgain(service.add_user.prepare({ project_id, user_id: user.id }).post),
        save: keep,
      }),
    // One request may name several people, so the answer is a list. The alert is made here, not
    // shared, to carry this form's error callback.
    invite: (email_or_usernames: string, message: string, form: InviteCallbacks) =>
      void write<ProjectMember[], void>({
        send: sendAgain(service.invite.prepare({ project_id, email_or_usernames, message }).post),
        save: (entries) => entries.forEach(keep),
        done: form.success,
        alert: swalService.makeAutoHttpErrorHandler([400, 403], form.error),
      }),
    // Invites the same address again without a message. The answer is not kept, so the list stays
    // as it is.
    resend: ({ email }: Member) =>
      void write({
        send: sendAgain(service.invite.prepare({ project_id, email_or_usernames: email }).post),
        done: () => void swalService.success(_('Email sent')),
      }),
    // The look-up compares pairs of id and role_id. A listed member holds a role object instead,
    // and one without a role gives null, just as the argument does.
    changeRole: (member: Member, role_id: Id | null) =>
      void write({
        send: service.update_member.prepare({ project_id, member_id: member.id, role_id }).put,
        lookUp: ifChanged<ProjectMember>(
          service.list_members(project_id).get,
          { id: member.id, role_id },
          ({ id, role }) => ({ id, role_id: role?.id ?? null }),
        ),
        save: keep,
        done: () => refreshOwnRights(member),
        alert,
      }).catch(() => loading.load()),
    remove: (member: Member) =>
      void write({
        send: sendRemoval(service.remove_member.prepare({ project_id, member_id: member.id }).delete),
        // The entry may be a member or an invitation; clearing the id from both places spares
        // finding out which.
        save() {
          projectMemberStore.removeAll({ id: member.id })
          invitations.value = invitations.value.filter(({ id }) => id !== member.id)
        },
        done: () => refreshOwnRights(member),
        alert,
      }),
  }
}
