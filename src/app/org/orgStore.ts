import { services, withServices } from '@/app/registry'
import type { Org } from '@/services/records'
import { Store, StoreLoader, type Changes } from '@/store'

/** An organisation, with what follows from the user's level in it. */
export interface StoredOrg extends Org {
  isMember: boolean
  isManager: boolean
  isAdmin: boolean
  isOwner: boolean
  /** As the server says; `locked` makes an exception for administrators of the product. */
  _locked?: boolean
}

export class OrgStore extends Store<StoredOrg, OrgStoreLoader> {
  override typeName = 'org'

  override format(org: StoredOrg): StoredOrg {
    const isProductAdmin = !!services.currentUser.is_morvane_admin
    const permission = org.permission ?? -1
    const reaches = (level: number) => permission >= 0 && (permission >= level || isProductAdmin)
    if ('locked' in org) {
      org._locked ??= org.locked
      org.locked = org._locked && !isProductAdmin
    }
    return Object.assign(org, {
      isMember: permission >= 0,
      isManager: reaches(2),
      isAdmin: reaches(3),
      isOwner: reaches(4),
    })
  }

  /** The organisation to which a team belongs. */
  getFromTeam(team: { owner: { id: number } }): StoredOrg {
    return this.get(team.owner.id)
  }

  override update(
    org: Partial<StoredOrg>,
    props?: Changes<StoredOrg> | null,
    specifier?: unknown,
  ): StoredOrg {
    const isFresh = 'locked' in org && !('_locked' in org)
    return super.update(isFresh ? { ...org, _locked: org.locked } : org, props, specifier)
  }
}

export class OrgStoreLoader extends withServices(
  StoreLoader<OrgStore>,
  'organizationsService',
  'orgFeaturedItemStore',
  'orgMemberStore',
) {
  get = this._getter((access, id: number) => access(id, this.organizationsService.get_org, { org_id: id }))

  loadBySlug(slug: string): Promise<StoredOrg> {
    return this._load(this.organizationsService.get_org, { org_id: slug })
  }

  /** Members and featured items come with the organisation, and live in stores of their own. */
  override _processObject({ members, featured_items, ...org }: StoredOrg): StoredOrg {
    const ofOrg = <R extends object>(record: R) => ({ ...record, org_id: org.id })
    if (members) this.orgMemberStore.scopedByOrg(org).replace(members.map(ofOrg))
    if (featured_items) this.orgFeaturedItemStore.scopedByOrg(org).replace(featured_items.map(ofOrg))
    return org
  }

  /** Stores the answer to a change. One that had to be looked up brings members and featured items along. */
  keep(answer: StoredOrg): StoredOrg {
    return this.store.upsert(this._processObject(answer))
  }
}
