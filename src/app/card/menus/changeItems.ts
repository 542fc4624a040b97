/*
 * Makes the sections of a card's menu that change its state, fields, groups and type. Both
 * functions read the facts gathered in `CardMenu` and the rights of the role, and return a section
 * whose unavailable items are falsy. Larger choices are submenus made by other factories, whose
 * `config` and `options` are passed on so that the submenu keeps its own settings.
 */
import type { Section } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import { onlineItem, type CardMenu } from './cardMenu'

export function stateItems({ card, project, isInUse }: CardMenu): Section {
  const { cardActions, cardStateStore, rolePermissions, statesMenuFactory } = services
  // The main card of a workspace and archived cards have no state to set here.
  if (!isInUse || !rolePermissions.canEditCard(project, card.id)) return []
  // A finished card gets no shortcuts to completed states but keeps "Mark as ...", through which
  // another state can be chosen.
  const completed = card.finished ? [] : cardStateStore.getAvailableForCard(card, 'completed')
  const withGroupStates = rolePermissions.isAllowedInProjectFuzzy(project, 'card_group', 'MOVE_CARDS')
  const states = statesMenuFactory.get(card, { withGroupStates })
  return [
    ...completed.map((state) =>
      onlineItem(_('Mark as {state}', { state: state.label }), state.icon, () =>
        cardActions.setState(card, state),
      ),
    ),
    { ...onlineItem(_('Mark as ...'), 'gavel'), submenu: states.config, options: states.options },
    card.board_created && onlineItem(_('Deactivate board'), 'times', () => cardActions.removeBoard(card)),
  ]
}

/** Fields, groups and card type. */
export function fieldItems({ card, project, options, isArchived }: CardMenu): Section {
  const {
    attributeGroupMenuFactory,
    cardModelStore,
    groupTypesMenuFactory,
    modelsMenuFactory,
    rolePermissions,
  } = services
  // Tests `isArchived` and not `isInUse`, so the main card of a workspace still gets its fields
  // although it gets no states.
  if (isArchived) return []
  const { attributes: attributeGroup } = cardModelStore.getCardCompositeModel(card)
  const fields = options.editable
    ? attributeGroupMenuFactory.getItems({ project, attributeGroup, obj: card })
    : []
  // The chain gives `false` at the first condition that fails and the menu otherwise, so the
  // submenu is not even built without the rights.
  const contexts =
    !options.hideGroupTypes &&
    rolePermissions.canEditCard(project, card.id) &&
    rolePermissions.isAllowedInProjectFuzzy(project, 'card_group', 'MOVE_CARDS') &&
    rolePermissions.canAddCard(project) &&
    groupTypesMenuFactory.get({ card })
  const types =
    options.editable &&
    rolePermissions.isAllowedInProject(project, 'card', 'SWITCH_MODEL', card.id) &&
    modelsMenuFactory.get(card)
  return [
    fields.length > 0 && { ...onlineItem(_('Edit fields'), 'bi-pencil'), submenu: fields },
    contexts && {
      ...onlineItem(_('Set context'), 'bi-pencil'),
      submenu: contexts.config,
      options: contexts.options,
    },
    types && {
      ...onlineItem(_('Set card type'), 'bi-pencil-square'),
      submenu: types.config,
      options: types.options,
    },
  ]
}
