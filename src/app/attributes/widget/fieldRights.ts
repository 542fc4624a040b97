import { ModelAttributeGroup } from '@/app/card-models/ModelAttributeGroup'
import { services } from '@/app/registry'
import type { Attribute } from '@/services/records'
import type { FieldPlace } from '../fieldComponents'

/** It belongs to one card type, not to a workspace or a team. */
const isModelField = ({ model_id }: Attribute): boolean => /^\d+$/.test(String(model_id))

export const isProjectScoped = ({ model_id }: Attribute): boolean => String(model_id).includes('project')

/** It shows on the cards of all workspaces of an organisation. */
export const isTeamScoped = ({ model_id }: Attribute): boolean => String(model_id).includes('org')

export function canEditValue({ project, attributeGroup, attribute }: FieldPlace): boolean {
  const { attributeTypes, rolePermissions } = services
  if (attributeTypes.get(attribute.type)?.requireValidOptions && !attribute.valid_options) return false
  return (
    !(attributeGroup instanceof ModelAttributeGroup) || rolePermissions.canEditAttribute(project, attribute)
  )
}

export function canManageRolePerms({ project, attributeGroup, attribute }: FieldPlace): boolean {
  const { attributeTypes, rolePermissions } = services
  return (
    attributeGroup instanceof ModelAttributeGroup &&
    !attributeTypes.get(attribute.type)?.decorative &&
    !!project?.owner &&
    project.owner.type !== 'user' &&
    rolePermissions.isAllowedInProject(project, 'project', 'ACCESS')
  )
}

/** The field of a card type takes the right to edit that type. */
export function canEditDefinition({ project, attribute }: FieldPlace): boolean {
  if (!isModelField(attribute)) return true
  return (
    !!project &&
    services.rolePermissions.isAllowedInProject(project, 'card_model', 'EDIT', attribute.model_id)
  )
}
