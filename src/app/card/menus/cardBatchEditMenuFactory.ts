/*
 * Builds the menu that changes many cards at once: those of a board, of one of its groups, or of
 * an explicit batch. `batchOf` turns the options into two closures, `choose`, which settles the
 * cards, and `send`, which passes them to `cardActions.batch`. Actions that run at once let `send`
 * choose the cards itself. Actions that open a dialog first call `choose` beforehand and hand the
 * resulting promise to `send`, so that the answer applies to the cards that were meant at the
 * click.
 */
import type { GroupsMenuOptions } from '@/app/card-groups/menus/groupsMenuFactory'
import { missingChoices } from '@/app/attributes/editor/missingChoices'
import type { MenuItemSpec, MenuSpec, Section } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { Card, CardGroup, Project } from '@/services/records'
import { BatchAttributeGroup } from '../cardActions/BatchAttributeGroup'
import type { BatchCards, BatchOperation, BatchParams } from '../cardActions/cardBatches'
import { onlineItem } from './cardMenu'
import { lossBelow } from './lossBelow'

declare module '@/app/registry' {
  interface Services {
    cardBatchEditMenuFactory: CardBatchEditMenuFactory
  }
}

export interface BatchMenuOptions {
  project: Project
  /** The board. */
  parent: Card
  /** Limits the batch to one group of the board. */
  group?: Pick<CardGroup, 'id'>
  /** Absent: the cards that the board, or its group, shows under the filter when an item is chosen. */
  batchParams?: BatchParams
}

/**
 * Unlike in the options, `batchParams` is required here, because `batchOf` has filled in the
 * default.
 */
interface Batch extends BatchMenuOptions {
  batchParams: BatchParams
  /** The cards as they are meant now. While a dialog is open, the view may change. */
  choose: (operation: BatchOperation, extra?: BatchCards) => Promise<BatchCards>
  /**
   * Without `cards`, the cards are chosen at the moment of this call. Pass an earlier promise from
   * `choose` to keep an earlier choice.
   */
  send: (operation: BatchOperation, params?: object, cards?: Promise<BatchCards>) => void
}

/** What can be done with many cards at once. */
export class CardBatchEditMenuFactory extends Injectable(
  'attributeGroupMenuFactory',
  'attributeTypes',
  'boardContext',
  'cardActions',
  'cardGroupTypeStore',
  'cardModelStore',
  'cardStore',
  'cardTargetModal',
  'currentUser',
  'groupTypesMenuFactory',
  'rolePermissions',
  'swalService',
) {
  get(options: BatchMenuOptions): MenuSpec {
    return { config: () => () => this.getItems(options) }
  }

  getItems(options: BatchMenuOptions): MenuItemSpec[] {
    const { boardContext, rolePermissions, swalService } = this
    // Nobody has seen which cards it would change.
    if (!options.batchParams && boardContext.isActive() && boardContext.top().searchFailed)
      return missingChoices(null, () => boardContext.refreshFilter())
    const batch = this.batchOf(options)
    const { project, choose, send } = batch
    const may = (action: 'EDIT' | 'ARCHIVE' | 'DELETE') =>
      rolePermissions.isAllowedInProject(project, 'card', action)
    const deleteAll = async () => {
      // Chosen before anything is awaited. The same promise serves the count of sub-cards and the
      // final request, so both speak of the same cards even if the filter changes while the
      // question stands.
      const cards = choose('delete', { with_archived: boardContext.areArchivedIncluded() })
      // A batch may come without `card_ids`, and then the loss is worked out for an empty list.
      const { card_ids = [] } = await cards
      const loss = await lossBelow(card_ids.map((id) => this.cardStore.get(id)))
      return swalService.confirmDelete(null, loss, () => send('delete', {}, cards))
    }
    // Archived cards are the ones to restore, so they are included whether or not the view shows
    // them.
    const restoreAll = () => send('restore', {}, choose('restore', { with_archived: true }))
    const isSignedIn = this.currentUser.isAuthenticated()

    const items: Section = [
      may('EDIT') && this.stateItem(batch),
      may('EDIT') && this.fieldsItem(batch),
      ...(rolePermissions.isAllowedInProjectFuzzy(project, 'card_group', 'MOVE_CARDS')
        ? this.moveItems(batch)
        : []),
      rolePermissions.isAllowedInProjectFuzzy(project, 'card', 'CREATE') &&
        onlineItem(_('Duplicate all cards'), 'files-o', () => send('copy')),
      may('ARCHIVE') && onlineItem(_('Archive all cards'), 'archive', () => send('archive')),
      may('ARCHIVE') && onlineItem(_('Restore all cards'), 'repeat fa-rotate-270', restoreAll),
      may('DELETE') && onlineItem(_('Delete all cards'), 'trash', deleteAll),
      isSignedIn && onlineItem(_('Subscribe to all'), 'bell-o', () => send('subscribe')),
      isSignedIn && onlineItem(_('Unsubscribe to all'), 'bell-slash-o', () => send('unsubscribe')),
    ]
    // Items that the role or the batch rules out are `false` up to here and are dropped now.
    return items.filter((item) => !!item)
  }

  private batchOf(options: BatchMenuOptions): Batch {
    const { boardContext, cardActions } = this
    // Passed on as a function so that the query can be read when the cards are chosen, not when
    // the menu is built. An empty query counts as no filter and gives null.
    const filter = () => (boardContext.isActive() && boardContext.getSearch().query) || null
    const { project, parent, group, batchParams = cardActions.batchOfBoard(parent, group, filter) } = options
    // `batchParams` may be a function that is asked anew for each operation. `extra` is spread
    // last and therefore wins over a key of the same name.
    const choose: Batch['choose'] = async (operation, extra) => ({
      ...(typeof batchParams === 'function' ? await batchParams(operation) : batchParams),
      ...extra,
    })
    // The default for `cards` is evaluated on each call of `send`, which is what ties a plain
    // click to the view of that moment.
    const send: Batch['send'] = (operation, params = {}, cards = choose(operation)) =>
      cardActions.batch(project, operation, params, () => cards)
    return { ...options, batchParams, choose, send }
  }

  private stateItem({ parent, group, batchParams, send }: Batch): MenuItemSpec | false {
    // A state is offered only where one group is known, either from the options or from fixed
    // batch parameters. Parameters in the form of a function name no group before they are called.
    const id = group?.id ?? (typeof batchParams === 'function' ? null : batchParams.group_id)
    if (!id) return false
    const cards = this.cardActions.shownOn(parent, { id }, false)
    // `every` is true for an empty list, so without this check a group with no cards would offer
    // to re-open them.
    if (!cards.length) return false
    // One card that is not completed is enough for the item to complete them all: with two
    // completed and one waiting it reads "Mark all cards as completed".
    return cards.every(({ state }) => state === 'completed')
      ? onlineItem(_('Re-open all cards'), 'square-o', () => send('set_state', { state: 'waiting' }))
      : onlineItem(_('Mark all cards as completed'), 'check-square-o', () =>
          send('set_state', { state: 'completed' }),
        )
  }

  private fieldsItem(batch: Batch): MenuItemSpec | false {
    const { project, parent, batchParams } = batch
    // Group types are kept regardless of `batchable`. Another field stays only if its attribute
    // type is registered and marked as batchable.
    const fields = this.cardModelStore
      .getExtendedModelAttributes(null, project)
      .toArray()
      .filter(({ type }) => type === 'group_type' || this.attributeTypes.get(type)?.batchable)
    // No single card stands for the batch, so the field editors get an object without values that
    // still names the workspace and the board.
    const blank = { attributes: [], project_id: project.id, parent_id: parent.id }
    const items = this.attributeGroupMenuFactory.getItems({
      project,
      attributeGroup: new BatchAttributeGroup(project, fields, batchParams),
      obj: blank,
      groupsMenuOptions: { ...this.groupsOptions(batch), card: null },
    })
    const submenu: MenuItemSpec[] = [{ desc: _('Only shows fields that support batch operations') }, ...items]
    // The length of `items` is tested and not that of `submenu`, which holds the explanatory line
    // even when no field is left.
    return items.length > 0 && { ...onlineItem(_('Set field for all cards'), 'bi-pencil'), submenu }
  }

  private moveItems(batch: Batch): MenuItemSpec[] {
    const contexts = this.groupTypesMenuFactory.get(this.groupsOptions(batch))
    const move = async () => {
      // The cards are settled before the dialog opens. Choosing them after the `await` would take
      // whatever the view shows once a target has been picked.
      const cards = batch.choose('relocate')
      const { board, groups } = await this.cardTargetModal.open()
      // Targets with the ids 4 and 7 are sent as `group_id: [4, 7]`. No chosen group gives an
      // empty list.
      batch.send('relocate', { group_id: groups.map(({ id }) => id), parent_id: board.id }, cards)
    }
    return [
      {
        ...onlineItem(_('Set context for all cards'), 'bi-pencil'),
        submenu: contexts.config,
        options: contexts.options,
      },
      onlineItem(_('Move all cards to'), 'arrow-right', move),
    ]
  }

  /**
   * Turns the callbacks of the groups menu into batch operations. Both the field editors and the
   * context submenu use it, so a change here reaches both.
   */
  private groupsOptions({ project, parent, send }: Batch): GroupsMenuOptions {
    const { rolePermissions } = this
    return {
      parent,
      relocated: ({ id }) => send('relocate', { group_id: id }),
      toggled: ({ id }) => send('add_to_group', { group_id: id }),
      removed: ({ id }) => send('remove_from_group_type', { type_id: id }),
      // A group type can be tied to a field. Selecting such a group also sets that field, so the
      // right to edit the field is needed on top of the right to move cards.
      canSelect: (group) => {
        const fieldId = this.cardGroupTypeStore.tryGet(group?.type_id)?.attribute_id
        return (
          rolePermissions.isAllowedInProject(project, 'card_group', 'MOVE_CARDS', group?.id) &&
          (!fieldId || rolePermissions.isAllowedInProject(project, 'attribute', 'EDIT', fieldId))
        )
      },
      canCreate: rolePermissions.canAddGroup(project),
    }
  }
}
