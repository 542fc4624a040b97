import { readLocal, writeLocal } from '@/app/common/browser/localValue'
import { Injectable, type Services } from '@/app/registry'
import type { ViewModeDescriptor } from '@/app/project-views/projectViewModes'
import { rootScreen } from '@/app/screen'
import type { Card, Project, View } from '@/services/records'
import { isEqual, Matchers, silently } from '@/store'
import type { BoardScope, LocalViewMemory } from './boardScope'
import type { BoardGroupBy, BoardSpec } from './BoardGroupBy'
import { mirrored, type Mirrored } from './ObservablePlainObject'

declare module '@/app/screen' {
  interface ScreenEvents {
    /** To the bar of a board, before another view takes the place of the active one. */
    viewLeft: []
  }
}

type ViewStore = Services['viewStore']

/**
 * Which view of the open board is active, and why:
 *
 * - A board opens with the view that its address names; else with the one that was active last in the workspace, if it
 *   is a view of this board; else with the first in the list; else with a draft.
 * - Where a saved view has a draft on this board, the draft takes its place.
 * - Every change of the grouping, the mode, its options, the filter or the cards included makes the active view a draft.
 *   Once all changes are taken back, the saved view is active again.
 * - Cards that another view leads to show in the free draft. The view that was left keeps its own draft meanwhile.
 * - Another view is activated by the user, by a step back or forward, or because the active one was deleted.
 * - When somebody saves the active view, the board follows, unless it shows a draft.
 *
 * Drafts stay with the board where they were made, until they are saved or discarded or the user takes up another view.
 * Those of dashboards outlast that, too.
 */
export class BoardViews extends Injectable(
  'boardContext',
  'cardGroupTypeStore',
  'cardsViewsViewUtils',
  'projectStoreLoader',
  'projectViewUtils',
  'viewAddress',
  'viewStore',
) {
  bind(scope: BoardScope): void {
    this.boardContext.push(scope)
    const { screen } = scope
    scope.localData = this.openMemory(scope)
    const view = this.viewToOpen()
    if (view) this.setActiveView(view, true)
    else this.setDefaultActiveView(true)
    if (scope.listenLocationChange) screen.whenEnded(this.viewAddress.follow(() => this.followAddress()))
    this.viewStore.onForScreen(screen, 'removed', () => this.replaceRemovedView())
    this.viewStore.onForScreen(screen, 'updated', (view) => this.followSavedView(view))
    this.cardGroupTypeStore.watchAllForScreen(screen, () => this.followGroupTypes(), false)
    this.boardContext.tellWatchers(scope)
  }

  // The active view

  getActiveView(): View | null {
    return this.boardContext.top().activeView
  }

  /** The views that the board lists; with `withoutBoardConstraint` all of the workspace. */
  getViewStore(withoutBoardConstraint = false): ViewStore {
    const views = this.viewStore.scopedByProject(this.boardContext.getProject())
    if (withoutBoardConstraint) return views
    return views.scoped((view) => this.isOfBoard(view) || (!view.limit_to_ref && !view._draft))
  }

  /** The draft of a saved view on this board, or the free one. */
  getDraftView(fromView?: View | null): View | undefined {
    return this.drafts.tryGetDraftView(fromView)
  }

  setActiveView(wanted: View, replaceHistory = false): void {
    this.activate(wanted, { replaceHistory })
  }

  /** The first view of the board's list; without one, a draft of what the board shows (at its start, of the defaults). */
  setDefaultActiveView(atInit = false): void {
    // While the server still makes the workspace, nobody knows its views.
    if (!this.boardContext.isActive() || this.boardContext.getProject().status) return
    const listed = this.getViewStore().query((view) => this.isOfBoard(view))
    const first = listed.sortBy(['position', 'is_public']).first()
    if (first) return this.setActiveView(first, true)
    const { projectViewUtils } = this
    const settings = atInit
      ? projectViewUtils.buildDefaultViewPropsFromBoardContext(this.boardContext)
      : projectViewUtils.buildViewPropsFromBoardContext(this.boardContext)
    const draft = this.drafts.upsertDraftView(settings)
    this.setActiveView(draft, true)
    // What the defaults stand for is known now.
    this.viewStore.update(draft, projectViewUtils.buildViewPropsFromBoardContext(this.boardContext))
  }

  /**
   * Shows what a figure or a form of the active view stands for, and leaves that view as it is. Those are of the whole
   * workspace: wherever the cards stand, they are in sight.
   */
  showFoundCards(filter: string): void {
    if (!this.boardContext.isActive()) return
    const { id, top_level_card } = this.boardContext.getProject()
    const drafts = this.draftsOf(top_level_card)
    const show = ({ name }: ViewModeDescriptor) => {
      const draft = drafts.upsertDraftView({
        project_id: id,
        card_ref: top_level_card.ref,
        mode: name,
        filter,
        group_by: null,
        mode_options: { showUngroupedCards: true, hideEmptyGroups: true },
        include_archived: false,
        include_descendants: true,
      })
      this.activate(draft, { keepsDraft: true })
    }
    this.boardContext.confirmLocalViewReset('kanban', show, drafts.tryGetDraftView() ?? null)
  }

  saveActiveDraft(): void {
    const { activeView } = this.boardContext.top()
    if (activeView?._draft && this.viewStore.exists(activeView.id)) this.viewStore.update(activeView)
  }

  updateDraftView(): void {
    if (!this.boardContext.isActive()) return
    const { activatingView, activeView, editable } = this.boardContext.top()
    if (activatingView || !editable) return
    const settings = this.projectViewUtils.buildViewPropsFromBoardContext(this.boardContext)
    const saved = activeView && this.viewStore.tryGet(activeView.from_view_id ?? activeView.id)
    if (saved && !saved._draft && this.cardsViewsViewUtils.showSame(settings, saved)) this.returnTo(saved)
    else if (activeView?._draft) this.viewStore.update(activeView, settings)
    else this.take(this.drafts.upsertDraftView(settings, activeView))
  }

  /** For changes that the user has not asked for. */
  withoutDraft(change: () => void): void {
    const scope = this.boardContext.top()
    const before = scope.activatingView
    scope.activatingView = true
    try {
      change()
    } finally {
      scope.activatingView = before
    }
  }

  // What is remembered on this device

  getLocalData(): Mirrored<LocalViewMemory>
  getLocalData<Key extends keyof LocalViewMemory>(
    key: Key,
    defaultValue?: LocalViewMemory[Key],
  ): LocalViewMemory[Key]
  getLocalData(key?: keyof LocalViewMemory, defaultValue?: unknown): unknown {
    const { localData } = this.boardContext.top()
    return key ? (localData.get(key) ?? defaultValue) : localData
  }

  private openMemory({ project, withLocalStorage }: BoardScope): Mirrored<LocalViewMemory> {
    if (!withLocalStorage) return mirrored({})
    const key = `view.${project.id}`
    return mirrored(readLocal<LocalViewMemory>(key, {}), (memory) => writeLocal(key, memory))
  }

  // How a view becomes active

  private activate(wanted: View, { replaceHistory = false, keepsDraft = false }): void {
    if (!this.boardContext.isActive()) return
    this.finishFilter(wanted)
    const view = (!wanted._draft && this.getDraftView(wanted)) || wanted
    const isOfProject = view.project_id === this.boardContext.getProject().id
    const reverted = keepsDraft || this.holdsWork() ? null : this.discardLeftDraft(view)
    if (isOfProject && this.isOfBoard(view)) {
      this.take(view, replaceHistory)
      return this.withoutDraft(() => this.boardContext.showView(view))
    }
    // The board stays until the other one arrives, if it does.
    if (reverted) this.withoutDraft(() => this.boardContext.showView(reverted))
    if (isOfProject) this.openBoardOf(view, replaceHistory)
    else this.openProjectOf(view)
  }

  /** What is still being typed, or looked up, belongs to the view that is left. */
  private finishFilter(next: View): void {
    const { activeView } = this.boardContext.top()
    if (!activeView || activeView.id === next.id || !this.viewStore.exists(activeView.id)) return
    rootScreen.broadcast('viewLeft')
    if (this.boardContext.getSearch().query !== (activeView.filter ?? '')) this.updateDraftView()
  }

  private isOfBoard({ card_ref }: View): boolean {
    return card_ref == null || card_ref === this.boardContext.getBoard().ref
  }

  /** Each board has drafts of its own, so that none takes the place of another or leads away from its board. */
  private draftsOf({ ref }: Pick<Card, 'ref'>): ViewStore {
    return this.getViewStore(true).scoped({ card_ref: Matchers.or(Matchers.isNull, ref) })
  }

  private get drafts(): ViewStore {
    return this.draftsOf(this.boardContext.getBoard())
  }

  private viewToOpen(): View | null {
    const views = this.getViewStore(true)
    const named = this.boardContext.top().listenLocationChange ? views.tryGet(this.viewAddress.read()) : null
    if (named) return named
    const last = views.tryGet(this.getLocalData('v'))
    return last && this.isOfBoard(last) ? last : null
  }

  private followAddress(): void {
    const active = this.getActiveView()
    const id = this.viewAddress.read()
    if (active && (id === undefined ? active._draft : id === active.id)) return
    const named = this.getViewStore(true).tryGet(id)
    // Who steps back may not mean to give up anything.
    if (named) this.activate(named, { replaceHistory: true, keepsDraft: true })
    else this.setDefaultActiveView()
  }

  /** Its page finds the view by the address, and drafts in what this device remembers. */
  private openBoardOf(view: View, replaceHistory: boolean): void {
    this.getLocalData().update('v', view.id)
    this.viewAddress.open(this.boardContext.getProject(), view, replaceHistory)
  }

  private openProjectOf(view: View): void {
    const open = this.boardContext.guard((project: Project) => this.viewAddress.open(project, view))
    void silently(() => this.projectStoreLoader.get(view.project_id!).then(open))
  }

  /** Makes active what the board shows already, or is about to. */
  private take(view: View, replaceHistory = false): void {
    this.boardContext.top().activeView = view
    this.getLocalData().update('v', view.id)
    this.viewAddress.write(view, replaceHistory)
  }

  /** A filter is soon typed again; a dashboard's charts aren't. */
  private holdsWork(): boolean {
    const left = this.getActiveView()
    return !!left && !!this.projectViewUtils.getViewModeFromSpec(left.mode).confirmViewReset?.(left)
  }

  /** Who leaves a changed view for another one gives the changes up. Free drafts stay. Answers the saved view. */
  private discardLeftDraft(next: View): View | null {
    const left = this.getActiveView()
    if (!left?._draft || left.id === next.id || !this.viewStore.exists(left.id)) return null
    const saved = this.viewStore.tryGet(left.from_view_id)
    if (!saved) return null
    this.boardContext.top().activeView = saved
    this.viewStore.remove(left)
    return saved
  }

  /** The last change has been taken back. */
  private returnTo(saved: View): void {
    if (!this.discardLeftDraft(saved)) return
    this.boardContext.top().shownSettings = structuredClone(
      this.projectViewUtils.getPropsRelatedToContext(saved),
    )
    this.take(saved, true)
  }

  // When others change or remove what the board stands on

  /** Whoever went on from the view's former state would undo, unseen, what somebody else has saved. */
  private followSavedView(view: View): void {
    const { activeView, shownSettings } = this.boardContext.top()
    if (view !== activeView || view._draft) return
    if (isEqual(this.projectViewUtils.getPropsRelatedToContext(view), shownSettings)) return
    this.withoutDraft(() => this.boardContext.showView(view))
  }

  private replaceRemovedView(): void {
    const scope = this.boardContext.top()
    const { activeView } = scope
    if (!activeView) return
    const held = this.viewStore.tryGet(activeView.id)
    // Views that the server lists anew are other objects.
    if (held) scope.activeView = held
    else {
      const saved = this.viewStore.tryGet(activeView.from_view_id)
      if (saved) this.setActiveView(saved, true)
      else this.setDefaultActiveView()
    }
  }

  /** A group type that is removed may come back: one can be switched off in a workspace, and on again. */
  private followGroupTypes(): void {
    const { boardContext, cardGroupTypeStore } = this
    const groupBy = boardContext.getGroupBy() ?? []
    const isGone = (position: BoardGroupBy) => {
      const type = position.getGroupType(true)
      return !!type && !cardGroupTypeStore.exists(type.id)
    }
    const isBack = ({ isStandIn, wanted }: BoardGroupBy) =>
      isStandIn &&
      (wanted!.id === undefined
        ? boardContext.getGroupTypeStore().count() > 0
        : cardGroupTypeStore.exists(wanted!.id))
    const specs = groupBy.map((position): BoardSpec => {
      if (isGone(position)) return { type: 'nothing', inPlaceOf: position.wanted }
      return isBack(position) ? position.wanted : position.given
    })
    if (groupBy.some(isGone)) this.withoutDraft(() => boardContext.setGroupBy(specs))
    else if (groupBy.some(isBack)) boardContext.setGroupBy(specs)
  }
}
