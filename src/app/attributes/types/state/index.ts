/*
 * Shows a card's state as a label with an icon. The state comes from `cardStateStore`, which is
 * asked for the card itself, so no field entry is read. The widget and its editor are imported on
 * demand.
 */
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Card } from '@/services/records'
import type { AttributeTypeDescriptor } from '../../descriptor'

/** A card's state, in the dress of a field. */
export const attributeTypeState: AttributeTypeDescriptor<'__state__'> = {
  name: '__state__',
  get title() {
    return _('State')
  },
  hidden: true,
  noAttributeValue: true,
  widgetDirective: () => import('./AttributeTypeState.vue'),
  editorDirective: () => import('./AttributeTypeStateEditor.vue'),
  editorOptions: { async: true },
  getReprWidgets(card) {
    const { label, icon } = services.cardStateStore.getForCard(card as Card)
    return [{ type: 'label', value: label, icon }]
  },
}
