import { positionAfterMove } from '@/app/common/records/positions'
import { _ } from '@/app/common/translation'
import { withServices } from '@/app/registry'
import type { Id, View } from '@/services/records'
import { isEqual, Matchers, silently, Store, StoreLoader, type LoadFailure } from '@/store'

/** What a view shows, without what it is called and whose it is. */
export const shownProps = [
  'filter',
  'filter_scopes',
  'mode',
  'mode_options',
  'group_by',
  'include_descendants',
  'include_archived',
] as const

export const shownBy = (view: View): Partial<View> =>
  Object.fromEntries(shownProps.map((name) => [name, view[name] ?? null]))

/**
 * Saved views, and drafts: what the user has changed in a view and not saved yet. Drafts stay on this device. Each
 * board has one for each saved view, and a free one; so have the views that span workspaces.
 */
export class ViewStore extends Store<View, ViewStoreLoader> {
  override typeName = 'view'
  override savesAtOnce = true

  /** Views that span workspaces. */
  scopedByGlobal(): this {
    return this.scoped({ project_id: Matchers.isUndefined })
  }

  scopedByProject(project: { id: number }): this {
    return this.scoped({ project_id: project.id })
  }

  isGlobalView(view: Pick<View, 'project_id'>): boolean {
    return view.project_id === undefined
  }

  isProjectView(view: Pick<View, 'project_id'>): boolean {
    return !!view.project_id
  }

  isDraftView(view: Pick<View, '_draft'>): boolean {
    return !!view._draft
  }

  /** Moves the view in its list, and the others out of its way. */
  reorder(view: View, position: number | null): void {
    if (position === view.position) return
    const siblings = this.root.query({ project_id: (id) => id === view.project_id })
    this.transaction(() => {
      for (const sibling of siblings) {
        if (sibling.id === view.id) continue
        const shifted = positionAfterMove(sibling.position, view.position, position)
        if (shifted !== sibling.position) this.update(sibling, { position: shifted })
      }
      this.update(view, { position: position as number })
    })
  }

  /** Somebody has saved the view of this draft since that was begun. */
  isOvertaken(draft: View): boolean {
    const saved = this.root.tryGet(draft.from_view_id)
    if (!saved || !draft._begun_from) return false
    return ![draft._begun_from, shownBy(draft)].some((known) => isEqual(known, shownBy(saved)))
  }

  /** The draft of a saved view, or the free one. */
  tryGetDraftView(fromView?: Pick<View, 'id'> | null): View | undefined {
    return this.drafts(fromView).at(0)
  }

  /** Changes the draft of a saved view, or the free one; makes it when there is none. */
  upsertDraftView(viewProps: Partial<View>, fromView?: Pick<View, 'id'> | null): View {
    const draft = this.tryGetDraftView(fromView)
    return this.transaction(() => {
      // A free draft is changed in place, that of a saved view replaced. The reason tells listeners that it isn't lost.
      const replaced = this.drafts(fromView).filter((other) => fromView || other !== draft)
      this.removeMany(replaced, 'saveDraft')
      const saved = fromView && this.root.tryGet(fromView.id)
      const { project_id, card_ref } = viewProps
      return this.upsert({
        _draft: true,
        is_public: false,
        icon: null,
        name: _('Unsaved view'),
        _begun_from: saved ? structuredClone(shownBy(saved)) : undefined,
        ...draft,
        ...viewProps,
        ...(fromView && { from_view_id: fromView.id }),
        // Told by its place, so that tabs keep one draft for each view, and never two under one id.
        id: draft?.id ?? `draft-${project_id ?? ''}-${card_ref ?? ''}-${fromView?.id ?? ''}`,
      })
    })
  }

  private drafts(fromView?: Pick<View, 'id'> | null): View[] {
    const isWanted = (id?: Id) => (fromView ? id === fromView.id : !id)
    return this.query({ _draft: true, from_view_id: isWanted }).toArray()
  }
}

export class ViewStoreLoader extends withServices(StoreLoader<ViewStore>, 'viewsService') {
  /** One that a colleague has deleted goes: with the push link down, nobody else tells of it. */
  get = this._getter((access, id: Id) => {
    const view = access(id, this.viewsService.get_view, { view_id: id })
    view.catch(({ status }: LoadFailure) => void (status === 404 && this.store.root.removeAll({ id })))
    return view
  })

  /** Those that the server no longer lists are gone: nothing else tells of them. */
  loadGlobalViews(): Promise<View[]> {
    return silently(async () => {
      const { store } = this
      await store.whenRestored()
      const held = store.scopedByGlobal().query({ _draft: Matchers.isFalsy }).toArray()
      const result = await this._loadMany(this.viewsService.list_global_views, {})
      const listed = new Set(result.map(({ id }) => id))
      store.removeMany(held.filter(({ id }) => !listed.has(id) && store.exists(id)))
      return result
    })
  }
}
