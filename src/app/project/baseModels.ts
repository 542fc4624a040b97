import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { CardModel, Project } from '@/services/records'

/** The fields that all cards of a workspace have, as a card type: cards without a type are of this one. */
export const getAsModel = (project: Project): CardModel => ({
  id: `project${project.id}`,
  name: _('No type'),
  card_color: null,
  indicator: null,
  base_model_type: 'project',
  base_model_id: project.id,
  used_by: [project.id],
  attributes: project.attributes ?? [],
  attribute_containers: project.attribute_containers ?? [],
})

/** The fields that an organisation gives to the cards of its workspaces. These share the one model. */
export function getOwnerModel({ id, owner }: Project): CardModel {
  const modelId = `org${owner.id}`
  const usedBy = services.cardModelStore.tryGet(modelId)?.used_by ?? []
  return {
    id: modelId,
    name: owner.name,
    card_color: null,
    indicator: null,
    base_model_type: 'org',
    base_model_id: owner.id,
    used_by: usedBy.includes(id) ? usedBy : usedBy.concat(id),
    attributes: services.orgStore.tryGet(owner.id)?.attributes ?? owner.attributes ?? [],
    attribute_containers: [],
  }
}
