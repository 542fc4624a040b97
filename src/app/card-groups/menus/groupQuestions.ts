/*
 * Puts a question to the user before a group's cards or the group itself are changed, and leaves
 * the writing to `cardGroupActions`. Questions are skipped where the answer would make no
 * difference.
 */
import { _, _n } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { CardGroup, CardStateId } from '@/services/records'

/** This reaches all cards of the group, also those on boards that are not loaded. */
export function offerStateToCards(group: CardGroup, state: CardStateId): void {
  const { cardGroupActions, cardStore, swalService } = services
  const held = cardStore
    .query({ is_archived: false, groups: cardStore.matchGroup(group.id) })
    .toArray()
    .filter(({ is_template }) => !is_template)
  // Loaded cards settle the matter only if they are as many as the group counts. With `nb_cards` 5
  // and 3 loaded, all in `state`, it still asks; an empty group returns here.
  if (held.length >= group.nb_cards && held.every((card) => card.state === state)) return
  const question = { title: _('Update cards?'), text: _('Update the status of cards already in the group') }
  void swalService.ask(question, () => cardGroupActions.setCardsState(group, state))
}

export async function askToArchive(group: CardGroup, withDescendants: boolean): Promise<void> {
  const { cardGroupActions, swalService } = services
  // With no cards there is nothing to choose, so the group is archived without a question.
  if (!group.nb_cards) return cardGroupActions.archive(group)
  const count = _n('This group contains {count} card', 'This group contains {count} cards', group.nb_cards)
  // Both buttons archive: the cancel button means the group without its cards, so a falsy answer
  // is no refusal.
  const withCards = await swalService._({
    title: _('Archive this group?'),
    text: withDescendants ? `${count} ${_('(including descendants)')}.` : `${count}.`,
    showCloseButton: true,
    showCancelButton: true,
    confirmButtonText: _('Archive with cards'),
    cancelButtonText: _('Archive'),
  })
  return cardGroupActions.archive(group, !!withCards)
}

export function askToDelete(group: CardGroup): void {
  const { cardGroupActions, swalService } = services
  void swalService.confirmDelete(_('Are you sure?'), _('This group will be permanently deleted'), () =>
    cardGroupActions.delete(group),
  )
}
