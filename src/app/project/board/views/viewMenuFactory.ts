/*
 * Builds the menu of a view, and leaves the items of a draft to `draftItems`. For a saved view
 * `getItems` puts together name, icon, copy and delete; if its project is found, the items for
 * boards and for sharing come in between. Rights are asked in `enabled` callbacks, not when the
 * list is made. Changes go through `viewActions`, and the menu watches the view to follow them.
 */
import { combinedWatch, type MenuItemSpec, type MenuSpec, type MenuWatch } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { SharingEditorMenu } from '@/app/project/sharing'
import { Injectable } from '@/app/registry'
import type { Id, Project, View } from '@/services/records'
import { draftItems } from './draftItems'
import { saveCopy, showerOf } from './viewSteps'

declare module '@/app/registry' {
  interface Services {
    viewMenuFactory: ViewMenuFactory
  }
}

/** The menu of one view, saved or not, of a board or across workspaces. */
export class ViewMenuFactory extends Injectable(
  'boardContext',
  'cardGroupTypeStore',
  'cardModelStore',
  'projectExportModal',
  'projectStore',
  'projectViewUtils',
  'rolePermissions',
  'swalService',
  'viewActions',
  'viewStore',
) {
  /**
   * Draft or saved is decided when the inner function of `config` runs, not when `get` is called.
   * The title, by contrast, is chosen here and now.
   */
  get(view: View) {
    return {
      config: () => () => (view._draft ? draftItems(view) : this.getItems(view)),
      options: {
        watch: this.watch(view),
        title: view._draft ? undefined : () => _('Edit {title}', { title: view.name }),
      },
    } satisfies MenuSpec
  }

  /** What becomes of a draft depends on the other views. */
  watch(view: View): MenuWatch {
    return combinedWatch(view._draft ? this.viewStore : view)
  }

  getItems(view: View): MenuItemSpec[] {
    const { viewActions } = this
    // `undefined` if the view has no project that the store knows. Such a view gets no board or
    // sharing items, and if it is public, it cannot be deleted from here.
    const project = this.projectStore.tryGet(view.project_id)
    return [
      { desc: _('This view is available for every member of the workspace'), enabled: () => view.is_public },
      { subheader: _('Name') },
      {
        input: true,
        label: _('Name'),
        defaultValue: view.name,
        focusOnLoad: true,
        selectOnLoad: true,
        submitOnBlur: true,
        keptAs: `view-${view.id}`,
        submit: (name: string) => viewActions.update(view, { name }),
      },
      { subheader: _('Icon') },
      {
        iconpicker: true,
        maxIcons: 7,
        emptyIcon: true,
        extended: true,
        noCloseAfterAction: true,
        getValue: () => view.icon,
        // Picking the icon that is already set writes nothing.
        action: (_event, icon) => icon !== view.icon && viewActions.update(view, { icon }),
      },
      ...(project ? [...this.boardItems(view), '--' as const, ...this.sharingItems(view, project)] : []),
      {
        label: _('Duplicate as private view'),
        icon: 'clone',
        action: () => saveCopy(view, { name: view.name, done: showerOf(view) }),
      },
      {
        label: _('Delete'),
        icon: 'trash',
        classes: 'danger',
        // A private view needs no right to be deleted. A public one needs a known project and the
        // right to manage its views.
        enabled: () => !view.is_public || (!!project && this.rolePermissions.canManageViews(project)),
        action: () => this.askToDelete(view),
      },
    ]
  }

  /** Each of them narrows the view, and cannot be taken back. */
  private boardItems(view: View): MenuItemSpec[] {
    const { boardContext, viewActions } = this
    // Only the open project has a current board. For a view of another one the first box is
    // disabled, and that is why `board!` holds in its `toggle`.
    const board = boardContext.isActiveProject(view.project_id) ? boardContext.getBoard() : undefined
    // `!= null` also covers `undefined`: either way the view belongs to no single board.
    const isOfOneBoard = view.card_ref != null
    return [
      {
        label:
          !isOfOneBoard || view.card_ref === board?.ref
            ? _('Only applies to the current board')
            : _('Only applies to board #{ref}', { ref: view.card_ref }),
        checkbox: true,
        value: isOfOneBoard,
        isDisabled: !board || isOfOneBoard,
        toggle: () => viewActions.update(view, { card_ref: board!.ref }),
      },
      {
        label: _('Available from any board'),
        help: _(
          'Make this view available from anyboard even if it only applies to one board. Will open the target board when activated',
        ),
        checkbox: true,
        value: !view.limit_to_ref,
        isDisabled: !isOfOneBoard || view.limit_to_ref,
        // The box shows the opposite of `limit_to_ref`: it is ticked while that is unset,
        // unticking stores `true`, and then it is locked. A view that is not of one board has it
        // locked too.
        toggle: () => viewActions.update(view, { limit_to_ref: true }),
      },
    ]
  }

  private sharingItems(view: View, project: Project): MenuItemSpec[] {
    const { projectViewUtils, rolePermissions, viewActions } = this
    return [
      {
        label: _('Make this view available for everybody'),
        icon: 'unlock',
        noCloseAfterAction: true,
        enabled: () => !view.is_public && rolePermissions.canManageViews(project),
        action: () => viewActions.makePublic(view),
      },
      {
        label: _('Get shareable link'),
        icon: 'bi-share-fill',
        offline: false,
        // `!== false` lets a mode pass that says nothing about sharing; only an explicit `false`
        // rules the link out.
        enabled: () =>
          projectViewUtils.getViewModeFromSpec(view.mode).shareable !== false &&
          !project.is_template &&
          rolePermissions.canManageMembers(project),
        submenu: [
          {
            component: SharingEditorMenu,
            params: { object_id: view.id, object_type: 'view' },
            backAfterAction: true,
          },
        ],
      },
      {
        label: _('Export'),
        icon: 'download',
        enabled: () => !!view.filter && rolePermissions.canExportData(project),
        // Only a table names its columns; for other modes `attributes` is `undefined`.
        action: () =>
          void this.projectExportModal.open(project, {
            filter: view.filter,
            attributes: view.mode === 'table' ? this.shownColumns(view, project) : undefined,
            includeDescendants: view.include_descendants,
          }),
      },
    ]
  }

  /** The number and the title, then the fields and contexts that a table shows. Older views have an option for each. */
  private shownColumns({ mode_options }: View, project: Project): Id[] {
    const names = mode_options?.visible_attributes as string[] | undefined
    const columns = [
      ...this.cardModelStore.scopedByEnabled(project).getAttributesFromModels(),
      ...this.cardGroupTypeStore.scopedByEnabled(project, false).asAttributes(),
    ]
    // With names, their order decides: `['b', 'a']` gives b before a, and a name without a column
    // drops out. Without them each column has its own option, where a missing `table_cols_12`
    // means shown and `false` hides column 12.
    const shown = names
      ? names.flatMap((name) => columns.filter((column) => column.name === name))
      : columns.filter(({ id }) => mode_options?.[`table_cols_${id}`] ?? true)
    // These two lead the list even if no other column is shown.
    return ['_2', '_9', ...shown.map(({ id }) => id)]
  }

  /**
   * A view of cards is quickly made again, unless colleagues use it; others hold work of their own. A board leaves its
   * view when that is gone.
   */
  private askToDelete(view: View): void {
    const remove = () => this.viewActions.delete(view)
    // An unknown mode comes back without a category, so its view counts as one of the others and
    // is not deleted without a question.
    const isOfCards = this.projectViewUtils.getViewModeFromSpec(view.mode).category === 'cards'
    if (isOfCards && !view.is_public) return void remove()
    const loss = view.is_public ? _('This view will be deleted for everybody') : null
    void this.swalService.confirmDelete(_('Are you sure?'), loss, _('Delete'), remove)
  }
}
