import { renameField } from '@/app/attributes/widget/updateDefinition'
import type { ModelAttributeGroup } from '@/app/card-models/ModelAttributeGroup'
import { services } from '@/app/registry'
import type { Attribute, Project } from '@/services/records'
import { isContext } from '../columnLists'

type Fields = readonly Attribute[]

/** Only a column of a single field or context can be changed, and only by the rights in a workspace. */
const allows =
  (action: 'EDIT' | 'DELETE') =>
  (fields: Fields, project?: Project | null): boolean => {
    const { rolePermissions } = services
    const [field] = fields
    if (!project || fields.length !== 1 || 'is_dynamic' in field) return false
    return isContext(field)
      ? rolePermissions.isAllowedInProject(project, 'card_group_type', action, field.group_type_id)
      : rolePermissions.canManageAttributes(project)
  }

export const isColumnEditable = allows('EDIT')
export const isColumnDeletable = allows('DELETE')

export const contextOf = (field: Attribute) => services.cardGroupTypeStore.tryGet(field.group_type_id)

/** The fields of the card type that owns this one. */
export function fieldSetOf(field: Attribute, project: Project): ModelAttributeGroup {
  const { cardModelStore } = services
  return cardModelStore.getExtendedModelAttributes(cardModelStore.getAttributeOwner(field), project)
}

/** Answers false when the server refuses the name. */
export function renameColumn([field]: Fields, project: Project, text: string): boolean | Promise<boolean> {
  if (!isContext(field)) {
    return renameField({ attributeGroup: fieldSetOf(field, project), attribute: field }, text)
  }
  const name = text.trim()
  const type = contextOf(field)
  if (!type || !name || name === field.name) return true
  return services.cardGroupTypeActions.update(type, { name, singular_name: name, plural_name: name }).then(
    () => true,
    () => false,
  )
}

/** Asks first. */
export function deleteColumn(fields: Fields, project?: Project | null): void {
  const [field] = fields
  if (!project || fields.length !== 1) return
  if (isContext(field)) {
    const type = contextOf(field)
    if (type) void services.cardGroupTypeActions.disableOrDelete(type, project)
  } else services.attributeTypesUtils.confirmAttrDeletion(() => fieldSetOf(field, project).remove(field))
}

/** A new field for all cards of the workspace. */
export async function addField(
  project: Project,
  typeName: string,
  done: (field: Attribute) => void,
): Promise<void> {
  const fields = services.cardModelStore.getExtendedModelAttributes(null, project)
  const field = await fields.create(null, typeName)
  if (field) done(field)
}
