import type { Card } from '@/services/records'
import { ModelAttributeGroup } from '@/app/card-models/ModelAttributeGroup'
import type { FieldPlace } from '../../fieldComponents'

/** Where mentions are looked up and pictures are uploaded. */
export function editorData({ obj, attribute }: FieldPlace) {
  const { id, project_id } = obj as Card
  return { project_id, card_id: id, attribute_id: attribute.id }
}

/** Only the fields of cards have drafts. */
export const draftKey = ({ attributeGroup, attribute, obj }: FieldPlace): string | undefined =>
  attributeGroup instanceof ModelAttributeGroup ? `${(obj as Card).id}-${attribute.id}` : undefined
