import { nextTick } from 'vue'
import { isDynamic } from '@/app/card-groups/dynamicGroup'
import { appEvents } from '@/app/common/appEvents'
import { tryLater } from '@/app/common/records/tryLater'
import { Injectable, type Services } from '@/app/registry'
import { isUngroupedVisible } from '@/app/view-modes/groups/useLevel'
import type { ApiFailure } from '@/services/apiTypes'
import type { Card, CardGroup } from '@/services/records'
import { isPassing } from '@/store'
import type { BoardScope } from './boardScope'

declare module '@/app/common/appEvents' {
  interface AppEvents {
    /** The board starts or stops showing archived cards. */
    projectArchivesToggled: []
    /** The board starts or stops showing the cards of the boards below it. */
    projectIncludeAllDescendantsToggled: []
  }
}

type CardStore = Services['cardStore']

/** Which cards the open board shows: its own or also those below, with or without the archived ones. */
export class BoardCards extends Injectable(
  'boardContext',
  'cardGroupStore',
  'cardGroupStoreLoader',
  'cardStore',
  'cardStoreLoader',
  'swalService',
) {
  areAllDescendantsIncluded(): boolean {
    return this.boardContext.isActive() && this.boardContext.top().includeAllDescendants
  }

  areArchivedIncluded(): boolean {
    return this.boardContext.isActive() && this.boardContext.top().includeArchived
  }

  /**
   * The cards of the board, or of one of its groups. Ask inside of computed values and templates: the answer is another
   * one when archived cards or descendants are included.
   */
  getCardStore(group?: CardGroup | null): CardStore {
    const scope = this.boardContext.top()
    if (!group) return this.cardsOf(scope)
    const { includeAllDescendants, includeArchived } = scope
    if (isDynamic(group)) {
      const cards = group.getCardStore(includeArchived, includeAllDescendants)
      if (cards) return cards
    }
    return this.cardsOf(scope).scoped({ groups: this.cardStore.matchGroup(group.id) })
  }

  cardsOf({ board, includeAllDescendants, includeArchived }: BoardScope): CardStore {
    return this.cardStore.scopedByParent(board, includeArchived ? undefined : false, includeAllDescendants)
  }

  /** Tells which cards of a board have a column, and a lane, on show: that of those without a group may be hidden. */
  listedOn(board: Card): (card: Card) => boolean {
    if (!this.boardContext.isActive()) return () => true
    const { board: open, groupBy, viewMode, viewModeOptions } = this.boardContext.top()
    if (board.id !== open.id || !groupBy || !viewMode?.groupable) return () => true
    const levels = groupBy.slice(0, viewMode.groupableTwice ? 2 : 1).map((level) => {
      const lists = Array.from(level.store.query(), (group) => this.getCardStore(group))
      const isWanted = !!viewModeOptions.get('showUngroupedCards')
      return isUngroupedVisible(level, isWanted) ? [level.ungroupedCardsStore, ...lists] : lists
    })
    return (card) => levels.every((lists) => lists.some((list) => list.match(card)))
  }

  /** `quietly`: whoever asks draws everything anew anyway. */
  toggleIncludeAllDescendants(enabled?: boolean, quietly = false): void {
    const scope = this.boardContext.top()
    const before = scope.includeAllDescendants
    scope.includeAllDescendants = enabled ?? !before
    if (scope.includeAllDescendants !== before && !quietly) {
      void this.announce('projectIncludeAllDescendantsToggled', this.cardStore)
    }
    this.boardContext.updateDraftView()
  }

  toggleIncludeArchived(enabled?: boolean, quietly = false): void {
    const scope = this.boardContext.top()
    const before = scope.includeArchived
    scope.includeArchived = enabled ?? !before
    if (scope.includeArchived && !scope.archivedLoaded) this.loadArchived()
    else if (scope.includeArchived !== before && !quietly) {
      void this.announce('projectArchivesToggled', this.cardGroupStore, this.cardStore)
    }
    // What the filter has found so far holds no archived cards.
    if (scope.includeArchived && !before) this.boardContext.refreshFilter()
    this.boardContext.updateDraftView()
  }

  /** Archived groups come first, so that their cards find a place. */
  loadArchived(callback?: () => void): void {
    if (!this.boardContext.isActive()) return
    const scope = this.boardContext.top()
    const load = async () => {
      for (const position of scope.groupBy ?? []) {
        const type = position.getGroupType(true)
        if (type) await this.cardGroupStoreLoader.loadAllArchivedOfType(type, scope.board)
      }
      await this.cardStoreLoader.loadAllArchivedCardsOf(scope.project, () => !scope.screen.ended)
      scope.archivedLoaded = true
    }
    const tell = this.swalService.makeAutoHttpErrorHandler([400, 403])
    const again = this.boardContext.guard(() => scope.includeArchived && this.loadArchived(callback))
    scope.showLoadingIndicator = true
    void load()
      .then(callback && this.boardContext.guard(callback), (failure: ApiFailure) => {
        if (isPassing(failure)) tryLater(again)
        else tell(failure)
      })
      .finally(() => (scope.showLoadingIndicator = false))
  }

  /** Once the change that led here is complete. */
  private async announce(
    event: 'projectArchivesToggled' | 'projectIncludeAllDescendantsToggled',
    ...stores: { broadcast(event: 'changed'): void }[]
  ): Promise<void> {
    const { screen } = this.boardContext.top()
    await nextTick()
    if (screen.ended) return
    for (const store of stores) store.broadcast('changed')
    appEvents.emit(event)
  }
}
