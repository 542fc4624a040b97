/*
 * Two hidden descriptors turn a card's state and its project into label widgets. Both read the
 * card they are given and leave the field entry aside, in keeping with noAttributeValue; the texts
 * and colours are looked up in the stores on each call.
 */
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Card } from '@/services/records'
import type { AttributeTypeDescriptor } from '../descriptor'

// What tables show of cards beside their fields, in the dress of fields.

export const attributeTypeState: AttributeTypeDescriptor = {
  name: '__state__',
  get title() {
    return _('State')
  },
  hidden: true,
  noAttributeValue: true,
  editorOptions: { async: true },
  getReprWidgets(card) {
    const { label, icon } = services.cardStateStore.getForCard(card as Card)
    return [{ type: 'label', value: label, icon }]
  },
}

export const attributeTypeProject: AttributeTypeDescriptor = {
  name: '__project__',
  get title() {
    return _('Workspace')
  },
  hidden: true,
  noAttributeValue: true,
  getReprWidgets(card) {
    // A project that the store does not have gives no label at all.
    const project = services.projectStore.tryGet((card as Card).project_id)
    if (!project) return []
    const { title, color, is_archived } = project
    return [{ type: 'label', value: title, bgcolor: color, cssclass: is_archived ? 'closed' : '' }]
  },
}
