/*
 * Keeps the people of workspaces, fills in ids where the server gives none, and loads the list of
 * one workspace. An owner whom the server does not list can be added as a made-up member with a
 * fixed id, and loading takes care to keep that record. Records of many workspaces lie together,
 * so most questions make sense only on a scope.
 */
import { withServices } from '@/app/registry'
import type { Id, Project, ProjectMember } from '@/services/records'
import { Matchers, silently, Store, StoreLoader } from '@/store'

/**
 * A fixed text for each workspace, such as 'project-owner-12', lets the loader name this record
 * without having it.
 */
const ownerId = (projectId: number) => `project-owner-${projectId}`

/** The server keeps no membership for the owner of a personal workspace. */
export const ownerAsMember = ({ id, created_by }: Project): ProjectMember => ({
  id: ownerId(id),
  project_id: id,
  permission: 5,
  user: created_by,
  is_org_member: true,
  is_org_owner: true,
})

/** The members of workspaces and, without `user`, the people invited to them. */
export class ProjectMemberStore extends Store<ProjectMember, ProjectMemberStoreLoader> {
  override typeName = 'projectMember'
  override indexProperties = ['project_id'] as const

  override format(member: ProjectMember): ProjectMember {
    // User 7 in workspace 12 becomes '12-7'. The loose comparison catches undefined as well as
    // null, but keeps an id of 0.
    return member.id == null ? { ...member, id: `${member.project_id}-${member.user?.id}` } : member
  }

  scopedByProject(project: { id: number } | number): this {
    return this.scoped({ project_id: typeof project === 'object' ? project.id : project })
  }

  /** Whether somebody from outside the approved domains is a member. */
  hasUnapproved(project: { id: number }): boolean {
    // Only an explicit false counts: invited people without `user`, and users without the flag, do
    // not.
    return !!this.scopedByProject(project)
      .query(({ user }) => user?.is_from_approved_domain === false)
      .first()
  }

  scopedByUsers(): this {
    return this.scoped({ user: Matchers.isTruthy })
  }

  /**
   * Searches the scope it is called on. On the whole store it may return a membership in some
   * other workspace.
   */
  getByUserId(userId: Id): ProjectMember | undefined {
    return this.query({ user: Matchers.objMatch({ id: userId }) }).first()
  }

  upsertManyForProject(project: { id: number }, members: readonly ProjectMember[]): ProjectMember[] {
    // `format` needs the workspace for the id, so it is added before the records go in.
    return this.upsertMany(members.map((member) => ({ ...member, project_id: project.id })))
  }

  upsertUserOrgOwner(project: Project): ProjectMember {
    // The id is the same each time, so a repeated call updates the record instead of adding
    // another.
    return this.upsert(ownerAsMember(project))
  }
}

export class ProjectMemberStoreLoader extends withServices(
  StoreLoader<ProjectMemberStore>,
  'project_membersService',
) {
  /** Those that the server no longer lists are gone. */
  loadForProject(projectId: number): Promise<ProjectMember[]> {
    const { store } = this
    return silently(async () => {
      const params = { project_id: projectId }
      const { data } = await this._request(this.project_membersService.list_members, params)
      return store.transaction(() => {
        const members = store.upsertManyForProject({ id: projectId }, data as ProjectMember[])
        // Has to follow the upsert, since it compares with the records as stored, ids included.
        // The owner's id is added because the server's list lacks that record, and it would be
        // removed on each load.
        store.scopedByProject(projectId).removeAllNotMatching([...members, { id: ownerId(projectId) }])
        return members
      })
    })
  }
}
