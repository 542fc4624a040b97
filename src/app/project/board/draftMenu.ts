/*
 * Builds the menu for a draft. If the view it came from still exists, the menu offers to overwrite
 * that view, to discard the changes or to save them as a new view; otherwise it just asks for a
 * title. Saving and discarding both end in `finish`, which removes the draft and shows the view
 * that took its place.
 */
import type { MenuItemSpec, MenuSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { View } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    draftMenu: DraftMenu
  }
}

/** What can become of the unsaved changes of a board's view. */
export class DraftMenu extends Injectable(
  'boardContext',
  'projectViewUtils',
  'rolePermissions',
  'viewActions',
  'viewStore',
) {
  get(draft: View): MenuSpec {
    // The items are built when the inner function is called, so they follow the rights and views
    // of that moment.
    return { config: () => () => this.itemsFor(draft) }
  }

  private itemsFor(draft: View): MenuItemSpec[] {
    const { boardContext, projectViewUtils, rolePermissions, viewActions, viewStore } = this
    const project = boardContext.getProject()
    const canManage = rolePermissions.canManageViews(project)
    // Null for a free draft, and also when the saved view has been removed since.
    const saved = draft.from_view_id ? viewStore.tryGet(draft.from_view_id) : null
    // Saving takes time; bound to the present board, the call changes nothing once that has been
    // left.
    const activate = boardContext.guard((view: View) => boardContext.setActiveView(view))
    const finish = (view: View) => {
      // The draft may be gone by the time the server has answered.
      if (viewStore.exists(draft.id)) viewStore.remove(draft, 'saveDraft')
      activate(view)
    }
    const saveAs = (name: string, isPublic: boolean) =>
      viewActions.createFromLocalView(name, draft, isPublic, finish)
    if (!saved) {
      return [
        { subheader: _('Save as new private view') },
        {
          input: true,
          placeholder: _('Title'),
          defaultValue: this.proposeName(draft, canManage),
          allowUnchagedDefaultValue: true,
          focusOnLoad: true,
          selectOnLoad: true,
          closeAfterSubmit: true,
          submit: (name) => saveAs(name, false),
        },
      ]
    }
    const { name: viewname, is_public } = saved
    return [
      {
        label: is_public
          ? _('Overwrite {viewname} for everybody', { viewname })
          : _('Overwrite {viewname}', { viewname }),
        icon: 'bi-save',
        enabled: () => !is_public || canManage,
        action: () => viewActions.update(saved, projectViewUtils.getPropsRelatedToContext(draft), finish),
      },
      { label: _('Discard changes'), icon: 'trash', action: () => finish(saved) },
      {
        label: _('Save as new private view'),
        icon: 'clone',
        enabled: () => project.is_member,
        action: () => saveAs(viewname, false),
      },
      {
        label: _('Save as new public view'),
        icon: 'clone',
        enabled: () => is_public && canManage,
        action: () => saveAs(viewname, true),
      },
    ]
  }

  /**
   * Counts the saved views of the same mode and proposes the next number: after two comes 3.
   * Public views count only for those who may manage them.
   */
  private proposeName(draft: View, canManage: boolean): string {
    const { name, title: viewmode } = this.projectViewUtils.getViewModeFromSpec(draft.mode)
    const alike = this.boardContext
      .getViewStore()
      .query({ mode: name, _draft: (isDraft) => !isDraft })
      .toArray()
      .filter(({ is_public }) => canManage || !is_public)
    return _('{viewmode} view {number}', { viewmode, number: alike.length + 1 })
  }
}
