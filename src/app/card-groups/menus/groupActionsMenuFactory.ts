/*
 * Builds the menu of one card group. The group's board, its project and the user's right to edit
 * are worked out once per build and handed to the methods that make the sections, each of which
 * leaves out what doesn't fit. Sections are joined in a fixed order, and that order also decides
 * which page a caller's startAt leads to. Changes go through changeGroup, the group actions or
 * dialogs that ask first.
 */
import {
  combinedWatch,
  joinSections,
  type MenuItemSpec,
  type MenuPath,
  type MenuSpec,
  type Section,
} from '@/app/common/menu'
import { addedItems } from '@/app/common/menu/addedItems'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { Card, CardGroup, CardStateId, Project } from '@/services/records'
import { automationsPanel } from '../automations/automationsPanel'
import { isDynamic } from '../dynamicGroup'
import { changeGroup } from './groupLook'
import { askToArchive, askToDelete, offerStateToCards } from './groupQuestions'
import { dateItems, styleItem, subscriptionItems } from './groupSettingItems'
import { groupActionMenuActions } from './menuExtensions'
import type { OrderByMenuOptions } from './orderByMenuFactory'

declare module '@/app/registry' {
  interface Services {
    groupActionsMenuFactory: GroupActionsMenuFactory
  }
}

export type GroupMenuPage = 'orderBy' | 'automations' | 'dates'

/**
 * The options are also passed whole to the order menu, hence the extension.
 */
export interface GroupActionsMenuOptions extends OrderByMenuOptions {
  /** The board; absent: the open one, if that uses the group. */
  parent?: Card | null
  showOrderBy?: boolean
  /** Lets the user type another title, where the caller shows it. */
  rename?: (group: CardGroup) => void
  /** The submenu that shows first, if it is offered. */
  startAt?: GroupMenuPage
}

/**
 * What the sections need to know, worked out anew for each build. Without a known board, parent
 * and project are both null.
 */
interface Place {
  group: CardGroup
  parent: Card | null
  project: Project | null
  mayEdit: boolean
}

/**
 * Passed to the permission checks when no project is known: it carries no permissions, so the
 * checks need no case for null.
 */
const noRights = { id: 0, user_permissions: [] }

/** All that can be set in one group, and done with it. */
export class GroupActionsMenuFactory extends Injectable(
  'boardContext',
  'cardBatchEditMenuFactory',
  'cardGroupActions',
  'cardGroupRolesModal',
  'cardGroupStore',
  'cardGroupSubscriptionStore',
  'cardGroupTypeStore',
  'cardStateStore',
  'connectivity',
  'orderByMenuFactory',
  'projectStore',
  'rolePermissions',
) {
  /**
   * Refuses dynamic groups, so callers must test with isDynamic first. The items are built
   * whenever the inner function of config runs, but defaultPath is worked out once, here.
   */
  get(group: CardGroup, options: GroupActionsMenuOptions = {}): MenuSpec {
    if (isDynamic(group)) throw new Error('Group Action Menu is not available for dynamic group')
    return {
      config: () => () => this.getActionItems(group, options),
      options: { title: () => group.title, watch: combinedWatch(group, this.cardGroupSubscriptionStore) },
      defaultPath: options.startAt && this.pathTo(options.startAt, this.getActionItems(group, options)),
    }
  }

  getActionItems(group: CardGroup, options: GroupActionsMenuOptions = {}): MenuItemSpec[] {
    // A parent of null counts as absent too, and falls back to the open board.
    const parent = options.parent ?? this.openBoardOf(group)
    const project = parent && this.projectStore.tryGetForCard(parent)
    const mayEdit = this.rolePermissions.canEditGroup(project ?? noRights, group.id)
    const place = { group, parent, project, mayEdit }
    // The order matters beyond looks: pathTo counts positions in this list. Extensions come late,
    // after the built-in pages that startAt can name, so they don't shift those.
    return joinSections([
      mayEdit ? [styleItem(group), ...this.stateItems(place)] : [],
      [this.orderItem(place, options), ...this.cardItems(place)],
      this.planningItems(place),
      project?.can_edit && !project.is_template ? subscriptionItems(group) : [],
      addedItems(groupActionMenuActions.get(), group),
      this.lifeItems(place, options),
    ])
  }

  /**
   * Gives null when no board is open or the open one doesn't use the group. Items that need a
   * board are then left out.
   */
  private openBoardOf(group: CardGroup): Card | null {
    const { boardContext } = this
    return boardContext.isActive() && boardContext.isGroupUsedInActiveBoard(group)
      ? boardContext.getBoard()
      : null
  }

  private pathTo(page: GroupMenuPage, items: MenuItemSpec[]): MenuPath | undefined {
    // Pages are numbered by the items that open one, so headings, select boxes and plain actions
    // don't count.
    const openers = items.filter(({ submenu }) => submenu)
    const index = openers.findIndex(({ submenuKey }) => submenuKey === page)
    // An item marked offline: false can't be opened without a connection, so the menu then starts
    // at its first page. The order item has no such mark and can still be the start.
    if (index < 0 || (openers[index].offline === false && this.connectivity.offline)) return
    // The second step is one more than the index: with style, order, actions, automations and
    // dates, dates has index 4 and the path is [[1, 0], [5, 0]].
    return [
      [1, 0],
      [index + 1, 0],
    ]
  }

  private stateItems({ group, project }: Place): MenuItemSpec[] {
    // "None" has to stay first, as the select box falls back to the first choice when the group
    // has no state or one that isn't listed.
    const choices = [{ id: null, label: _('None') }, ...this.cardStateStore.getBuiltinStates()]
    const label = _('Associate a state to this group:')
    const select = async ({ id }: { id: CardStateId | null }) => {
      if (id === group.card_state) return
      // The group is saved first. If that is refused, the await throws and the cards are not
      // touched.
      await changeGroup(group, { card_state: id })
      // Clearing the state offers nothing for the cards. Otherwise the user needs rights on the
      // cards as well as on the group.
      if (id && project && this.rolePermissions.isAllowedInProject(project, 'card', ['EDIT', 'SWITCH_MODEL']))
        offerStateToCards(group, id)
    }
    return [
      { subheader: label },
      {
        selectbox: true,
        label,
        selectOptions: choices,
        optionsLabelProperty: 'label',
        defaultValue: choices.find(({ id }) => id === group.card_state) ?? choices[0],
        select,
      },
    ]
  }

  private orderItem({ parent }: Place, options: GroupActionsMenuOptions): MenuItemSpec | undefined {
    // Needs a caller that asks for it and a board whose project is the active one.
    if (!options.showOrderBy || !parent || !this.boardContext.isActiveProject(parent.project_id)) return
    const submenu = this.orderByMenuFactory.get(options).config
    return { label: _('Order by'), icon: 'sort-amount-desc', submenuKey: 'orderBy', submenu }
  }

  private cardItems({ group, parent, project, mayEdit }: Place): Section {
    // Templates and archived groups get no actions on cards and no automations. The batch items
    // don't need mayEdit, unlike the automations.
    if (!parent || !project || project.is_template || group.is_archived) return []
    const batches = this.cardBatchEditMenuFactory.getItems({ project, parent, group })
    return [
      batches.length > 0 && { label: _('Actions on cards'), icon: 'magic', offline: false, submenu: batches },
      mayEdit && {
        label: _('Automations'),
        icon: 'bolt',
        offline: false,
        submenuKey: 'automations',
        ...automationsPanel({ group, parent, project }),
      },
    ]
  }

  private planningItems({ group, parent, project, mayEdit }: Place): Section {
    if (!parent || !project || project.is_template || group.is_archived) return []
    // Reads the groups when clicked, not when the menu is built. The dialog gets those of the same
    // type in order of position, with this one in focus.
    const openPermissions = () => {
      const groups = this.cardGroupStore.scopedByType(
        this.cardGroupTypeStore.tryGet(group.type_id),
        parent,
        false,
      )
      void this.cardGroupRolesModal.open(project, groups.query().sortBy('position').toArray(), group)
    }
    // A project owned by a single user never offers this, whatever rights that user has.
    const hasRoles = project.owner.type !== 'user' && this.rolePermissions.canManageMembers(project)
    return [
      mayEdit && {
        label: _('Set date range'),
        icon: 'calendar',
        offline: false,
        submenuKey: 'dates',
        submenu: () => () => dateItems(group),
        options: { watch: combinedWatch(group) },
      },
      hasRoles && { label: _('Permissions'), icon: 'bi-key-fill', offline: false, action: openPermissions },
    ]
  }

  private lifeItems({ group, project, mayEdit }: Place, { rename }: GroupActionsMenuOptions): Section {
    const { boardContext } = this
    // Each of these items needs a connection.
    const item = (label: string, icon: string, action: () => unknown) => ({
      label,
      icon,
      action,
      offline: false,
    })
    // Whether the board includes all descendants is read at the click, and counts as false when no
    // board is open.
    const archive = () =>
      askToArchive(group, boardContext.isActive() && boardContext.areAllDescendantsIncluded())
    // Archive and Restore exclude each other through is_archived. Archiving also needs a known
    // project that is no template, while restoring needs only the right to edit, and deleting has
    // a right of its own.
    const canArchive = mayEdit && !group.is_archived && !!project && !project.is_template
    return [
      mayEdit && rename && item(_('Rename'), 'bi-pencil', () => rename(group)),
      canArchive && item(_('Archive'), 'archive', archive),
      mayEdit &&
        group.is_archived &&
        item(_('Restore'), 'repeat fa-rotate-270', () => this.cardGroupActions.restore(group)),
      this.rolePermissions.canDeleteGroup(project ?? noRights, group.id) &&
        item(_('Delete'), 'trash', () => askToDelete(group)),
    ]
  }
}
