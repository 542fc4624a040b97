/*
 * Builds the menu of a single card. `getItems` first works out the facts that the sections share,
 * then joins the sections in display order, and `get` wraps this in a menu that is rebuilt when
 * something it depends on changes. The sections for states, fields, extras and the card's life
 * come from helper functions that all read the same `CardMenu` object.
 */
import {
  combinedWatch,
  joinSections,
  type MenuItemSpec,
  type MenuSpec,
  type MenuWatch,
} from '@/app/common/menu'
import { addedItems } from '@/app/common/menu/addedItems'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { Card } from '@/services/records'
import { isMirror } from '../store/links'
import type { CardActionsMenuOptions, CardMenu } from './cardMenu'
import { fieldItems, stateItems } from './changeItems'
import { lifeItems } from './lifeItems'
import { extraItems } from './extraItems'
import { cardActionMenuActions } from './menuExtensions'

declare module '@/app/registry' {
  interface Services {
    cardActionsMenuFactory: CardActionsMenuFactory
  }
}

/** What can be done with a card. */
export class CardActionsMenuFactory extends Injectable(
  'cardModal',
  'cardStateStore',
  'groupTypesMenuFactory',
  'projectStore',
) {
  get(card: Card, options: CardActionsMenuOptions = {}): MenuSpec {
    return {
      // The items are made inside the inner function, so rights and card state are read when the
      // menu is built, not when `get` is called.
      config: () => () => this.getItems(card, options),
      options: { watch: this.watch(card) },
      params: { card },
    }
  }

  getItems(card: Card, options: CardActionsMenuOptions = {}): MenuItemSpec[] {
    const isArchived = card.is_archived || !!card.is_parent_archived
    const menu: CardMenu = {
      card,
      options,
      project: this.projectStore.getForCard(card),
      isArchived,
      isInUse: !!card.parent_id && !isArchived,
    }
    // A mirror gets no extras, while the other sections decide for themselves what they leave out
    // and may come back empty.
    return joinSections([
      [this.viewItem(menu), ...stateItems(menu), ...fieldItems(menu)],
      isMirror(card) ? [] : extraItems(menu),
      addedItems(cardActionMenuActions.get(), card),
      lifeItems(menu),
    ])
  }

  /** The workspace holds the user's rights. */
  watch(card: Card): MenuWatch {
    const project = this.projectStore.tryGetForCard(card)
    // The items depend on all four of these, so dropping one would leave an open menu stale after
    // that part changes.
    return combinedWatch(card, project, this.cardStateStore, this.groupTypesMenuFactory.watch({ card }))
  }

  private viewItem({ card, options }: CardMenu): MenuItemSpec | false {
    const { cardModal } = this
    const action = () => void (options.modalLoad ? cardModal.load(card.id) : cardModal.open(card))
    return !options.hideOpenModal && { label: _('View card'), icon: 'external-link', action }
  }
}
