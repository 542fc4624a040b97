/*
 * Keeps saved views and loads them through `viewsService`, either one by id or the global ones
 * together. The loader hands the service's requests to the helpers it inherits from `StoreLoader`.
 */
import { withServices } from '@/app/registry'
import type { Id, View } from '@/services/records'
import { Matchers, Store, StoreLoader, type OnLoaded, type OnLoadFailure } from '@/store'

export class ViewStore extends Store<View, ViewStoreLoader> {
  override typeName = 'view'

  /** Views that span workspaces. */
  scopedByGlobal(): this {
    // A view counts as global when its `project_id` is null.
    return this.scoped({ project_id: Matchers.isNull })
  }
}

export class ViewStoreLoader extends withServices(StoreLoader<ViewStore>, 'viewsService') {
  get = this._getter((access, id: Id, callback?: OnLoaded<View>, errorCallback?: OnLoadFailure) =>
    access(id, this.viewsService.get_view, { view_id: id }, callback, errorCallback),
  )

  loadGlobalViews(callback?: OnLoaded<View[]>, errorCallback?: OnLoadFailure): Promise<View[]> {
    return this._loadMany(this.viewsService.list_global_views, {}, callback, errorCallback)
  }
}
