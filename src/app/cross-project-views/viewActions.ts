import { write } from '@/app/common/records/write'
import { Injectable } from '@/app/registry'
import type { Send, SettingsOf } from '@/services/apiTypes'
import type { View } from '@/services/records'
import type { resources } from '@/services/resources'

declare module '@/app/registry' {
  interface Services {
    viewActions: ViewActions
  }
}

/** What can be changed of a saved view. `public` is what the answer calls `is_public`. */
type ViewChanges = Partial<
  Pick<View & { public: boolean; reset_position: boolean }, SettingsOf<typeof resources.views.update_view>>
>

/** Saves views. Nothing changes here before the server has agreed. */
export class ViewActions extends Injectable('cardsViewsViewUtils', 'viewsService', 'viewStore') {
  /** Saves a draft, or a copy of a view, as a new one. The draft itself stays. */
  createFromLocalView(name: string, view: Partial<View>, isPublic?: boolean): Promise<View> {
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
    return this.keep(request.post)
  }

  update(view: View, changes: ViewChanges): Promise<View> {
    const request = this.viewsService.update_view.prepare({
      ...this.settingsOf(view),
      ...changes,
      view_id: view.id,
    })
    return this.keep(request.put)
  }

  /** The view takes the place of `beforeView`; without one it goes to the end. */
  reorder(view: View, beforeView: Pick<View, 'id'> | null): Promise<void> {
    const request = this.viewsService.reorder_view.prepare({
      view_id: view.id,
      before_view_id: beforeView?.id ?? null,
    })
    const save = ({ position }: Pick<View, 'position'>) => {
      if (this.viewStore.exists(view.id)) this.viewStore.reorder(this.viewStore.get(view.id), position)
    }
    return write({ send: request.post, save })
  }

  makePublic(view: Pick<View, 'id'>): Promise<View> {
    const request = this.viewsService.update_view.prepare({
      view_id: view.id,
      public: true,
      reset_position: true,
    })
    return this.keep(request.put)
  }

  delete({ id }: Pick<View, 'id'>): Promise<void> {
    const save = () => void this.viewStore.removeAll({ id })
    return write({ send: this.viewsService.delete_view.prepare({ view_id: id }).delete, save })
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

  private keep(send: Send): Promise<View> {
    return write({ send, save: (answer: View) => this.viewStore.upsert(answer) })
  }
}
