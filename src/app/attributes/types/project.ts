/*
 * Shows a card's workspace as a label in the workspace's colour. It is looked up by the card's
 * `project_id` and not read from a field entry. An unknown workspace gives no label, and an
 * archived one gets the class `closed`.
 */
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Card } from '@/services/records'
import type { AttributeTypeDescriptor } from '../descriptor'

/** What tables show of a card's workspace, in the dress of a field. */
export const attributeTypeProject: AttributeTypeDescriptor<'__project__'> = {
  name: '__project__',
  get title() {
    return _('Workspace')
  },
  hidden: true,
  noAttributeValue: true,
  getReprWidgets(card) {
    const project = services.projectStore.tryGet((card as Card).project_id)
    if (!project) return []
    const { title, color, is_archived } = project
    return [{ type: 'label', value: title, bgcolor: color, cssclass: is_archived ? 'closed' : '' }]
  },
}
