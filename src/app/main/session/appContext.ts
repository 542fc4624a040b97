import { appEvents } from '@/app/common/appEvents'
import type { Loading } from '@/app/common/panels/useLoading'
import { keepTrying, tryLater } from '@/app/common/records/tryLater'
import { touch } from '@/app/live'
import { Injectable, type Services } from '@/app/registry'
import type { StoredOrg } from '@/app/org/orgStore'
import { placeName } from '@/app/org/placeName'
import type { StoredTeam } from '@/app/org/teamStore'
import type { Card, Id, Project } from '@/services/records'
import {
  isPassing,
  Matchers,
  nextTask,
  session,
  SharedRequests,
  type Filters,
  type LoadFailure,
} from '@/store'

declare module '@/app/registry' {
  interface Services {
    appContext: AppContext
  }
}
declare module '@/app/common/appEvents' {
  interface AppEvents {
    appContextUpdate: []
    recentlyOpenedBoardsUpdated: [boards: Card[]]
  }
}

type ProjectStore = Services['projectStore']
type Focus = 'private' | 'org' | null

/** An organisation, or one of its teams to which the user belongs, with its workspaces. */
export interface AppContextTeam {
  uuid: string
  name: string
  org: StoredOrg
  team?: StoredTeam
  /** Whether the user may create workspaces here. */
  canCreate: boolean
  store: ProjectStore
  /** Those of all teams as well; only for an organisation. */
  allProjectStore?: ProjectStore
}

const maxRecentBoards = 5
const active = { is_archived: false }
const Base = Injectable(
  'cardStore',
  'connectivity',
  'currentUser',
  'currentUserAppParams',
  'interfaceTheme',
  'orgStore',
  'projectStoreLoader',
  'teamStore',
  'viewStore',
  'viewStoreLoader',
)

/**
 * Which workspaces the screens show: all (no focus), those outside of organisations, or those of one
 * organisation. Its views are replaced with the focus: take the new ones after "appContextUpdate".
 */
export class AppContext extends Base {
  loaded = false
  /** The last refresh had to make do with what the stores hold. */
  failed = false
  focus: Focus = null
  /** The focused organisation; without a focus, the first of the user's. */
  org: StoredOrg | null = null
  organizations: [StoredOrg, ProjectStore][] = []
  teams: AppContextTeam[] = []
  recentlyOpenedBoards: Card[] = []
  refreshing?: Promise<void>
  private refreshes!: SharedRequests<void>
  private stopTrying = () => {}

  /** The workspaces of the focus. */
  projectStore!: ProjectStore
  projectStoreScope!: Filters<Project>
  projectsCount = 0
  userProjectStore!: ProjectStore
  sharedProjectStore!: ProjectStore
  globalViewStore!: Services['viewStore']
  pinnedCardStore!: Services['cardStore']

  constructor(...standIns: ConstructorParameters<typeof Base>) {
    super(...standIns)
    this.reset()
  }

  /** The state before the first refresh. */
  reset(): void {
    this.loaded = this.failed = false
    this.stopTrying()
    this.refreshing = undefined
    this.refreshes = new SharedRequests()
    this.recentlyOpenedBoards = []
    this.showAll()
  }

  /** For lists of the user's workspaces. */
  get loading(): Loading {
    const known = this.loaded ? 'loaded' : 'loading'
    return { state: this.failed ? 'failed' : known, load: () => this.refresh() }
  }

  /**
   * Brings the workspaces up to date. Without `reload` it is enough that this has happened before, or is under way:
   * otherwise, one that began before the last change is followed by another.
   */
  refresh(reload = true): Promise<void> {
    if (!reload && this.refreshing) return this.refreshing
    if (!reload && this.loaded) return Promise.resolve()
    const refreshing = this.refreshes.ask('', () => this.load())
    const end = () => {
      if (this.refreshing === refreshing) this.refreshing = undefined
    }
    void refreshing.then(end, end)
    return (this.refreshing = refreshing)
  }

  /** Nobody can work in an organisation that they have left. */
  refreshFocus(): void {
    const org = this.getUserOrgs().find(({ id }) => id === this.org?.id)
    if (this.focus === 'org' && org) this.setFocusAsOrg(org)
    else if (this.focus === 'private') this.setFocusAsPrivate()
    else this.unfocus()
  }

  getUserOrgs(): StoredOrg[] {
    const ids = Matchers.any(this.currentUser.orgs ?? [])
    return this.orgStore.query({ type: 'org', id: ids }).sortBy('name').toArray()
  }

  unfocus(): void {
    this.showAll()
    this.save()
  }

  setFocusAsPrivate(): void {
    this.focus = 'private'
    this.org = null
    this.organizations = []
    this.teams = []
    this.showProjects({ dashboard_group: Matchers.any(['user', 'shared']), ...active })
    this.showPersonalLists()
    this.showPins((card) =>
      [this.userProjectStore, this.sharedProjectStore].some((store) => store.exists(card.project_id)),
    )
    this.save()
  }

  setFocusAsOrg(org: StoredOrg): void {
    this.focus = 'org'
    this.org = org
    this.showProjects({ dashboard_group: org.id, ...active })
    this.organizations = [[org, this.projectStore]]
    this.globalViewStore = this.viewStore
      .scopedByGlobal()
      .scoped((view) => view.org_id === org.id || !!view._draft)
    const { projectStore } = this
    this.showPins((card) => projectStore.exists(card.project_id))
    this.listTeams()
    this.save()
  }

  /** Remembers the focus, if it has changed, and loads what it shows. */
  save(): void {
    const [kind, orgId] = this.savedFocus()
    if (kind === this.focus && (kind !== 'org' || orgId === this.org?.id)) return
    this.currentUserAppParams.note('appContextFocus', [
      this.focus,
      this.focus === 'org' ? this.org?.id : null,
    ])
    this.notify()
    void this.refresh()
  }

  notify(): void {
    touch(this)
    appEvents.emit('appContextUpdate')
    this.refreshRecentlyOpenedBoards()
  }

  /** Takes up the focus that the user had last, on whichever device. */
  restore(): void {
    const [kind, orgId] = this.savedFocus()
    const org = kind === 'org' ? this.orgStore.tryGet(orgId) : null
    this.focus = org ? 'org' : kind === 'private' ? kind : null
    this.org = org
    if (org) this.interfaceTheme.setPageColor(org.color)
  }

  refreshRecentlyOpenedBoards(): void {
    const boards = this.recentIds().map((id) => this.cardStore.tryGet(id))
    this.recentlyOpenedBoards = boards.filter((board) => {
      const project = board && this.projectStore.tryGet(board.project_id)
      return !!project && !project.is_template && !project.is_archived
    }) as Card[]
    appEvents.emit('recentlyOpenedBoardsUpdated', this.recentlyOpenedBoards)
  }

  addToRecentlyOpenedBoards(boards: Card | Card[]): void {
    const ids = [boards].flat().map(({ id }) => id)
    if (!ids.length) return
    const recent = [...new Set([...ids, ...this.recentIds()])].slice(0, maxRecentBoards)
    this.currentUserAppParams.note('recently_opened', recent)
    this.refreshRecentlyOpenedBoards()
  }

  private async load(): Promise<void> {
    const { number } = session
    await Promise.all([this.allProjects.whenRestored(), this.orgStore.whenRestored()])
    const { offline } = this.connectivity
    let failure: Pick<LoadFailure, 'status'> | undefined = offline ? { status: 0 } : undefined
    if (this.currentUser.isAuthenticated() && !offline) {
      void keepTrying(() => this.viewStoreLoader.loadGlobalViews())
      const [kind, orgId] = this.savedFocus()
      // What the stores hold will do when the server fails.
      await this.projectStoreLoader
        .loadForUser(kind === 'org' ? orgId : null)
        .catch((reason: LoadFailure) => (failure = reason))
      // Storing all workspaces and drawing the first screen, which waits for them, are each long enough for one task.
      if (!this.loaded) await nextTask()
    }
    if (number !== session.number) return
    if (!this.loaded || this.failed) this.restore()
    this.loaded = true
    this.failed = !!failure
    this.stopTrying()
    if (failure) this.stopTrying = tryLater(() => void this.refresh(), !isPassing(failure))
    // The organisation that the user had last may only be missing here.
    if (failure && !this.focus) this.showAll()
    else this.refreshFocus()
    this.notify()
  }

  private get allProjects(): ProjectStore {
    return this.projectStoreLoader.store
  }

  private savedFocus(): [Focus, number | null] {
    return this.currentUserAppParams.get('appContextFocus', [null, null])
  }

  private recentIds(): Id[] {
    return this.currentUserAppParams.get<Id[]>('recently_opened', [])
  }

  private showAll(): void {
    const orgs = this.getUserOrgs()
    this.focus = null
    this.org = orgs[0] ?? null
    this.organizations = orgs.map((org) => [org, this.allProjects.scoped({ dashboard_group: org.id })])
    this.showProjects({ dashboard_group: Matchers.notNull, ...active })
    this.showPersonalLists()
    this.showPins()
    this.listTeams()
  }

  private showProjects(scope: Filters<Project>): void {
    this.projectStoreScope = scope
    this.projectStore = this.allProjects.scoped(scope)
    this.projectsCount = this.projectStore.count()
  }

  private showPersonalLists(): void {
    this.userProjectStore = this.allProjects.scoped({ dashboard_group: 'user', ...active })
    this.sharedProjectStore = this.allProjects.scoped({ dashboard_group: 'shared', ...active })
    this.globalViewStore = this.viewStore.scopedByGlobal().scoped((view) => !view.org_id || !!view._draft)
  }

  private showPins(isInFocus: (card: Card) => boolean = () => true): void {
    this.pinnedCardStore = this.cardStore.scoped(
      (card) => card.is_pinned === true && card.is_archived === false && isInFocus(card),
    )
  }

  private listTeams(): void {
    this.teams = this.organizations.flatMap(([org, orgProjects]) => {
      const projects = orgProjects.scoped(active)
      const mayCreate = (isInCharge: boolean) =>
        !!this.currentUser.is_morvane_admin || (org.can_create_projects && !org.locked && isInCharge)
      const whole: AppContextTeam = {
        uuid: `org${org.id}`,
        name: org.name,
        org,
        canCreate: mayCreate(org.isManager),
        store: projects.scoped({ team: Matchers.isFalsy }),
        allProjectStore: projects,
      }
      const teams = this.teamStore.scopedByOrg(org).query({ isMember: true }).sortBy('name').toArray()
      return [
        whole,
        ...teams.map((team): AppContextTeam => ({
          uuid: `org${org.id}-team${team.id}`,
          name: placeName(org, team),
          org,
          team,
          canCreate: mayCreate(org.isAdmin || team.isManager),
          store: projects.scopedByTeam(team, org),
        })),
      ]
    })
  }
}
