import { withServices } from '@/app/registry'
import type { Project, Role } from '@/services/records'
import { Matchers, Store, StoreLoader } from '@/store'

declare module '@/app/registry' {
  interface Services {
    roleStore: RoleStore
    roleStoreLoader: RoleStoreLoader
  }
}

type Owner = { id: number; type?: string }

/** Never kept on the device: what a role allows is always read from the server. */
export class RoleStore extends Store<Role, RoleStoreLoader> {
  override enableLocalStorage = false

  scopedByUser(): this {
    return this.scoped({ owner: Matchers.objMatch({ type: 'user' }) })
  }

  /** People and organisations are numbered apart: where the kind of owner is known, it counts too. */
  scopedByOrg({ id, type }: Owner): this {
    return this.scoped({ owner: Matchers.objMatch(type ? { id, type } : { id }) })
  }

  /** Those that people from outside may have. */
  scopedByOrgForGuest(org: Owner, project: Pick<Project, 'is_public'>): this {
    const roles = this.scopedByOrg(org)
    return project.is_public ? roles : roles.scoped({ is_authorized_as_guest: true })
  }
}

export class RoleStoreLoader extends withServices(
  StoreLoader<RoleStore>,
  'organizationsService',
  'projectsService',
  'userService',
) {
  loadAllForOrgOrUser(org?: Owner | null) {
    return !org || org.type === 'user'
      ? this._loadMany(this.userService.list_roles, {})
      : this._loadMany(this.organizationsService.list_roles, { org_id: org.id })
  }

  loadAllForProject({ id }: { id: number }) {
    return this._loadMany(this.projectsService.list_roles, { project_id: id })
  }
}
