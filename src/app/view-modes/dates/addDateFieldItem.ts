import type { MenuItemSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Project } from '@/services/records'

/** The input that gives all cards of a workspace another date field; none for those who may not. */
export function addDateFieldItem(project: Project | null | undefined): MenuItemSpec[] {
  const { cardModelActions, cardModelStore, rolePermissions } = services
  if (!project || !rolePermissions.canManageAttributes(project)) return []
  const blank = { description: null, default_value: null, container: null, options: {}, is_pii: false }
  const submit = (name: string) => {
    const model = cardModelStore.getProjectModel(project)
    return cardModelActions.createAttribute(project, model, { type: 'date', name, ...blank })
  }
  return [{ input: true, placeholder: _('Add a date field'), offline: false, resetOnSubmit: true, submit }]
}
