import { BaseContext, type ContextEvents } from '@/app/cross-project-views/BaseContext'
import { fetchGroupSeeds, type GroupByGroups } from '@/app/cross-project-views/group-by/fetchGroupSeeds'
import type { GroupByChoice } from '@/app/cross-project-views/groupByList'
import { loadGroupsOf } from '@/app/cross-project-views/loadGroupsOf'
import { scopeInFocus } from '@/app/cross-project-views/scopes/filterScopes'
import { shownBy } from '@/app/cross-project-views/viewStore'
import { services } from '@/app/registry'
import type { Card, FilterScope, GroupBySpec, View } from '@/services/records'
import { isEqual, Matchers, session } from '@/store'

declare module '@/app/registry' {
  interface Services {
    globalSearchContext: GlobalSearchContext
  }
}

interface SearchEvents extends ContextEvents {
  searchStarted: [query: string]
  searchResolved: []
  searchRejected: []
}

type Scopes = FilterScope[] | null | undefined

const subjectOf = (query: string | null | undefined, scopes: Scopes) => ({
  query: query?.trim() ?? '',
  scopes: scopes ?? null,
})

interface Search {
  subject: ReturnType<typeof subjectOf>
  done?: Promise<void>
}

const specsOf = (view: View): GroupBySpec[] => services.cardsViewsViewUtils.getCleanGroupBySpecsFromView(view)

/**
 * What the search page shows. A view becomes the active one when its cards and groups have come. Searches and
 * changes of the view may overlap: one that a newer has overtaken stops at its next step, and leaves nothing behind.
 */
export class GlobalSearchContext extends BaseContext<SearchEvents> {
  declare readonly viewStore: NonNullable<BaseContext['viewStore']>
  groupByChoices: GroupByChoice[] = []
  groupByGroups: GroupByGroups = []
  /** Why the last search came to nothing. */
  failure?: unknown
  isSearching = false

  /** The newest search, answered or not. */
  private search?: Search
  private found: Card[] = []
  /** What `groupByGroups` are for. */
  private seededSpecs?: GroupBySpec[]

  constructor() {
    super(services.viewStore.scopedByGlobal())
    services.viewStore.on('removed', (view, reason) => {
      if (reason !== 'saveDraft' && this.isView(view)) this.reset()
    })
    // Of a saved view, what this device holds may be old.
    services.viewStore.on('updated', (view) => {
      const isShown = !view._draft && this.latestView?.id === view.id
      if (isShown && !isEqual(shownBy(view), shownBy(this.latestView!))) void this.setView({ ...view })
    })
    // Nobody is left to show it to.
    session.onEnd(() => this.forgetSearch())
  }

  override get defaultProps(): Partial<View> {
    return {
      mode: 'list',
      include_archived: true,
      mode_options: { showUngroupedCards: true },
      filter_scopes: [scopeInFocus()],
    }
  }

  isEnabled(): boolean {
    return services.router.currentRoute.value.name === 'search'
  }

  override reset(): void {
    this.forgetSearch()
    super.reset()
  }

  /** A new free draft in place of the old one. It is not shown yet. */
  startDraft(props: Partial<View>): View {
    const old = this.viewStore.tryGetDraftView()
    if (old) this.viewStore.remove(old, 'saveDraft')
    return this.viewStore.upsertDraftView({ ...this.defaultProps, ...props })
  }

  override async setView(view: View): Promise<void> {
    this.latestView = view
    if (!view.mode || view.mode === 'report') this.forgetSearch()
    else {
      if (!isEqual(subjectOf(view.filter, view.filter_scopes), this.search?.subject)) this.refreshCards()
      let search
      // A refresh may take the place of the search that is waited for.
      while (this.latestView === view && search !== this.search)
        await this.prepare(view, (search = this.search!))
    }
    if (this.latestView === view) void super.setView(view)
  }

  /** A kanban of one column is none: an ungrouped draft gets the context that most of its workspaces have. */
  selectMostUsedContext(view: View): void {
    if (view.group_by || !this.groupByChoices.length) return
    const isContext = ({ types }: GroupByChoice) => types.includes('context')
    const { type, id } = this.groupByChoices.reduce((held, choice) =>
      isContext(choice) && (choice.types.length > held.types.length || !isContext(held)) ? choice : held,
    )
    view.group_by = { type, id }
    if (this.viewStore.exists(view.id)) this.viewStore.update({ id: view.id, group_by: view.group_by })
  }

  /** Searches again for the newest view. */
  refreshCards(): void {
    const view = this.latestView
    if (view) void this.doSearch(view.filter, view.filter_scopes, specsOf(view))
  }

  /** The cards, or the groups to sort them into, could not be had. */
  get isIncomplete(): boolean {
    const lacksGroups = this.seededSpecs?.some(
      ({ type }, level) => type === 'name' && this.groupByGroups[level] === undefined,
    )
    return !!this.failure || !!lacksGroups
  }

  /** Searches again if need be. */
  catchUp(): void {
    if (this.isIncomplete) this.refreshCards()
  }

  /** Settles when the search is over, in whatever way. */
  doSearch(query: string | null | undefined, scopes: Scopes, specs: GroupBySpec[]): Promise<void> {
    const search: Search = { subject: subjectOf(query, scopes) }
    this.search = search
    return (search.done = this.run(search, specs))
  }

  fetchNameGroupByGroups(specs: GroupBySpec[], query: string, scopes: Scopes): Promise<GroupByGroups> {
    return fetchGroupSeeds(specs, { query, scopes, cards: this.found })
  }

  /** Waits for the cards of a view, and fetches its groups unless they came with them. */
  private async prepare(view: View, search: Search): Promise<void> {
    const isOvertaken = () => this.latestView !== view || this.search !== search
    await search.done
    if (isOvertaken() || !this.cardStore) return
    if (view._draft && view.mode === 'kanban' && this.activeView?.mode !== 'kanban')
      this.selectMostUsedContext(view)
    const specs = specsOf(view)
    if (isEqual(specs, this.seededSpecs)) return
    const seeds = await this.fetchNameGroupByGroups(specs, search.subject.query, search.subject.scopes)
    if (!isOvertaken()) this.setSeeds(specs, seeds)
  }

  private async run(search: Search, specs: GroupBySpec[]): Promise<void> {
    const { query, scopes } = search.subject
    const isOvertaken = () => this.search !== search
    if (!query) return this.finish(undefined)
    const { cardStore, cardsViewGroupByListGenerator } = services
    this.isSearching = true
    this.events.emit('searchStarted', query)
    try {
      const [cards, choices] = await Promise.all([
        cardStore.loader().search(query, scopes),
        cardsViewGroupByListGenerator.generateFromFilter(query, scopes),
      ])
      if (isOvertaken()) return
      const [seeds] = await Promise.all([
        fetchGroupSeeds(specs, { query, scopes, cards }),
        loadGroupsOf(cards),
      ])
      if (isOvertaken()) return
      this.groupByChoices = choices
      this.setSeeds(specs, seeds)
      this.finish(cards)
    } catch (failure) {
      if (!isOvertaken()) this.finish(undefined, failure)
    }
  }

  private finish(cards: Card[] | undefined, failure?: unknown): void {
    this.isSearching = false
    this.failure = failure
    this.found = cards ?? []
    this.setCardStore(cards && services.cardStore.scoped({ id: Matchers.any(cards.map(({ id }) => id)) }))
    this.events.emit(failure ? 'searchRejected' : 'searchResolved')
  }

  private setSeeds(specs: GroupBySpec[] | undefined, seeds: GroupByGroups): void {
    this.seededSpecs = specs
    this.groupByGroups = seeds
  }

  private forgetSearch(): void {
    this.search = this.failure = undefined
    this.isSearching = false
    this.found = []
    this.groupByChoices = []
    this.setSeeds(undefined, [])
  }
}
