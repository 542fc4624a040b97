import { withServices } from '@/app/registry'
import type { OrgMember } from '@/services/records'
import { Matchers, silently, Store, StoreLoader } from '@/store'

/** The members of organisations and, without `user`, the people invited to them. */
export class OrgMemberStore extends Store<OrgMember, OrgMemberStoreLoader> {
  override typeName = 'orgMember'

  scopedByOrg(org: { id: number }): this {
    return this.scoped({ org_id: org.id })
  }

  scopedByTeam(team: { id: number }): this {
    return this.scoped({ teams: Matchers.arrayOfObjMatch({ id: team.id }) })
  }

  scopedByUsers(): this {
    return this.scoped({ user: Matchers.isTruthy })
  }

  getByUserId(userId: number | null): OrgMember | undefined {
    return this.query({ user: Matchers.objMatch({ id: userId }) }).first()
  }
}

export class OrgMemberStoreLoader extends withServices(StoreLoader<OrgMemberStore>, 'org_membersService') {
  /** Removes nobody: only the organisation's own answer lists all members for certain. */
  loadForOrg(orgId: number): Promise<OrgMember[]> {
    return silently(async () => {
      const { data } = await this._request(this.org_membersService.list_members, { org_id: orgId })
      return this.store.upsertMany((data as OrgMember[]).map((member) => ({ ...member, org_id: orgId })))
    })
  }
}
