/*
 * Sends changes to teams and memberships to the server and puts the answers into the local stores.
 * Each operation prepares a request and gives `write` the sending plus a `save` that takes the
 * answer to the store. The membership operations meet in `storeMember`, and differ in the request
 * and in the level that shows the change to have happened. Operations on a team as a whole,
 * joining and leaving also refresh the application context, without waiting for it.
 */
import { forgettable } from '@/app/common/records/forgettable'
import { foundIn, sendOnce, sendRemoval } from '@/app/common/records/sendOnce'
import { ifChanged, quietly, write } from '@/app/common/records/write'
import { Injectable } from '@/app/registry'
import type { OrgMember, Team } from '@/services/records'
import type { resources } from '@/services/resources'
import type { Send, SettingsOf } from '@/services/apiTypes'
import { StoreNotFoundError } from '@/store'
import type { StoredTeam } from './teamStore'

declare module '@/app/registry' {
  interface Services {
    teamActions: TeamActions
  }
}

type TeamRef = Pick<Team, 'id' | 'owner'>
type MemberRef = Pick<OrgMember, 'id'>
type TeamChanges = Partial<Pick<Team, SettingsOf<typeof resources.teams.update_team>>>

/**
 * The organisation is read from the team's owner, so a reference needs `owner` as well as `id`.
 */
const pathOf = ({ id, owner }: TeamRef) => ({ org_id: owner.id, team_id: id })

/** Writes the teams of organisations and who belongs to them. Nothing changes here before the server has agreed. */
export class TeamActions extends Injectable(
  'appContext',
  'currentUser',
  'org_membersService',
  'orgMemberStore',
  'orgMemberStoreLoader',
  'teamsService',
  'teamStore',
) {
  create(org: { id: number }, name: string, color: string | null, icon: string | null): Promise<StoredTeam> {
    const { create_team, list_teams } = this.teamsService
    // One object feeds both the request and the search among the listed teams, so the two can't
    // come to differ.
    const settings = { name, color, icon }
    const { post } = create_team.prepare({ org_id: org.id, ...settings })
    return write({
      send: sendOnce(post, {
        makes: 'team',
        of: org.id,
        known: this.teamStore.query(),
        // Who makes a team is in it.
        find: foundIn<StoredTeam>(list_teams(org.id).get, { ...settings, is_member: true }),
      }),
      save: (data: StoredTeam) => {
        const team = this.teamStore.upsert(data)
        // The user is in it now.
        void this.orgMemberStoreLoader.loadForOrg(org.id)
        void this.appContext.refresh()
        return team
      },
    })
  }

  update(team: TeamRef, changes: TeamChanges): Promise<StoredTeam> {
    // The path is spread last, so its ids win over keys of the same name in `changes`.
    const request = this.teamsService.update_team.prepare({ ...changes, ...pathOf(team) })
    return write({
      send: request.put,
      lookUp: ifChanged(this.teamsService.get_team.prepare(pathOf(team)).get, changes),
      save: (data: StoredTeam) => {
        const stored = this.teamStore.upsert(data)
        void this.appContext.refresh()
        return stored
      },
    })
  }

  delete(team: TeamRef): Promise<void> {
    const request = this.teamsService.delete_team.prepare(pathOf(team))
    return write({
      send: sendRemoval(request.delete),
      save: () => {
        this.teamStore.removeAll({ id: team.id })
        void this.appContext.refresh()
      },
    })
  }

  addMember(team: TeamRef, member: MemberRef): Promise<OrgMember> {
    const request = this.teamsService.add_team_member.prepare({ ...pathOf(team), org_member_id: member.id })
    // The request names no level, so any level in the team counts as done.
    return this.storeMember(team, request.post, ({ id }, level) => id === member.id && level !== undefined)
  }

  updateMemberPerm(team: TeamRef, member: MemberRef, permission: number): Promise<OrgMember> {
    const path = { ...pathOf(team), org_member_id: member.id }
    const request = this.teamsService.update_team_member.prepare({ ...path, permission })
    // Here the level must match exactly: with 2 asked for, a member listed at 3 doesn't count.
    return this.storeMember(team, request.put, ({ id }, level) => id === member.id && level === permission)
  }

  removeMember(team: TeamRef, member: MemberRef): Promise<OrgMember> {
    const path = { ...pathOf(team), org_member_id: member.id }
    // `save` needs a whole member, so the second argument builds one from the store, less this
    // team: with teams 4 and 9, removal from 9 keeps only 4. `levelOf` then finds no level, as for
    // someone outside the team.
    const send = sendRemoval(this.teamsService.remove_team_member.prepare(path).delete, () => {
      const held = this.orgMemberStore.get(member.id)
      return { ...held, teams: held.teams.filter(({ id }) => id !== team.id) }
    })
    return this.storeMember(team, send, ({ id }, level) => id === member.id && level === undefined)
  }

  /** Without a member named, the server adds the user. */
  join(team: TeamRef): Promise<OrgMember> {
    const request = this.teamsService.add_team_member.prepare(pathOf(team))
    // The member's id isn't given here, so the user's id picks the record.
    const isDone = ({ user }: OrgMember, level?: number) =>
      user?.id === this.currentUser.id && level !== undefined
    return forgettable(
      this.storeMember(team, request.post, isDone).then((member) => {
        // Runs after the member is stored, and not at all if that failed.
        void this.appContext.refresh()
        return member
      }),
    )
  }

  /** Needs the members of the team, which its pages load. */
  leave(team: TeamRef): Promise<void> {
    return forgettable(this.endMembership(team))
  }

  /** `isDone` finds the member by the level that they are to have in the team; there is none outside of it. */
  private storeMember(
    { id, owner }: TeamRef,
    send: Send,
    isDone: (member: OrgMember, level?: number) => boolean,
  ): Promise<OrgMember> {
    const levelOf = ({ teams }: OrgMember) => teams.find((team) => team.id === id)?.perm
    const list = this.org_membersService.list_members(owner.id).get
    return write({
      send,
      lookUp: async () =>
        (await quietly<OrgMember[]>(list)).find((member) => isDone(member, levelOf(member))),
      save: (data: OrgMember) => {
        // The user's own rights are read from the team.
        if (data.user?.id === this.currentUser.id && this.teamStore.exists(id)) {
          // No level becomes null, which also makes `is_member` false; level 0 still counts as
          // membership. The update carries three fields, so it goes only to a team that the store
          // already holds.
          const permission = levelOf(data) ?? null
          this.teamStore.upsert({ id, is_member: permission !== null, permission })
        }
        return this.orgMemberStore.upsert({ ...data, org_id: owner.id })
      },
    })
  }

  private async endMembership(team: TeamRef): Promise<void> {
    const member = this.orgMemberStore.scopedByTeam(team).getByUserId(this.currentUser.id)
    // Thrown before anything is sent; as the method is async, it reaches the caller as a rejected
    // promise.
    if (!member) throw new StoreNotFoundError(`The membership in team ${team.id} is not known`)
    await this.removeMember(team, member)
    void this.appContext.refresh()
  }
}
