/*
 * Builds the menu that sets a card's state, with groups that stand for a state first and the
 * built-in states after them. The menu calls config for its items, while watch names the records
 * whose changes matter to them. Choosing either kind of item ends in cardActions.setState.
 */
import { combinedWatch, type MenuItemSpec, type MenuPanelOptions, type MenuWatch } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { Card, CardState, CardStateId } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    statesMenuFactory: StatesMenuFactory
  }
}

export interface StatesMenuOptions {
  /** Only this built-in state, and the groups that stand for it. */
  filters?: CardStateId
  /** No headings. */
  withoutTitles?: boolean
  /** Whether groups that stand for a state are offered; they are, unless this is false. */
  withGroupStates?: boolean
}

/**
 * The inner function builds the items anew at each call, so they follow the card as it is then.
 */
interface StatesMenu {
  config: () => () => MenuItemSpec[]
  options: MenuPanelOptions
}

/** The menu that sets a card's state. */
export class StatesMenuFactory extends Injectable(
  'cardActions',
  'cardGroupStore',
  'cardStateStore',
  'projectStore',
  'rolePermissions',
) {
  get(card: Card, options: StatesMenuOptions = {}): StatesMenu {
    return {
      config: () => () => this.getItems(card, options),
      options: { watch: this.watch(card) },
    }
  }

  watch(card: Card): MenuWatch {
    return combinedWatch(card, this.cardStateStore)
  }

  getItems(
    card: Card,
    { filters, withoutTitles, withGroupStates = true }: StatesMenuOptions = {},
  ): MenuItemSpec[] {
    const { cardStateStore } = this
    const groups = withGroupStates
      ? cardStateStore.getAvailableAliasesForCard(card, filters, this.allowedGroups(card))
      : []
    const states = cardStateStore.getBuiltinStates(filters)
    // Both flags are plain values fixed when the list is built. They change only when getItems
    // runs again.
    const item = (state: CardState, selected: boolean, isDisabled = false): MenuItemSpec => ({
      label: state.label,
      // An empty icon keeps the labels in line.
      icon: state.icon ?? 'fw',
      selected: () => selected,
      disabled: () => isDisabled,
      offline: false,
      action: () => this.cardActions.setState(card, state),
    })
    const title = (subheader: string): MenuItemSpec[] => (withoutTitles ? [] : [{ subheader }])
    // A group's item is selected if the card names it as its alias, or if the card has the state
    // it stands for and is in that group. Headings and the separator appear only next to items
    // that exist.
    return [
      ...(groups.length ? title(_('Groups linked to a state')) : []),
      ...groups.map((state) =>
        item(state, state.id === card.state_alias_id || (state.alias === card.state && isIn(card, state))),
      ),
      ...(groups.length && !withoutTitles ? [{ label: '--' }] : []),
      ...(states.length ? title(_('Built-in States')) : []),
      ...states.map((state) => {
        // While an unarchived group of the card stands for this state, the built-in item is
        // disabled and not selected, so the state shows as chosen at the group alone.
        const isByGroup = this.isInGroupFor(card, state)
        return item(state, state.id === card.state && !card.state_alias_id && !isByGroup, isByGroup)
      }),
    ]
  }

  /** The groups into which the user may move the card; nothing when all are allowed. */
  private allowedGroups({ project_id }: Card) {
    const ids = this.rolePermissions.getGroupsEnablingCardMoving(this.projectStore.get(project_id))
    return Array.isArray(ids) && ids.length ? ids : undefined
  }

  /**
   * A group that the store doesn't hold counts as no match.
   */
  private isInGroupFor({ groups }: Card, state: CardState): boolean {
    return groups.some(({ id }) => {
      const group = this.cardGroupStore.tryGet(id)
      return group?.card_state === state.id && !group.is_archived
    })
  }
}

/**
 * Compares a group's id with a state's id: a state that stands for a group carries the id of that
 * group.
 */
const isIn = ({ groups }: Card, { id }: CardState) => groups.some((membership) => membership.id === id)
