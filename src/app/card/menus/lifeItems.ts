/*
 * Builds the menu section that duplicates, moves, archives, restores or deletes a card. Rights and
 * state decide at build time which entries appear, and the closures do the work once one is
 * chosen. Archiving and deleting ask first.
 */
import type { Section } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import { showNewCard } from '../selection/showNewCard'
import { isMirror } from '../store/links'
import { onlineItem, type CardMenu } from './cardMenu'
import { lossBelow } from './lossBelow'

/** Copying and moving a card, and what ends it. */
export function lifeItems({ card, project, options, isInUse }: CardMenu): Section {
  const { cardActions, cardMoveModal, cardsSelector, rolePermissions, swalService } = services
  const canCopy = isInUse && !isMirror(card) && rolePermissions.canAddCard(project)
  const canArchive = rolePermissions.canArchiveCard(project, card.id)
  // A card with no parent never gets the entry, whatever the user's rights are.
  const canDelete = !!card.parent_id && rolePermissions.canDeleteCard(project, card.id)

  const duplicate = () =>
    cardActions.duplicate(card, (copy) => {
      // The context is optional: without one this step is skipped, and the copy is still shown.
      options.context?.refreshFilterAfterCardChange?.(copy)
      void showNewCard(copy)
    })
  const archive = () =>
    swalService.confirmDelete(_('Are you sure you want to archive?'), () => {
      cardActions.archive(card)
      cardsSelector.goOn()
    })
  // It leaves a board that shows the archived cards.
  const restore = () =>
    cardActions.restore(card, () => services.boardContext.refreshFilterAfterCardChange(card))
  // The loss is worked out before the question opens, which can take up to the patience of
  // lossBelow. When nothing lies below, its text is empty, and trim removes the blank lines that
  // join leaves.
  const remove = async () =>
    swalService.confirmDelete(
      _('Are you sure?'),
      [_('This card will be permanently deleted'), await lossBelow([card])].join('\n\n').trim(),
      _('Delete'),
      () => cardActions.delete(card, cardsSelector.goOn),
    )
  return [
    canCopy && onlineItem(_('Duplicate'), 'files-o', duplicate),
    canCopy && !project.is_template && onlineItem(_('Move'), 'arrow-right', () => cardMoveModal.open(card)),
    canArchive && isInUse && !project.is_template && onlineItem(_('Archive'), 'archive', archive),
    canArchive && card.is_archived && onlineItem(_('Restore'), 'repeat fa-rotate-270', restore),
    canDelete && onlineItem(_('Delete'), 'trash', remove),
  ]
}
