import { withServices } from '@/app/registry'
import type { Card, CardModel, GroupedProjects, Project } from '@/services/records'
import {
  Matchers,
  Store,
  StoreLoader,
  StoreNotFoundError,
  tell,
  type OnLoaded,
  type OnLoadFailure,
} from '@/store'
import { getAsModel, getOwnerModel } from './baseModels'

export class ProjectStore extends withServices(Store<Project, ProjectStoreLoader>, 'cardStore') {
  override typeName = 'project'

  /** The workspaces of a team or, with `team` false, those of the organisation without one. */
  scopedByTeam(team: { id: number; owner: { id: number } } | false, org?: { id: number }): this {
    const ownerId = org?.id ?? (team ? team.owner.id : undefined)
    return this.scoped(
      (project) =>
        project.owner.type === 'org' &&
        project.owner.id === ownerId &&
        (team ? project.team?.id === team.id : !project.team),
    )
  }

  /** `forCardMirror` means, for a card that only shows another one, the workspace of that other card. */
  getForCard(card: Card, forCardMirror = false): Project {
    if (!forCardMirror || !this.cardStore.isMirror(card)) return this.get(card.project_id)
    return this.get(card.link?.project_id ?? this.cardStore.get(card.link?.id ?? card.link_id).project_id)
  }

  tryGetForCard(card: Card, forCardMirror?: boolean): Project | null {
    try {
      return this.getForCard(card, forCardMirror)
    } catch (error) {
      if (error instanceof StoreNotFoundError) return null
      throw error
    }
  }

  readonly getAsModel = getAsModel
  readonly getOwnerModel = getOwnerModel

  getBaseModels(project: Project): CardModel[] {
    const model = getAsModel(project)
    return project.use_org_attributes ? [model, getOwnerModel(project)] : [model]
  }
}

export class ProjectStoreLoader extends withServices(
  StoreLoader<ProjectStore>,
  'cardModelStore',
  'cardStore',
  'orgStore',
  'projectsService',
  'teamStore',
  'userService',
) {
  get = this._getter((access, id: number, callback?: OnLoaded<Project>, errorCallback?: OnLoadFailure) =>
    access(id, this.projectsService.get_project, { project_id: id }, callback, errorCallback),
  )

  /** Puts what a workspace carries into the stores where it belongs, and answers the workspace as it is to be stored. */
  sideLoad(project: Project): Project {
    const stored = { ...project, top_level_card: this.cardStore.upsert(project.top_level_card) }
    // Short forms come without fields.
    if ('attributes' in project) this.cardModelStore.upsertMany(this.store.getBaseModels(stored))
    return stored
  }

  override _processObject(project: Project): Project {
    return this.sideLoad(project)
  }

  /** The answer is the text of the guide alone. */
  async loadGuide(project: Pick<Project, 'id'>): Promise<void> {
    const { data } = await this._request(this.projectsService.get_project_guide, { project_id: project.id })
    this.store.update({ id: project.id, guide: data as string })
  }

  /** Loads the lists of the dashboard: all workspaces of the user, with their organisations and teams. */
  loadForUser(
    orgId: number | null,
    callback?: OnLoaded<GroupedProjects>,
    errorCallback?: OnLoadFailure,
  ): Promise<GroupedProjects> {
    const load = async () => {
      const params = { with_empty_orgs: true, org_id: orgId }
      const response = await this._request(this.userService.list_projects_grouped, params)
      const result = response.data as GroupedProjects
      this.spread(result)
      await this.loadMissing(result.pins)
      return { result, response }
    }
    return tell(load(), callback, errorCallback)
  }

  private spread({ pins = [], user = [], shared = [], orgs }: GroupedProjects): void {
    const { cardStore, orgStore, store, teamStore } = this
    const projects = [
      ...inGroup(user, 'user'),
      ...inGroup(shared, 'shared'),
      ...orgs.flatMap(([org, projects]) => inGroup(projects, org.id)),
    ]
    orgStore.transaction(() => {
      orgStore.removeAllNotMatching(orgs.map(([org]) => org))
      orgStore.upsertMany(orgs.map(([org]) => org))
    })
    teamStore.upsertMany(orgs.flatMap(([, , teams]) => teams))
    store.transaction(() => {
      store.updateMany(store.query({ dashboard_group: Matchers.notNull }).toArray(), {
        dashboard_group: null,
      })
      store.upsertMany(projects.map((project) => this._processObject(project)))
    })
    cardStore.transaction(() => {
      cardStore.updateMany(cardStore.query({ is_pinned: true }).toArray(), { is_pinned: false })
      cardStore.upsertMany(pins.map((pin) => ({ ...pin, is_pinned: true })))
    })
  }

  /** A pin may stand for a workspace that is in none of the user's lists. */
  private async loadMissing(pins: Card[] = []): Promise<void> {
    const ids = new Set(pins.map(({ project_id }) => project_id))
    await Promise.allSettled([...ids].map((id) => this.get(id)))
  }
}

const inGroup = (projects: Project[], dashboard_group: Project['dashboard_group']): Project[] =>
  projects.map((project) => ({ ...project, dashboard_group }))
