import { combinedWatch, type MenuItemSpec, type MenuSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { Card } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    cardActionsMenuFactory: CardActionsMenuFactory
  }
}

export interface CardActionsMenuOptions {
  hideOpenModal?: boolean
  /** Opens the card by its id, for cards that the store may not hold. */
  modalLoad?: boolean
  /** Opens the title for writing where the card stands. */
  rename?: () => void
  /** Learns of cards that the menu makes, so that its filter takes them in. */
  context?: { refreshFilterAfterCardChange(card: Card): void }
}

const separator: MenuItemSpec = { label: '--' }

/** What can be done with a card. */
export class CardActionsMenuFactory extends Injectable(
  'cardActions',
  'cardModal',
  'cardStateStore',
  'projectStore',
  'rolePermissions',
  'statesMenuFactory',
  'swalService',
) {
  get(card: Card, options: CardActionsMenuOptions = {}): MenuSpec {
    return { config: () => () => this.getItems(card, options), options: { watch: combinedWatch(card) } }
  }

  getItems(card: Card, options: CardActionsMenuOptions): MenuItemSpec[] {
    const { cardActions, cardModal, rolePermissions } = this
    const project = this.projectStore.getForCard(card)
    const canEdit = rolePermissions.canEditCard(project, card.id)
    const isArchived = card.is_archived || !!card.is_parent_archived
    const isInUse = !!card.parent_id && !isArchived
    const isMirror = card.is_link && !card.link_has_own_attributes

    const open: MenuItemSpec[] = [
      {
        label: _('View card'),
        icon: 'external-link',
        enabled: () => !options.hideOpenModal,
        action: () => void (options.modalLoad ? cardModal.load(card.id) : cardModal.open(card)),
      },
      {
        label: _('Rename'),
        icon: 'bi-pencil',
        offline: false,
        enabled: () => canEdit && !isArchived && !!options.rename,
        action: () => options.rename?.(),
      },
    ]
    const states: MenuItemSpec[] = !isInUse
      ? []
      : [
          ...this.cardStateStore.getAvailableForCard(card, 'completed').map((state): MenuItemSpec => ({
            label: _('Mark as {state}', { state: state.label }),
            icon: state.icon ?? undefined,
            offline: false,
            enabled: () => !card.finished && canEdit,
            action: () => cardActions.setState(card, state),
          })),
          {
            label: _('Mark as ...'),
            icon: 'gavel',
            offline: false,
            enabled: () => canEdit,
            submenu: () => () =>
              this.statesMenuFactory.getItems(card, {
                withGroupStates: rolePermissions.isAllowedInProjectFuzzy(project, 'card_group', 'MOVE_CARDS'),
              }),
          },
          {
            label: _('Deactivate board'),
            icon: 'times',
            offline: false,
            enabled: () => card.board_created && canEdit,
            action: () => cardActions.removeBoard(card),
          },
        ]
    const favourites: MenuItemSpec[] =
      isMirror || !isInUse || project.is_template
        ? []
        : [
            {
              label: card.is_pinned ? _('Remove from favorites') : _('Add to favorites'),
              icon: card.is_pinned ? 'star' : 'star-o',
              offline: false,
              action: () => cardActions.togglePin(card),
            },
          ]
    const copies: MenuItemSpec[] =
      isMirror || !isInUse || !rolePermissions.canAddCard(project, card.parent_id)
        ? []
        : [
            {
              label: _('Duplicate'),
              icon: 'files-o',
              offline: false,
              action: () =>
                cardActions.duplicate(card, (copy) => options.context?.refreshFilterAfterCardChange(copy)),
            },
          ]
    return [...open, ...states, separator, ...favourites, ...copies, ...this.endings(card, isArchived)]
  }

  /** Archiving, and what follows it. */
  private endings(card: Card, isArchived: boolean): MenuItemSpec[] {
    const { cardActions, rolePermissions, swalService } = this
    const project = this.projectStore.getForCard(card)
    const canArchive = rolePermissions.canArchiveCard(project, card.id)
    return [
      {
        label: _('Archive'),
        icon: 'archive',
        offline: false,
        enabled: () => !isArchived && !project.is_template && !!card.parent_id && canArchive,
        action: () =>
          void swalService.confirmDelete(_('Are you sure you want to archive?'), () =>
            cardActions.archive(card),
          ),
      },
      {
        label: _('Restore'),
        icon: 'repeat fa-rotate-270',
        offline: false,
        enabled: () => card.is_archived && canArchive,
        action: () => cardActions.restore(card),
      },
      {
        label: _('Delete'),
        icon: 'trash',
        offline: false,
        enabled: () => !!card.parent_id && rolePermissions.canDeleteCard(project, card.id),
        action: () =>
          void swalService.confirmDelete(
            _('Are you sure?'),
            _('This card will be permanently deleted'),
            _('Delete'),
            () => cardActions.delete(card),
          ),
      },
    ]
  }
}
