/*
 * Sends changes of saved views to the server and brings the answers into `viewStore`. Creating,
 * updating and publishing end in `keep`, which stores the answered view before the caller hears of
 * it; reordering and deleting adjust the store themselves. Requests that carry a view's settings
 * take them from `settingsOf`, so that they go out in one form.
 */
import { Injectable } from '@/app/registry'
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
export class ViewActions extends Injectable(
  'cardsViewsViewUtils',
  'swalService',
  'viewsService',
  'viewStore',
) {
  /** Saves a draft, or a copy of a view, as a new one. The draft itself stays. */
  createFromLocalView(name: string, view: View, isPublic: boolean, callback?: OnView): void {
    // The order of the spreads matters: name and mode options given here replace those from
    // `settingsOf`. The ids of project and organisation go along only if the view has them.
    const { project_id, org_id } = view
    this.viewsService.create_view
      .prepare({
        ...this.settingsOf(view),
        name,
        public: !!isPublic,
        mode_options: this.cardsViewsViewUtils.buildCleanModeOptions(view.mode_options),
        limit_to_ref: true,
        ...(project_id && { project_id }),
        ...(org_id && { org_id }),
      })
      .post(this.keep(callback))
  }

  update(view: View, changes: ViewChanges, callback?: OnView): void {
    // A change of the name alone still sends the other settings as the view has them now;
    // `changes` comes later and wins.
    this.viewsService.update_view
      .prepare({ ...this.settingsOf(view), ...changes, view_id: view.id })
      .put(this.keep(callback))
  }

  /** The view takes the place of `beforeView`; without one it goes to the end. */
  reorder(view: View, beforeView: Pick<View, 'id'> | null, callback?: () => void, failed?: () => void): void {
    this.viewsService.reorder_view.prepare({ view_id: view.id, before_view_id: beforeView?.id ?? null }).post(
      ({ position }: Pick<View, 'position'>) => {
        // The view may have left the store while the request was under way. The callback runs all
        // the same.
        if (this.viewStore.exists(view.id)) this.viewStore.reorder(this.viewStore.get(view.id), position)
        callback?.()
      },
      this.swalService.makeAutoHttpErrorHandler([400, 403], failed),
    )
  }

  /**
   * Needs no more than the id, so it sends no settings, unlike `update`.
   */
  makePublic(view: Pick<View, 'id'>, callback?: OnView): void {
    this.viewsService.update_view
      .prepare({ view_id: view.id, public: true, reset_position: true })
      .put(this.keep(callback))
  }

  delete({ id }: Pick<View, 'id'>, callback?: () => void): void {
    this.viewsService.delete_view.prepare({ view_id: id }).delete(() => {
      this.viewStore.removeAll({ id })
      callback?.()
    })
  }

  /**
   * Missing values become null, so that the request names them instead of leaving them out.
   */
  private settingsOf(view: View) {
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

  /**
   * The callback gets the view that the store returns, not the bare answer.
   */
  private keep(callback?: OnView): OnView {
    return (answer) => {
      const view = this.viewStore.upsert(answer)
      callback?.(view)
    }
  }
}
