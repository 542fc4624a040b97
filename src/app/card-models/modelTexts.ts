import { enumerate } from '@/app/common/text/enumerate'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { CardModel } from '@/services/records'

/** What the menu and the form of a card type both explain. */
export const modelHelp = {
  color: () => _('All cards using this type will use this background color.'),
  subCards: () =>
    _(
      'New child cards of a card which is using this type, will use the type selected above as their default one.',
    ),
  extends: () =>
    _(
      "This feature is now deprecated. You can click the button below to remove the extend on this type. Inconsistencies may appear in the future if you don't remove it.",
    ),
}

/** What goes with a type, to be asked about before it is deleted. */
export function lostWith(model: CardModel, cardsLose: string): string {
  const types = enumerate(services.cardModelStore.getHeirs(model).map(({ name }) => name))
  return types
    ? `${cardsLose}\n\n${_('Types that extend it will lose its fields: {types}', { types })}`
    : cardsLose
}
