/*
 * Opens the three picker dialogs and types their answers. Each object has an open method that
 * passes its arguments on as props and returns a dialog to await. The declaration below makes them
 * known as services, so callers reach them through the registry.
 */
import type { DynamicGroup } from '@/app/card-groups/dynamicGroup'
import { lazy } from '@/app/common/lazy'
import { openModal, type OpenDialog } from '@/app/common/modal'
import type { Card } from '@/services/records'
import type { FieldValues, GroupList } from '../cardActions/cardCreation'
import type { Owner } from './choice'
import type { CardTarget } from './target/useTargetChoice'

declare module '@/app/registry' {
  interface Services {
    addCardLinkModal: typeof addCardLinkModal
    cardBrowserModal: typeof cardBrowserModal
    cardTargetModal: typeof cardTargetModal
  }
}

/**
 * The dynamic imports keep the dialogs' code out of the initial load.
 */
const AddCardLinkModal = lazy(() => import('./AddCardLinkModal.vue'))
const CardBrowserModal = lazy(() => import('./CardBrowserModal.vue'))
const CardTargetModal = lazy(() => import('./target/CardTargetModal.vue'))

/**
 * Unlike the target dialog, this one writes: its Create button calls cardActions.createLink with
 * the card, the groups and the attributes, and the dynamic groups are told of the link that was
 * made.
 */
export const addCardLinkModal = {
  open: (
    card: Card,
    groups?: GroupList,
    dynamicGroups?: readonly DynamicGroup[] | null,
    attributes?: FieldValues | null,
  ): OpenDialog<Card> =>
    openModal(
      AddCardLinkModal,
      { card, groups, dynamicGroups, attributes },
      { windowClass: 'add-link-modal' },
    ),
}

/** Answers the chosen card. Browsing starts at the card, or else at the owner. */
export const cardBrowserModal = {
  open: (org?: Owner | null, card?: Card | null): OpenDialog<Card> =>
    openModal(CardBrowserModal, { org, card }, { windowClass: 'card-browser-modal' }),
}

/** Answers a board and groups on it, for this card; writes nothing. */
export const cardTargetModal = {
  open: (card?: Card | null): OpenDialog<CardTarget> =>
    openModal(CardTargetModal, { card }, { windowClass: 'card-move-target-modal' }),
}
