import { readLocal, writeLocal } from '@/app/common/browser/localValue'
import type { ViewModeDescriptor } from '@/app/project-views/projectViewModes'
import type { Services } from '@/app/registry'
import type { GroupBySpec, View } from '@/services/records'
import { isEqual, Matchers } from '@/store'
import { BoardFilter } from './BoardFilter'
import type { BoardScope, LocalViewMemory, ViewModeOptions } from './boardScope'
import type { GroupBy_DEPRECATED } from './GroupBy_DEPRECATED'
import { mirrored, type Mirrored } from './ObservablePlainObject'

declare module '@/app/registry' {
  interface Services {
    boardContext: BoardContext
  }
}

type ViewStore = Services['viewStore']

/**
 * The open board, for all who show or change it. Which view is active, and why:
 *
 * - A board opens with the view that its address names; else with the one that was active last in the workspace, if it
 *   is a view of this board; else with the first in the list; else with a draft.
 * - Where a saved view has a draft on this board, the draft takes its place.
 * - Every change of the grouping, the mode, its options, the filter or the cards included makes the active view a draft.
 * - Another view is activated by the user, by a step back or forward, or because the active one was deleted.
 *
 * Drafts stay with the board where they were made, until they are saved or discarded or the user takes up another view.
 */
export class BoardContext extends BoardFilter {
  bind(scope: BoardScope): void {
    this.push(scope)
    const { screen } = scope
    scope.localData = this.openMemory(scope)
    const view = this.viewToOpen()
    if (view) this.setActiveView(view, true)
    else this.setDefaultActiveView(true)
    if (scope.listenLocationChange) screen.whenEnded(this.viewAddress.follow(() => this.followAddress()))
    this.viewStore.onForScreen(screen, 'removed', () => this.replaceRemovedView())
    const leaveGroupTypes = () => this.withoutDraft(() => this.leaveRemovedGroupTypes())
    this.cardGroupTypeStore.watchAllForScreen(screen, leaveGroupTypes, false)
    this.tellWatchers(scope)
  }

  // The active view

  getActiveView(): View | null {
    return this.top().activeView
  }

  /** The views that the board lists; with `withoutBoardConstraint` all of the workspace. */
  getViewStore(withoutBoardConstraint = false): ViewStore {
    const views = this.viewStore.scopedByProject(this.getProject())
    if (withoutBoardConstraint) return views
    return views.scoped((view) => this.isOfBoard(view) || (!view.limit_to_ref && !view._draft))
  }

  /** The draft of a saved view on this board, or the free one. */
  getDraftView(fromView?: View | null): View | undefined {
    return this.drafts.tryGetDraftView(fromView)
  }

  setActiveView(wanted: View, replaceHistory = false): void {
    const view = (!wanted._draft && this.getDraftView(wanted)) || wanted
    if (view.project_id !== this.getProject().id) return void this.openProjectOf(view)
    if (!this.isOfBoard(view)) return this.openBoardOf(view, replaceHistory)
    // Who steps back may not mean to give up anything.
    if (!replaceHistory) this.discardLeftDraft(view)
    this.take(view, replaceHistory)
    this.withoutDraft(() => this.show(view))
  }

  /** The first view of the board's list; without one, a draft of what the board shows (at its start, of the defaults). */
  setDefaultActiveView(atInit = false): void {
    // While the server still makes the workspace, nobody knows its views.
    if (this.getProject().status) return
    const listed = this.getViewStore().query((view) => this.isOfBoard(view))
    const first = listed.sortBy(['position', 'is_public']).first()
    if (first) return this.setActiveView(first, true)
    const { projectViewUtils } = this
    const settings = atInit
      ? projectViewUtils.buildDefaultViewPropsFromBoardContext(this)
      : projectViewUtils.buildViewPropsFromBoardContext(this)
    const draft = this.drafts.upsertDraftView(settings)
    this.setActiveView(draft, true)
    // What the defaults stand for is known now.
    this.viewStore.update(draft, projectViewUtils.buildViewPropsFromBoardContext(this))
  }

  override updateDraftView(): void {
    const { activatingView, activeView, editable } = this.top()
    if (activatingView || !editable) return
    const settings = this.projectViewUtils.buildViewPropsFromBoardContext(this)
    if (activeView?._draft) this.viewStore.update(activeView, settings)
    else this.take(this.drafts.upsertDraftView(settings, activeView))
  }

  /** For changes that the user has not asked for. */
  withoutDraft(change: () => void): void {
    const scope = this.top()
    const before = scope.activatingView
    scope.activatingView = true
    try {
      change()
    } finally {
      scope.activatingView = before
    }
  }

  // The mode and its options

  getViewMode(): ViewModeDescriptor | null {
    return this.top().viewMode
  }

  isViewModeGroupable(): boolean {
    return !!this.getViewMode()?.groupable
  }

  isViewModeGroupableTwice(): boolean {
    return !!this.getViewMode()?.groupableTwice
  }

  isViewModeFilterable(): boolean {
    return !!this.getViewMode()?.filterable
  }

  /** `ignore`: the user has agreed to lose what an unsaved view holds. */
  setViewMode(modeName: string, ignore = false): void {
    this.confirmLocalViewReset(modeName, ignore, (mode) => {
      this.top().viewMode = mode
      const view = this.getActiveView()
      this.withoutDraft(() => {
        this.setViewModeOptions(view?.mode_options, mode)
        if (mode.groupable && !this.getGroupBy()) this.setGroupBy(this.groupBySpecs(view))
        if (!mode.filterable) this.resetFilters()
      })
      this.updateDraftView()
    })
  }

  /** Runs `callback` with the mode, unless the user must first decide about an unsaved view. */
  confirmLocalViewReset(
    nextModeName: string,
    ignore: boolean,
    callback: (mode: ViewModeDescriptor) => void,
  ): void {
    const { projectViewUtils } = this
    const next = projectViewUtils.getViewModeFromSpec(nextModeName)
    const draft = ignore ? undefined : this.getDraftView()
    const mode = draft && projectViewUtils.getViewModeFromSpec(draft.mode)
    if (mode?.confirmViewReset?.(draft!)) this.unsavedViewConflictDrop.toggle(next, this.top())
    else callback(next)
  }

  /** Whoever changes them changes the view. They are replaced with the view and the mode. */
  getViewModeOptions(): Mirrored<ViewModeOptions> {
    return this.top().viewModeOptions
  }

  setViewModeOptions(options?: View['mode_options'] | null, mode = this.getViewMode()): void {
    const defaults = (mode?.options ?? []).filter(({ defaultValue }) => defaultValue !== undefined)
    const values = {
      ...Object.fromEntries(defaults.map(({ name, defaultValue }) => [name, defaultValue])),
      ...structuredClone(options),
    }
    this.top().viewModeOptions = mirrored<ViewModeOptions>(values, () => this.updateDraftView())
  }

  // What is remembered on this device

  getLocalData(): Mirrored<LocalViewMemory>
  getLocalData<Key extends keyof LocalViewMemory>(
    key: Key,
    defaultValue?: LocalViewMemory[Key],
  ): LocalViewMemory[Key]
  getLocalData(key?: keyof LocalViewMemory, defaultValue?: unknown): unknown {
    const { localData } = this.top()
    return key ? (localData.get(key) ?? defaultValue) : localData
  }

  private openMemory({ project, withLocalStorage }: BoardScope): Mirrored<LocalViewMemory> {
    if (!withLocalStorage) return mirrored({})
    const key = `view.${project.id}`
    return mirrored(readLocal<LocalViewMemory>(key, {}), (memory) => writeLocal(key, memory))
  }

  // How a view becomes active

  private isOfBoard({ card_ref }: View): boolean {
    return card_ref == null || card_ref === this.getBoard().ref
  }

  /** Each board has drafts of its own, so that none takes the place of another or leads away from its board. */
  private get drafts(): ViewStore {
    return this.getViewStore(true).scoped({ card_ref: Matchers.or(Matchers.isNull, this.getBoard().ref) })
  }

  private viewToOpen(): View | null {
    const views = this.getViewStore(true)
    const named = this.top().listenLocationChange ? views.tryGet(this.viewAddress.read()) : null
    if (named) return named
    const last = views.tryGet(this.getLocalData('v'))
    return last && this.isOfBoard(last) ? last : null
  }

  private followAddress(): void {
    const active = this.getActiveView()
    const id = this.viewAddress.read()
    if (active && (id === undefined ? active._draft : id === active.id)) return
    const named = this.getViewStore(true).tryGet(id)
    if (named) this.setActiveView(named, true)
    else this.setDefaultActiveView()
  }

  /** Its page finds the view by the address, and drafts in what this device remembers. */
  private openBoardOf(view: View, replaceHistory: boolean): void {
    this.getLocalData().update('v', view.id)
    this.viewAddress.open(this.getProject(), view, replaceHistory)
  }

  private async openProjectOf(view: View): Promise<void> {
    const project = await this.projectStoreLoader.get(view.project_id!).catch(() => null)
    if (project) this.viewAddress.open(project, view)
  }

  /** Makes active what the board shows already, or is about to. */
  private take(view: View, replaceHistory = false): void {
    this.top().activeView = view
    this.getLocalData().update('v', view.id)
    this.viewAddress.write(view, replaceHistory)
  }

  /** Who leaves a changed view for another one gives the changes up. Free drafts stay. */
  private discardLeftDraft(next: View): void {
    const left = this.getActiveView()
    if (!left?._draft || !left.from_view_id || left.id === next.id) return
    if (this.viewStore.exists(left.id) && this.viewStore.exists(left.from_view_id))
      this.viewStore.remove(left)
  }

  /** Brings the board into the state that the view describes. */
  private show(view: View): void {
    const scope = this.top()
    const mode = this.projectViewUtils.getViewModeFromSpec(view.mode)
    const formerMode = scope.viewMode?.name
    scope.viewMode = { ...mode, filterable: mode.filterable && !scope.shareMode }
    this.setViewModeOptions(view.mode_options)
    const regroups = mode.groupable && this.regroup(view)
    // Where the mode or the grouping is another one, everything is drawn anew in any case.
    const quietly = regroups || mode.name !== formerMode
    if (view.include_descendants || scope.includeAllDescendants) {
      this.toggleIncludeAllDescendants(!!view.include_descendants, quietly)
    }
    if (view.include_archived || scope.includeArchived) {
      this.toggleIncludeArchived(!!view.include_archived, quietly)
    }
    const { query } = this.getSearch()
    if (view.filter && scope.viewMode.filterable) {
      if (view.filter !== query) this.filter(view.filter)
    } else if (query) this.resetFilters()
  }

  /** Answers whether the board is grouped by something else now. */
  private regroup(view: View): boolean {
    const specs = this.groupBySpecs(view)
    const current = this.projectViewUtils.buildCleanGroupBySpec(this.getGroupBy())
    if (isEqual(specs, current)) return false
    this.setGroupBy(specs)
    return true
  }

  /** Older views name one group type or field. */
  private groupBySpecs(view: View | null): Partial<GroupBySpec> | readonly GroupBySpec[] {
    const { group_by, group_type_id, group_by_attribute_id } = view ?? {}
    if (group_by) return group_by
    if (group_type_id && this.getGroupTypeStore().exists(group_type_id)) {
      return { type: 'group_type', id: group_type_id }
    }
    if (group_by_attribute_id && this.getGroupableAttribute(group_by_attribute_id)) {
      return { type: 'attribute', id: group_by_attribute_id }
    }
    return { type: 'group_type' }
  }

  // When what the board stands on goes away

  private replaceRemovedView(): void {
    const scope = this.top()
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

  private leaveRemovedGroupTypes(): void {
    const isGone = (position?: GroupBy_DEPRECATED) => {
      const type = position?.getGroupType(true)
      return !!type && !this.cardGroupTypeStore.exists(type.id)
    }
    if (isGone(this.getFirstGroupBy())) this.setFirstGroupBy(null)
    if (isGone(this.getSecondGroupBy())) this.setSecondGroupBy(null)
  }
}
