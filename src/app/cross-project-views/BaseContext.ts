import { services, type Services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { FilterScope, GroupBySpec, Id, View } from '@/services/records'
import { Emitter, isEqual, type Off } from '@/store'
import type { ModeOptions } from './modes/cardsViewModes'
import { shownProps } from './viewStore'

export interface ContextEvents {
  activeViewChanged: []
  cardStoreChanged: []
}

/**
 * One place that shows a view across workspaces. Every change made there becomes a draft, or a new record where there
 * is no store for drafts. The views that it holds are copies, and never change.
 */
export class BaseContext<Events extends ContextEvents & Record<keyof Events, unknown[]> = ContextEvents> {
  activeView: View | null = null
  /** The newest one asked for, which may still wait for its cards. Changes build on this one. */
  latestView: View | null = null
  cardStore?: Services['cardStore']
  protected readonly events = new Emitter<Events>()

  constructor(readonly viewStore?: Services['viewStore']) {}

  /** Of a view that begins with nothing. */
  get defaultProps(): Partial<View> {
    return {}
  }

  getView(): View | null {
    return this.activeView
  }

  getActiveView(): View | null {
    return this.activeView
  }

  isActive(): boolean {
    return !!this.activeView
  }

  isView(view: Pick<View, 'id'>): boolean {
    return !!this.activeView && this.activeView.id === view.id
  }

  isDraftView(): boolean {
    return !!this.viewStore && !!this.activeView?._draft
  }

  viewEquals(props: Partial<View>): boolean {
    const view = this.latestView
    return !!view && Object.entries(props).every(([name, value]) => isEqual(view[name as keyof View], value))
  }

  /** Those who first fetch what the view needs set `latestView` at once, and call this at the end. */
  setView(view: View): void | Promise<void> {
    this.activeView = this.latestView = view
    this.trigger('activeViewChanged')
  }

  /**
   * An id that names no view leads to the free draft. The changes of a dashboard are taken up again, as on boards, unless
   * the user comes from them.
   */
  setViewFromId(id: Id): void {
    const { latestView, viewStore } = this
    if (!viewStore) return
    const saved = viewStore.tryGet(id)
    const changed = saved && viewStore.tryGetDraftView(saved)
    const isTakenUp = changed?.mode === 'report' && changed.id !== latestView?.id
    const view =
      (isTakenUp ? changed : saved) ??
      viewStore.tryGetDraftView() ??
      viewStore.upsertDraftView(this.defaultProps)
    void this.setView({ ...view })
  }

  reset(): void {
    this.activeView = this.latestView = null
    this.setCardStore(undefined)
    this.trigger('activeViewChanged')
  }

  updateView(changes: Partial<View>): void {
    const { latestView: view, viewStore, defaultProps } = this
    const props = { ...changes }
    // The options of one mode mean nothing to another.
    if (!view || (props.mode && props.mode !== view.mode)) {
      props.mode_options = { ...defaultProps.mode_options, ...props.mode_options }
    }
    if (this.viewEquals(props)) return

    const kept = view && Object.fromEntries(shownProps.map((name) => [name, view[name]]))
    const next = { ...(kept ?? defaultProps), ...props } as View
    if (!viewStore) return void this.setView(next)
    const savedId = view?._draft ? view.from_view_id : view?.id
    const draft = viewStore.upsertDraftView(next, savedId ? { id: savedId } : null)
    const saved = viewStore.tryGet(savedId)
    if (!saved || !services.cardsViewsViewUtils.showSame(draft, saved)) return void this.setView({ ...draft })
    // Nothing is left to save.
    viewStore.remove(draft, 'saveDraft')
    void this.setView({ ...saved })
  }

  setViewMode({ name }: { name: string }): void {
    this.updateView({ mode: name })
  }

  setFilter(filter: string | null): void {
    this.updateView({ filter })
  }

  setFilterScopes(filter_scopes: FilterScope[] | null): void {
    this.updateView({ filter_scopes })
  }

  setGroupBy(group_by: GroupBySpec[]): void {
    this.updateView({ group_by })
  }

  setOptions(mode_options: ModeOptions): void {
    this.updateView({ mode_options })
  }

  getCardStore(): Services['cardStore'] | undefined {
    return this.cardStore
  }

  setCardStore(store: Services['cardStore'] | undefined): void {
    this.cardStore = store
    this.trigger('cardStoreChanged')
  }

  on<Name extends keyof Events>(name: Name, listener: (...args: Events[Name]) => void): Off {
    return this.events.on(name, listener)
  }

  /** The listener runs in the screen's next update, until the screen ends. */
  onForScreen<Name extends keyof Events>(
    screen: Screen,
    name: Name,
    listener: (...args: Events[Name]) => void,
  ): Off {
    const off = this.on(name, (...args) => screen.nextUpdate(() => listener(...args)))
    screen.whenEnded(off)
    return off
  }

  private trigger(name: keyof ContextEvents): void {
    ;(this.events as Emitter<ContextEvents>).emit(name)
  }
}
