import type { ViewModeDescriptor } from '@/app/project-views/projectViewModes'
import { Injectable } from '@/app/registry'
import type { GroupBySpec, View } from '@/services/records'
import { isEqual } from '@/store'
import type { ViewModeOptions } from './boardScope'
import { mirrored, type Mirrored } from './ObservablePlainObject'

/** The view mode of the open board with its options, and how the board takes on the state of a view. */
export class BoardMode extends Injectable('boardContext', 'projectViewUtils', 'unsavedViewConflictDrop') {
  getViewMode(): ViewModeDescriptor | null {
    return this.boardContext.top().viewMode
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

  setViewMode(modeName: string): void {
    if (!this.boardContext.isActive()) return
    this.confirmLocalViewReset(modeName, (mode) => {
      this.boardContext.top().viewMode = mode
      const view = this.boardContext.getActiveView()
      this.boardContext.withoutDraft(() => {
        this.setViewModeOptions(view?.mode_options, mode)
        if (mode.groupable && !this.boardContext.getGroupBy())
          this.boardContext.setGroupBy(this.groupBySpecs(view))
        if (!mode.filterable) this.boardContext.resetFilters()
      })
      this.boardContext.updateDraftView()
    })
  }

  /** Runs `callback` with the mode, unless the user must first decide about an unsaved view. */
  confirmLocalViewReset(
    nextModeName: string,
    callback: (mode: ViewModeDescriptor) => void,
    draft: View | null = this.boardContext.getDraftView() ?? null,
  ): void {
    const { projectViewUtils } = this
    const next = projectViewUtils.getViewModeFromSpec(nextModeName)
    const mode = draft && projectViewUtils.getViewModeFromSpec(draft.mode)
    if (draft && mode?.confirmViewReset?.(draft))
      this.unsavedViewConflictDrop.toggle(next, draft, () => callback(next))
    else callback(next)
  }

  /** Whoever changes them changes the view. They are replaced with the view and the mode. */
  getViewModeOptions(): Mirrored<ViewModeOptions> {
    return this.boardContext.top().viewModeOptions
  }

  setViewModeOptions(options?: View['mode_options'] | null, mode = this.getViewMode()): void {
    const defaults = (mode?.options ?? []).filter(({ defaultValue }) => defaultValue !== undefined)
    const values = {
      ...Object.fromEntries(defaults.map(({ name, defaultValue }) => [name, defaultValue])),
      ...structuredClone(options),
    }
    this.boardContext.top().viewModeOptions = mirrored<ViewModeOptions>(
      values,
      this.boardContext.guard(() => this.boardContext.updateDraftView()),
    )
  }

  /** Brings the board into the state that the view describes. */
  showView(view: View): void {
    const scope = this.boardContext.top()
    const mode = this.projectViewUtils.getViewModeFromSpec(view.mode)
    const formerMode = scope.viewMode?.name
    scope.shownSettings = structuredClone(this.projectViewUtils.getPropsRelatedToContext(view))
    scope.viewMode = { ...mode, filterable: mode.filterable && !scope.shareMode }
    this.setViewModeOptions(view.mode_options)
    const regroups = mode.groupable && this.regroup(view)
    // Where the mode or the grouping is another one, everything is drawn anew in any case.
    const quietly = regroups || mode.name !== formerMode
    if (view.include_descendants || scope.includeAllDescendants) {
      this.boardContext.toggleIncludeAllDescendants(!!view.include_descendants, quietly)
    }
    if (view.include_archived || scope.includeArchived) {
      this.boardContext.toggleIncludeArchived(!!view.include_archived, quietly)
    }
    const { query } = this.boardContext.getSearch()
    if (view.filter && scope.viewMode.filterable) {
      if (view.filter !== query) this.boardContext.filter(view.filter)
    } else if (query) this.boardContext.resetFilters()
  }

  /** Answers whether the board is grouped by something else now. */
  private regroup(view: View): boolean {
    const specs = this.groupBySpecs(view)
    const groupBy = this.boardContext.getGroupBy()
    const current = this.projectViewUtils.buildCleanGroupBySpec(groupBy)
    if (isEqual(specs, current) && !groupBy?.some(({ isStandIn }) => isStandIn)) return false
    this.boardContext.setGroupBy(specs)
    return true
  }

  /** Older views name one group type or field. */
  private groupBySpecs(view: View | null): Partial<GroupBySpec> | readonly GroupBySpec[] {
    const { group_by, group_type_id, group_by_attribute_id } = view ?? {}
    if (group_by) return group_by
    if (group_type_id && this.boardContext.getGroupTypeStore().exists(group_type_id)) {
      return { type: 'group_type', id: group_type_id }
    }
    if (group_by_attribute_id && this.boardContext.getGroupableAttribute(group_by_attribute_id)) {
      return { type: 'attribute', id: group_by_attribute_id }
    }
    return { type: 'group_type' }
  }
}
