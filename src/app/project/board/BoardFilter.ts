import { announceHits } from '@/app/common/announce'
import { tryLater } from '@/app/common/records/tryLater'
import { _ } from '@/app/common/translation'
import { groupTerm, titleTerm } from '@/app/common/vql'
import { live, touch } from '@/app/live'
import { Injectable } from '@/app/registry'
import type { ApiFailure } from '@/services/apiTypes'
import type { Card, CardGroup, Id } from '@/services/records'
import { isPassing, RemoteStoreSearch } from '@/store'
import type { BoardScope } from './boardScope'
import { filterGroups, matchGroup } from './groupFilter'

/** The filter of the open board. The server finds the cards; here only their ids are looked up. */
export class BoardFilter extends Injectable(
  'boardContext',
  'cardActions',
  'cardGroupTypeStore',
  'connectivity',
  'projectsService',
) {
  /** Components that read it through `live` follow its text and its results. */
  getSearch(): RemoteStoreSearch<Card> {
    const scope = this.boardContext.top()
    return (scope.search ??= this.makeSearch(scope))
  }

  filter(query: string): void {
    if (!this.boardContext.isActive()) return
    const search = this.getSearch()
    const scope = this.boardContext.top()
    const isNew = query !== search.query
    const noteRunning = () => (scope.isSearching = search.isRunning())
    void search.set(query).then(() => {
      if (!noteRunning() && isNew && query && !scope.searchError) this.tellHits(scope)
    })
    noteRunning()
    touch(search)
  }

  filterByGroup({ type_id, title }: CardGroup): void {
    const type = this.cardGroupTypeStore.tryGet(type_id)
    this.filter(type ? groupTerm(type.name, title) : titleTerm(title))
  }

  resetFilters(): void {
    Object.assign(this.boardContext.top(), { searchError: null, searchFailed: false })
    this.getSearch().reset()
  }

  /** Asks the server again, for what has changed there. */
  refreshFilter(): void {
    if (this.boardContext.isActive() && this.isFiltering()) this.filter(this.query)
  }

  isFiltering(): boolean {
    const { shareMode, shareModeData } = this.boardContext.top()
    return shareMode ? !!shareModeData?.is_filtered : this.isSearchable() && this.query !== ''
  }

  /** Ask in a computed list rather than in each tile: all who ask are drawn again when an answer comes. */
  matchCard(card: Card): boolean {
    const { search } = this.boardContext.top()
    return !search || !this.isSearchable() || live(search).match(card)
  }

  /** Whether a group stays visible under the filter. */
  matchGroup(group: CardGroup): boolean {
    return !this.query || !this.isSearchable() || matchGroup(this.boardContext.top(), this.query, group)
  }

  /** Whether the empty groups of a position are to be hidden: 0 for columns, 1 for swimlanes. */
  isFilteringGroups(position = 0): boolean {
    const { shareMode, viewModeOptions } = this.boardContext.top()
    const hidesEmpty = !!viewModeOptions.get('hideEmptyGroups')
    if (shareMode) return this.isFiltering() && hidesEmpty
    return this.isFiltering() && (hidesEmpty || this.filterGroupsFromCurrentGroupBy()[position])
  }

  filterGroupsFromCurrentGroupBy(): boolean[] {
    return filterGroups(this.boardContext.top(), this.query)
  }

  /** A card may enter or leave what the filter finds; nobody but the server can tell. */
  refreshFilterAfterCardChange(card: Card): void {
    if (!this.boardContext.isActive() || !this.isFiltering()) return
    const search = this.getSearch()
    const results = search.results as Set<Id> | undefined
    if (!results) return
    // When it cannot be told, the card stays where it is. Answers that come after a newer filter change nothing.
    const keep = () => {}
    const apply = (matches: boolean) => {
      if (matches === results.has(card.id)) return
      if (matches) results.add(card.id)
      else results.delete(card.id)
      touch(search)
    }
    this.cardActions.matches(card, search.query, this.boardContext.areArchivedIncluded(), apply, keep)
  }

  private tellHits(scope: BoardScope): void {
    const cards = this.boardContext.cardsOf(scope).query()
    announceHits(cards.filter((card) => this.matchCard(card)).length)
  }

  private get query(): string {
    const { search } = this.boardContext.top()
    return search ? live(search).query : ''
  }

  private isSearchable(): boolean {
    return !this.connectivity.offline
  }

  private makeSearch(scope: BoardScope): RemoteStoreSearch<Card> {
    let foundFor = ''
    let stopTrying = () => {}
    const search: RemoteStoreSearch<Card> = new RemoteStoreSearch(async (query, isCurrent) => {
      stopTrying()
      const tell = (searchError: string | null, searchFailed = false) => {
        if (isCurrent()) Object.assign(scope, { searchError, searchFailed })
      }
      if (!query.trim() || !this.isSearchable()) {
        tell(null)
        return null
      }
      try {
        const ids = await this.findCards(scope, query)
        tell(null)
        if (isCurrent()) foundFor = query
        return ids
      } catch (reason) {
        const failure = reason as ApiFailure
        const hasFailed = isPassing(failure)
        tell(failure.data?.error ?? _('An error occured'), hasFailed)
        if (hasFailed && isCurrent()) stopTrying = tryLater(askAgain)
        // Words that are still being typed are refused as well: what was found before stays. A view comes with its own.
        const isTyped = !hasFailed && scope.shownSettings?.filter !== query
        return search.results && (isTyped || foundFor === query) ? [...search.results] : []
      }
    })
    const askAgain = this.boardContext.guard(() => this.refreshFilter())
    scope.screen.whenEnded(() => stopTrying())
    const updateDraft = this.boardContext.guard(() => this.boardContext.updateDraftView())
    search.on(() => {
      touch(search)
      if (scope.screen.ended) return
      if (search.query) scope.localData.update('q', search.query)
      else scope.localData.remove('q')
      // Otherwise this is the view's own filter, or the same one asked again.
      if (search.query !== (scope.activeView?.filter ?? '')) updateDraft()
    }, false)
    return search
  }

  private findCards({ project, includeArchived }: BoardScope, query: string): Promise<Id[]> {
    return new Promise((resolve, reject) => {
      this.projectsService.list_cards
        .prepare({ project_id: project.id, filter: query, with_archived: includeArchived, only_ids: true })
        .get<Id[]>(resolve, reject)
    })
  }
}
