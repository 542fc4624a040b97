import { services, withServices } from '@/app/registry'
import type { Team } from '@/services/records'
import { silently, Store, StoreLoader } from '@/store'

/** A team, with what follows from the user's level in it. */
export interface StoredTeam extends Team {
  isMember: boolean
  isManager: boolean
  isAdmin: boolean
}

export class TeamStore extends Store<StoredTeam, TeamStoreLoader> {
  override typeName = 'team'

  override format(team: StoredTeam): StoredTeam {
    const isProductAdmin = !!services.currentUser.is_morvane_admin
    const reaches = (level: number) => isProductAdmin || (team.is_member && (team.permission ?? 0) >= level)
    return Object.assign(team, { isMember: team.is_member, isManager: reaches(2), isAdmin: reaches(3) })
  }

  scopedByOrg(org: { id: number }): this {
    return this.scoped(({ owner }) => owner.id === org.id)
  }
}

export class TeamStoreLoader extends withServices(StoreLoader<TeamStore>, 'teamsService') {
  /** A team named by its slug is always asked of the server: the store knows ids only. */
  get = this._getter((access, orgId: number, teamId: number | string) =>
    access(teamId, this.teamsService.get_team, { org_id: orgId, team_id: teamId }),
  )

  /** Those that the server no longer lists are gone. */
  loadAll(org: { id: number }): Promise<StoredTeam[]> {
    return silently(async () => {
      const result = await this._loadMany(this.teamsService.list_teams, { org_id: org.id })
      this.store.scopedByOrg(org).removeAllNotMatching(result)
      return result
    })
  }
}
