/*
 * Sends creations, changes, moves and deletions of saved views to the server and brings the view
 * store in line with the answers. Requests go through `write`, which gets the call to send, a
 * `save` step for the store and, for changes and moves, a `lookUp` that reads the view back.
 * Creation uses `sendOnce` with a `find` that searches the server's list for the view being made.
 * Changes and moves also pass through `checkIfGone`, so that a view that has vanished leaves the
 * store as well.
 */
import { sendOnce, sendRemoval, type Creation } from '@/app/common/records/sendOnce'
import { atLeast, holds, ifChanged, quietly, write, type Write } from '@/app/common/records/write'
import { Injectable } from '@/app/registry'
import type { ApiFailure, SettingsOf } from '@/services/apiTypes'
import type { BoardPayload, View } from '@/services/records'
import type { resources } from '@/services/resources'
import { Matchers } from '@/store'

declare module '@/app/registry' {
  interface Services {
    viewActions: ViewActions
  }
}

/** What can be changed of a saved view. `public` is what the answer calls `is_public`. */
type ViewChanges = Partial<
  Pick<View & { public: boolean; reset_position: boolean }, SettingsOf<typeof resources.views.update_view>>
>

/** A view in the words of the request. */
const settingsOf = ({ is_public, ...view }: View) => ({ ...view, public: is_public })

/** Saves views. Nothing changes here before the server has agreed. */
export class ViewActions extends Injectable(
  'cardsViewsViewUtils',
  'projectsService',
  'viewsService',
  'viewStore',
) {
  /** Saves a draft, or a copy of a view, as a new one. The draft itself stays. */
  createFromLocalView(name: string, view: Partial<View>, isPublic?: boolean): Promise<View> {
    const { project_id, org_id } = view
    const settings = {
      name,
      public: !!isPublic,
      icon: view.icon,
      mode: view.mode,
      mode_options: this.cardsViewsViewUtils.buildCleanModeOptions(view.mode_options),
      group_by: view.group_by ? this.cardsViewsViewUtils.getCleanGroupBySpecsFromView(view) : null,
      filter: view.filter,
      filter_scopes: view.filter_scopes,
      include_archived: view.include_archived,
      include_descendants: view.include_descendants,
      card_ref: view.card_ref ?? null,
      limit_to_ref: true,
    }
    // An id that is missing stays out of the request, rather than going as null.
    const place = { ...(project_id && { project_id }), ...(org_id && { org_id }) }
    // The list where the new view would appear: the board's own, or that of the views that span
    // workspaces.
    const listed = (): Promise<View[]> =>
      project_id
        ? quietly<BoardPayload>(this.projectsService.get_board(project_id).get).then(
            ({ views }) => views ?? [],
          )
        : quietly(this.viewsService.list_global_views().get)
    const made = {
      ...settings,
      // An empty text and null both mean no filter here, so either fits the other.
      filter: (held?: string | null) => (held || null) === (view.filter || null),
      mode_options: atLeast(settings.mode_options),
    }
    // A view has to pass `isNew` as well as match the settings, since an older one may look just
    // the same.
    const find: Creation<View>['find'] = async (isNew) =>
      (await listed()).find((one) => isNew(one) && holds(settingsOf(one), made))
    const { post } = this.viewsService.create_view.prepare({ ...settings, ...place })
    const creation = { makes: 'view', of: project_id, known: this.viewStore.query(), find }
    return this.keep({ send: sendOnce(post, creation) })
  }

  /** Sends nothing else, so that two quick changes, or those of two people, don't undo each other. */
  update(view: Pick<View, 'id'>, changes: ViewChanges): Promise<View> {
    const { get_view, update_view } = this.viewsService
    // Views have no `reset_position` field, so it is blanked out of what the fetched view is
    // compared with.
    const lookUp = ifChanged<View>(
      get_view(view.id).get,
      { ...changes, reset_position: undefined },
      settingsOf,
    )
    const replaces = this.viewStore.tryGet(view.id) ?? undefined
    const saved = this.keep({
      send: update_view.prepare({ ...changes, view_id: view.id }).put,
      lookUp,
      replaces,
    })
    // Listens on the side: the caller still gets the failure from `saved`.
    this.checkIfGone(view, saved)
    return saved
  }

  /** The view takes the place of `beforeView`; without one it goes to the end. */
  reorder(view: View, beforeView: Pick<View, 'id' | 'position'> | null): Promise<void> {
    const request = this.viewsService.reorder_view.prepare({
      view_id: view.id,
      before_view_id: beforeView?.id ?? null,
    })
    const save = ({ position }: Pick<View, 'position'>) => {
      // The view may have left the store by the time the answer comes. `ViewStore.reorder` shifts
      // the neighbours by the position held, so it gets the stored record and not the `view`
      // passed in earlier.
      if (this.viewStore.exists(view.id)) this.viewStore.reorder(this.viewStore.get(view.id), position)
    }
    // For a move to the end the new number isn't known here, so a position other than the old one
    // counts.
    const position = beforeView?.position ?? Matchers.neq(view.position)
    const lookUp = ifChanged<View>(this.viewsService.get_view(view.id).get, { position })
    const moved = write({ send: request.post, lookUp, save })
    this.checkIfGone(view, moved)
    return moved
  }

  makePublic(view: Pick<View, 'id'>): Promise<View> {
    return this.update(view, { public: true, reset_position: true })
  }

  delete({ id }: Pick<View, 'id'>): Promise<void> {
    const save = () => void this.viewStore.removeAll({ id })
    return write({ send: sendRemoval(this.viewsService.delete_view(id).delete), save })
  }

  private checkIfGone({ id }: Pick<View, 'id'>, sent: Promise<unknown>): void {
    // When loading it again meets a 404 too, the loader removes the view from the store. Other
    // failures change nothing here.
    sent.catch(({ status }: ApiFailure) => void (status === 404 && this.viewStore.loader().get.load(id)))
  }

  private keep(steps: Write<View>): Promise<View> {
    return write<View>({ ...steps, save: (answer) => this.viewStore.upsert(answer) })
  }
}
