/*
 * Describes the field that links a card to other cards. The editor component is borrowed from
 * `selectWidget`, and `editorOpener` decides where an editor opens. `idOf` picks what goes to the
 * server and what a removal is matched by.
 */
import { _ } from '@/app/common/translation'
import type { Card } from '@/services/records'
import type { AttributeTypeDescriptor } from '../../descriptor'
import { idOf, popBy } from '../../values'
import { selectWidget } from '../select'
import { editorOpener } from './editorOpener'

export const attributeTypeRelationships: AttributeTypeDescriptor<'relationships'> = {
  name: 'relationships',
  get title() {
    return _('Card relationships')
  },
  get description() {
    return _('Relationships between cards')
  },
  icon: 'link',
  category: 'relationships',
  availableFor: ['card'],
  copyable: true,
  notConvertible: true,
  arrayValue: true,
  widgetDirective: () => import('./AttributeTypeRelationships.vue'),
  editorDirective: selectWidget.editorDirective,
  editorOpener,
  widgetBreakline: true,
  widgetOptions: {
    multi: true,
    // Takes the first picked id and appends it to the links already there, so several picks add up
    // instead of replacing each other. `done` is called straight after.
    onSelect({ attributeGroup, attribute, obj }, [id], done) {
      attributeGroup.appendObjAttribute(obj, attribute, { id })
      done()
    },
  },
  getReprWidgets: (_object, entry, { name }) =>
    (entry?.value as Card[]).map(({ title }) => ({
      type: 'label',
      icon: 'link',
      value: title,
      tooltip: `${name}: ${title}`,
    })),
  formatValueItemToServer: idOf,
  popValue: popBy(idOf),
}
