/*
 * Makes the menu items of a draft and carries them out. A draft without a saved view behind it
 * gets a name field alone; one that has it can overwrite that view, be discarded, or become a new
 * view. They all end in `replaceBy`, which removes the draft and shows the view that takes its
 * place. Overwriting gets there only after the update has succeeded, while discarding goes there
 * at once.
 */
import type { MenuItemSpec } from '@/app/common/menu'
import { forgettable } from '@/app/common/records/forgettable'
import { alerted } from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { View } from '@/services/records'
import { isEqual } from '@/store'
import { saveCopy, showerOf } from './viewSteps'

export const overtakenView = () =>
  _('Somebody has saved this view since you changed it. You see your own version.')

/** What somebody else has saved is not replaced before the user has heard of it. Often nothing announces it. */
async function overwrite(saved: View, draft: View, label: string): Promise<View> {
  const { projectViewUtils, swalService, viewActions, viewStore } = services
  const shownIn = (view: View) => projectViewUtils.getPropsRelatedToContext(view)
  // Copied before the load, which may change `saved` in place; without the copy the check below
  // could compare the new state with itself.
  const known = structuredClone(shownIn(saved))
  const now = await alerted(viewStore.loader().get.load(saved.id))
  // Asks only if the load brought something new. If the draft was overtaken by a version already
  // known here, the menu itself carries that warning.
  if (viewStore.isOvertaken(draft) && !isEqual(shownIn(now), known)) {
    const title = _('Two versions')
    await swalService.confirm({
      title,
      text: overtakenView(),
      confirmButtonText: label,
      startsAtCancel: true,
    })
  }
  return viewActions.update(saved, shownIn(draft))
}

/** What can become of an unsaved view. It goes only once the server has what it holds. */
export function draftItems(draft: View): MenuItemSpec[] {
  const { boardContext, rolePermissions, viewStore } = services
  // Stays `undefined` for a draft of a project that is not open. `canManage` then says yes, but
  // both "Save as new" items of a changed view are hidden.
  const project = boardContext.isActiveProject(draft.project_id) ? boardContext.getProject() : undefined
  const canManage = () => !project || rolePermissions.canManageViews(project)
  const show = showerOf(draft)
  const replaceBy = (view: View) => {
    // The draft can be gone by the time a save has finished, so it is looked up before it is
    // removed.
    if (viewStore.exists(draft.id)) viewStore.remove(draft, 'saveDraft')
    show(view)
  }
  const saveAs = (name: string, isPublic = false) => saveCopy(draft, { name, isPublic, done: replaceBy })

  const saved = viewStore.tryGet(draft.from_view_id)
  if (!saved) {
    return [
      { subheader: _('Save as new private view') },
      {
        input: true,
        placeholder: _('Title'),
        defaultValue: proposeName(draft, canManage()),
        allowUnchagedDefaultValue: true,
        focusOnLoad: true,
        selectOnLoad: true,
        offline: false,
        closeAfterSubmit: true,
        submit: (name: string) => saveAs(name),
      },
    ]
  }

  const { name: viewname, is_public } = saved
  const overwriting = is_public
    ? _('Overwrite {viewname} for everybody', { viewname })
    : _('Overwrite {viewname}', { viewname })
  return [
    { desc: overtakenView(), enabled: () => viewStore.isOvertaken(draft) },
    {
      label: overwriting,
      icon: 'bi-save',
      offline: false,
      enabled: () => !is_public || canManage(),
      action: () => forgettable(overwrite(saved, draft, overwriting).then(replaceBy)),
    },
    { label: _('Discard changes'), icon: 'trash', action: () => replaceBy(saved) },
    {
      label: _('Save as new private view'),
      icon: 'clone',
      offline: false,
      enabled: () => !!project?.is_member,
      action: () => saveAs(viewname),
    },
    {
      label: _('Save as new public view'),
      icon: 'clone',
      offline: false,
      // Offered only if the saved view is public itself; changes to a private view can become a
      // new private view, not a public one.
      enabled: () => !!project && is_public && canManage(),
      action: () => saveAs(viewname, true),
    },
  ]
}

/** "Table view 3" */
function proposeName(draft: View, countsPublic: boolean): string {
  // Saved views of the same mode are counted, drafts are not: with two table views the proposal
  // gets number 3. For whoever cannot manage views, only the private ones count.
  const { name, title: viewmode } = services.projectViewUtils.getViewModeFromSpec(draft.mode)
  const alike = listOf(draft)
    .query(({ mode, is_public, _draft }) => mode === name && !_draft && (countsPublic || !is_public))
    .toArray()
  return _('{viewmode} view {number}', { viewmode, number: alike.length + 1 })
}

/**
 * Without a project id the views across workspaces are taken; a project that is not open is scoped
 * by its id alone.
 */
function listOf({ project_id }: View) {
  const { boardContext, viewStore } = services
  if (!project_id) return viewStore.scopedByGlobal()
  return boardContext.isActiveProject(project_id)
    ? boardContext.getViewStore()
    : viewStore.scopedByProject({ id: project_id })
}
