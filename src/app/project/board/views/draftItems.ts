import type { MenuItemSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { View } from '@/services/records'
import { saveCopy, showerOf } from './viewSteps'

export const overtakenView = () =>
  _('Somebody has saved this view since you changed it. You see your own version.')

/** What can become of an unsaved view. It goes only once the server has what it holds. */
export function draftItems(draft: View): MenuItemSpec[] {
  const { boardContext, projectViewUtils, rolePermissions, viewActions, viewStore } = services
  const project = boardContext.isActiveProject(draft.project_id) ? boardContext.getProject() : undefined
  const canManage = () => !project || rolePermissions.canManageViews(project)
  const show = showerOf(draft)
  const replaceBy = (view: View) => {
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
        closeAfterSubmit: true,
        submit: (name: string) => saveAs(name),
      },
    ]
  }

  const { name: viewname, is_public } = saved
  return [
    { desc: overtakenView(), enabled: () => viewStore.isOvertaken(draft) },
    {
      label: is_public
        ? _('Overwrite {viewname} for everybody', { viewname })
        : _('Overwrite {viewname}', { viewname }),
      icon: 'bi-save',
      enabled: () => !is_public || canManage(),
      action: () =>
        viewActions.update(saved, projectViewUtils.getPropsRelatedToContext(draft)).then(replaceBy),
    },
    { label: _('Discard changes'), icon: 'trash', action: () => replaceBy(saved) },
    {
      label: _('Save as new private view'),
      icon: 'clone',
      enabled: () => !!project?.is_member,
      action: () => saveAs(viewname),
    },
    {
      label: _('Save as new public view'),
      icon: 'clone',
      enabled: () => !!project && is_public && canManage(),
      action: () => saveAs(viewname, true),
    },
  ]
}

/** "Table view 3" */
function proposeName(draft: View, countsPublic: boolean): string {
  const { name, title: viewmode } = services.projectViewUtils.getViewModeFromSpec(draft.mode)
  const alike = listOf(draft)
    .query(({ mode, is_public, _draft }) => mode === name && !_draft && (countsPublic || !is_public))
    .toArray()
  return _('{viewmode} view {number}', { viewmode, number: alike.length + 1 })
}

function listOf({ project_id }: View) {
  const { boardContext, viewStore } = services
  if (!project_id) return viewStore.scopedByGlobal()
  return boardContext.isActiveProject(project_id)
    ? boardContext.getViewStore()
    : viewStore.scopedByProject({ id: project_id })
}
