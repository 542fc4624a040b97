import { forgettable } from '@/app/common/records/forgettable'
import { ifChanged, write } from '@/app/common/records/write'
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

const pathOf = ({ id, owner }: TeamRef) => ({ org_id: owner.id, team_id: id })

/** Writes the teams of organisations and who belongs to them. Nothing changes here before the server has agreed. */
export class TeamActions extends Injectable(
  'appContext',
  'currentUser',
  'orgMemberStore',
  'orgMemberStoreLoader',
  'teamsService',
  'teamStore',
) {
  create(org: { id: number }, name: string, color: string | null, icon: string | null): Promise<StoredTeam> {
    const request = this.teamsService.create_team.prepare({ org_id: org.id, name, color, icon })
    return write({
      send: request.post,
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
    const request = this.teamsService.update_team.prepare({ ...changes, ...pathOf(team) })
    return write({
      send: request.put,
      lookUp: () => ifChanged(this.teamStore.loader().get.load(team.owner.id, team.id), changes),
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
      send: request.delete,
      save: () => {
        this.teamStore.removeAll({ id: team.id })
        void this.appContext.refresh()
      },
    })
  }

  addMember(team: TeamRef, member: MemberRef): Promise<OrgMember> {
    const request = this.teamsService.add_team_member.prepare({ ...pathOf(team), org_member_id: member.id })
    return this.storeMember(team, request.post)
  }

  updateMemberPerm(team: TeamRef, member: MemberRef, permission: number): Promise<OrgMember> {
    const path = { ...pathOf(team), org_member_id: member.id }
    return this.storeMember(team, this.teamsService.update_team_member.prepare({ ...path, permission }).put)
  }

  removeMember(team: TeamRef, member: MemberRef): Promise<OrgMember> {
    const path = { ...pathOf(team), org_member_id: member.id }
    return this.storeMember(team, this.teamsService.remove_team_member.prepare(path).delete)
  }

  /** Without a member named, the server adds the user. */
  join(team: TeamRef): Promise<OrgMember> {
    const request = this.teamsService.add_team_member.prepare(pathOf(team))
    return forgettable(
      this.storeMember(team, request.post).then((member) => {
        void this.appContext.refresh()
        return member
      }),
    )
  }

  /** Needs the members of the team, which its pages load. */
  leave(team: TeamRef): Promise<void> {
    return forgettable(this.endMembership(team))
  }

  private storeMember({ id, owner }: TeamRef, send: Send): Promise<OrgMember> {
    return write({
      send,
      save: (data: OrgMember) => {
        // The user's own rights are read from the team.
        if (data.user?.id === this.currentUser.id && this.teamStore.exists(id)) {
          const permission = data.teams.find((team) => team.id === id)?.perm ?? null
          this.teamStore.upsert({ id, is_member: permission !== null, permission })
        }
        return this.orgMemberStore.upsert({ ...data, org_id: owner.id })
      },
    })
  }

  private async endMembership(team: TeamRef): Promise<void> {
    const member = this.orgMemberStore.scopedByTeam(team).getByUserId(this.currentUser.id)
    if (!member) throw new StoreNotFoundError(`The membership in team ${team.id} is not known`)
    await this.removeMember(team, member)
    void this.appContext.refresh()
  }
}
