import { keepTrying } from '@/app/common/records/tryLater'
import { withServices, type Services } from '@/app/registry'
import { ApiFailure } from '@/services/apiTypes'
import type { BoardPayload, Card, GroupedProjects, Id, Org, Project } from '@/services/records'
import { isClosed, silently, StoreLoader, type LoadFailure } from '@/store'
import { forgetProject } from './offline/forgetProject'
import type { ProjectStore } from './projectStore'
import { sideLoad, sideLoadBoard } from './sideLoad'

/** What the dashboard lists. */
export interface UserProjects {
  /** Each organisation with its workspaces and teams. */
  organizations: [Org, ProjectStore, Services['teamStore']][]
  hasProjects: boolean
  /** Whether the user has a list of own workspaces at all, perhaps an empty one. */
  hasUserProjects: boolean
}

/** Brings workspaces from the server, and spreads what comes with them into the other stores. */
export class ProjectStoreLoader extends withServices(
  StoreLoader<ProjectStore>,
  'cardModelStore',
  'cardStore',
  'organizationsService',
  'orgStore',
  'projectMemberStore',
  'projectsService',
  'teamStore',
  'teamsService',
  'userService',
) {
  readonly sideLoad = sideLoad
  readonly sideLoadBoard = sideLoadBoard

  get = this._getter((access, id: number) => access(id, this.projectsService.get_project, { project_id: id }))

  /**
   * Loads a workspace by slug or id with all that its screens need, and the board to open: the top-level one, or the
   * card with the number `ref`. Where that card is a link, it leads to the workspace and board behind it. An answer that
   * nobody wants any more is not stored: it may be older than what has been loaded since.
   */
  loadBoard(key: Id, ref?: number | null, isWanted = () => true): Promise<OpenedBoard> {
    return silently(async () => {
      const { data } = await this._request(this.projectsService.get_board, { project_id: key, ref })
      if (!isWanted()) throw new ApiFailure(0)
      const answer = data as BoardPayload
      const link = answer.board?.is_link ? answer.board.link : null
      if (answer.board?.is_link && !link?.project_slug) throw new Error('The link leads to no board')
      if (link?.project_slug) return this.loadBoard(link.project_slug, link.ref, isWanted)
      const project = this.store.upsert(this.sideLoad(answer))
      return { project, board: this.sideLoadBoard(project) ?? project.top_level_card }
    })
  }

  /** The answer is the text of the guide alone. */
  loadGuide({ id }: Pick<Project, 'id'>): Promise<void> {
    return silently(async () => {
      const { data } = await this._request(this.projectsService.get_project_guide, { project_id: id })
      this.store.update({ id, guide: data as string })
    })
  }

  loadForOrg(org: { id: number }, withArchived = false, withTeamProjects = false) {
    const { list_all_projects, list_projects } = this.organizationsService
    const params = { org_id: org.id, with_archived: withArchived }
    const listed = this._loadMany(withTeamProjects ? list_all_projects : list_projects, params)
    return this.confirmOthers(
      listed,
      ({ is_template, owner, team }) =>
        !is_template && owner.type === 'org' && owner.id === org.id && (withTeamProjects || !team),
    )
  }

  loadForTeam(team: { id: number; owner: { id: number } }, withArchived = false) {
    const params = { org_id: team.owner.id, team_id: team.id, with_archived: withArchived }
    const listed = this._loadMany(this.teamsService.list_projects, params)
    return this.confirmOthers(listed, ({ is_template, team: held }) => !is_template && held?.id === team.id)
  }

  loadOrgTemplates(org: { id: number }) {
    const params = { org_id: org.id }
    const listed = this._loadMany(this.organizationsService.list_templates, params)
    return this.confirmOthers(listed, ({ is_template, owner }) => is_template && owner.id === org.id)
  }

  /** Loads the lists of the dashboard: all workspaces of the user, with their organisations and teams. */
  loadForUser(orgId: number | null): Promise<UserProjects> {
    return silently(async () => {
      const params = { with_empty_orgs: true, org_id: orgId }
      const { data } = await this._request(this.userService.list_projects_grouped, params)
      const answer = data as GroupedProjects
      const result = this.spread(answer)
      await this.storePins(answer.pins)
      // Some that have left the lists are still open to the user, as public ones are. The others go.
      for (const project of this.store.query({ dashboard_group: null })) void this.confirm(project)
      return result
    })
  }

  override _processObject(project: Project): Project {
    return this.sideLoad(project)
  }

  /** What a list brings along is announced once, not for each workspace. */
  override _processLoadManyResponse(projects: Project[]): Project[] {
    const { cardModelStore, cardStore, projectMemberStore, store } = this
    const keep = () => store.upsertMany(projects.map((project) => this.sideLoad(project)))
    return cardStore.transaction(() => cardModelStore.transaction(() => projectMemberStore.transaction(keep)))
  }

  /** What a list lacks may be archived, deleted or closed to the user now. */
  private async confirmOthers(
    listing: Promise<Project[]>,
    isOfList: (project: Project) => boolean,
  ): Promise<Project[]> {
    const listed = new Set((await listing).map(({ id }) => id))
    const isMissed = (project: Project) =>
      !project.is_archived && isOfList(project) && !listed.has(project.id)
    for (const project of this.store.query(isMissed)) void this.confirm(project)
    return listing
  }

  private async confirm(project: Project): Promise<void> {
    try {
      await this.get.load(project.id)
      // Meanwhile a list may have it again.
      if (project.dashboard_group === null) this.store.update(project, { dashboard_group: undefined })
    } catch (failure) {
      if (isClosed(failure as LoadFailure)) await forgetProject(project)
    }
  }

  private spread({ user, shared = [], orgs }: GroupedProjects): UserProjects {
    const { orgStore, store, teamStore } = this
    const projects = [
      ...inList(user ?? [], 'user'),
      ...inList(shared, 'shared'),
      ...orgs.flatMap(([org, ofOrg]) => inList(ofOrg, org.id)),
    ]
    orgStore.transaction(() => {
      orgStore.removeAllNotMatching(orgs.map(([org]) => org))
      orgStore.upsertMany(orgs.map(([org]) => org))
    })
    teamStore.upsertMany(orgs.flatMap(([, , teams]) => teams))
    store.transaction(() => {
      store.updateMany(store.scopedForUser().query().toArray(), { dashboard_group: null })
      this._processLoadManyResponse(projects)
    })
    return {
      organizations: orgs.map(([org]) => [
        org,
        store.scoped({ dashboard_group: org.id }),
        teamStore.scopedByOrg(org),
      ]),
      hasProjects: projects.length > 0,
      hasUserProjects: user !== undefined,
    }
  }

  /** A pin may stand for a workspace that is in none of the user's lists. It goes if that is closed to the user. */
  private async storePins(pins: Card[] = []): Promise<void> {
    const closed = new Set<number>()
    const ids = new Set(pins.map(({ project_id }) => project_id))
    const load = (id: number) =>
      this.get(id).catch((failure: LoadFailure) => {
        if (isClosed(failure)) closed.add(id)
        else void keepTrying(() => this.get(id))
      })
    await Promise.all([...ids].map(load))
    const { cardStore } = this
    const open = pins.filter(({ project_id }) => !closed.has(project_id))
    cardStore.transaction(() => {
      cardStore.updateMany(cardStore.query({ is_pinned: true }).toArray(), { is_pinned: false })
      cardStore.upsertMany(open.map((pin) => ({ ...pin, is_pinned: true })))
    })
  }
}

export interface OpenedBoard {
  project: Project
  board: Card
}

const inList = (projects: Project[], dashboard_group: Project['dashboard_group']): Project[] =>
  projects.map((project) => ({ ...project, dashboard_group }))
