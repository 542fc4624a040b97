import { write, type OnRefused } from '@/app/common/records/write'
import { Injectable } from '@/app/registry'
import type { Send } from '@/services/apiTypes'
import type { View } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    viewActions: ViewActions
  }
}

type OnView = (view: View) => void

/** What can be changed of a saved view. `public` is what the answer calls `is_public`. */
type ViewChanges = Partial<
  Pick<
    View,
    | 'name'
    | 'icon'
    | 'mode'
    | 'mode_options'
    | 'group_by'
    | 'filter'
    | 'filter_scopes'
    | 'include_archived'
    | 'include_descendants'
    | 'card_ref'
    | 'limit_to_ref'
    | 'group_type_id'
    | 'group_by_attribute_id'
  >
> & { public?: boolean; reset_position?: boolean }

/** Saves views. Nothing changes here before the server has agreed. */
export class ViewActions extends Injectable('cardsViewsViewUtils', 'viewsService', 'viewStore') {
  /** Saves a draft, or a copy of a view, as a new one. The draft itself stays. */
  createFromLocalView(
    name: string,
    view: Partial<View>,
    isPublic?: boolean,
    done?: OnView,
    failed?: OnRefused,
  ): void {
    const { project_id, org_id } = view
    const request = this.viewsService.create_view.prepare({
      ...this.settingsOf(view),
      name,
      public: !!isPublic,
      mode_options: this.cardsViewsViewUtils.buildCleanModeOptions(view.mode_options),
      limit_to_ref: true,
      ...(project_id && { project_id }),
      ...(org_id && { org_id }),
    })
    void this.keep(request.post, done, failed)
  }

  update(view: View, changes: ViewChanges, done?: OnView): Promise<View> {
    const request = this.viewsService.update_view.prepare({
      ...this.settingsOf(view),
      ...changes,
      view_id: view.id,
    })
    return this.keep(request.put, done)
  }

  /** The view takes the place of `beforeView`; without one it goes to the end. */
  reorder(view: View, beforeView: Pick<View, 'id'> | null, done?: () => void, failed?: OnRefused): void {
    const request = this.viewsService.reorder_view.prepare({
      view_id: view.id,
      before_view_id: beforeView?.id ?? null,
    })
    const save = ({ position }: Pick<View, 'position'>) => {
      if (this.viewStore.exists(view.id)) this.viewStore.reorder(this.viewStore.get(view.id), position)
    }
    void write({ send: request.post, save, done, failed })
  }

  makePublic(view: Pick<View, 'id'>, done?: OnView): void {
    const request = this.viewsService.update_view.prepare({
      view_id: view.id,
      public: true,
      reset_position: true,
    })
    void this.keep(request.put, done)
  }

  delete({ id }: Pick<View, 'id'>, done?: () => void): void {
    const save = () => void this.viewStore.removeAll({ id })
    void write({ send: this.viewsService.delete_view.prepare({ view_id: id }).delete, save, done })
  }

  private settingsOf(view: Partial<View>) {
    const { name, icon, mode, mode_options, filter, filter_scopes, include_archived, include_descendants } =
      view
    return {
      name,
      icon,
      mode,
      mode_options,
      filter,
      filter_scopes,
      include_archived,
      include_descendants,
      card_ref: view.card_ref ?? null,
      group_by: view.group_by ? this.cardsViewsViewUtils.getCleanGroupBySpecsFromView(view) : null,
    }
  }

  private keep(send: Send, done?: OnView, failed?: OnRefused): Promise<View> {
    return write({ send, save: (answer: View) => this.viewStore.upsert(answer), done, failed })
  }
}
