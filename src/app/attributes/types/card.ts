/*
 * Describes a field that links to another card and holds the link as a pair of id and title. The
 * select widget supplies the picking, while the action here loads the linked card by its id and
 * opens it in the card modal.
 */
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import { silently } from '@/store'
import type { AttributeTypeDescriptor } from '../descriptor'
import { firstOf } from '../values'
import { selectWidget } from './select'

type LinkedCard = [id: number, title: string]

export const attributeTypeCard: AttributeTypeDescriptor<'card'> = {
  name: 'card',
  get title() {
    return _('Multiple choice from global search query')
  },
  get description() {
    return _(
      'Create a relationship with a card from any project by selecting it from a dropdown filled by a search query',
    )
  },
  icon: 'link',
  category: 'relationships',
  availableFor: ['card'],
  requireValidOptions: true,
  batchable: true,
  copyable: true,
  notConvertible: true,
  ...selectWidget,
  editorOptions: { async: true },
  widgetOptions: {
    action(value) {
      const [id] = value as LinkedCard
      void silently(async () => void services.cardModal.open(await services.cardStore.loader().get(id)))
    },
    // Only an exact true enables the action; while valid_options is undefined it stays disabled.
    actionDisabled: ({ valid_options }) => valid_options !== true,
  },
  // The title comes from the stored pair, so nothing is loaded here. The entry must hold a pair,
  // since indexing a missing value throws.
  getReprWidgets: (_object, entry, { name }) => [
    { type: 'label', value: (entry?.value as LinkedCard)[1], tooltip: name },
  ],
  formatValueItemToServer: firstOf,
}
