import type { GroupsMenuOptions } from '@/app/card-groups/menus/groupsMenuFactory'
import type { MenuItemSpec, MenuSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { Card, CardGroup, Project } from '@/services/records'
import { BatchAttributeGroup } from '../cardActions/BatchAttributeGroup'
import type { BatchCards, BatchOperation, BatchParams } from '../cardActions/cardBatches'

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

interface Batch extends BatchMenuOptions {
  batchParams: BatchParams
  send: (operation: BatchOperation, params?: object, extra?: BatchCards) => void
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
    const batch = this.batchOf(options)
    const { project, send } = batch
    const may = (action: 'EDIT' | 'ARCHIVE' | 'DELETE') =>
      rolePermissions.isAllowedInProject(project, 'card', action)
    const item = (label: string, icon: string, action: () => unknown) => ({ label, icon, action })
    const deleteAll = () => send('delete', {}, { with_archived: boardContext.areArchivedIncluded() })

    const items = [
      may('EDIT') && [...this.stateItems(batch), ...this.fieldItems(batch)],
      rolePermissions.isAllowedInProjectFuzzy(project, 'card_group', 'MOVE_CARDS') && this.moveItems(batch),
      rolePermissions.isAllowedInProjectFuzzy(project, 'card', 'CREATE') && [
        item(_('Duplicate all cards'), 'files-o', () => send('copy')),
      ],
      may('ARCHIVE') && [
        item(_('Archive all cards'), 'archive', () => send('archive')),
        item(_('Restore all cards'), 'repeat fa-rotate-270', () => send('restore', {}, { with_archived: true })),
      ],
      may('DELETE') && [item(_('Delete all cards'), 'trash', () => void swalService.confirmDelete(deleteAll))],
      !!this.currentUser.id && [
        item(_('Subscribe to all'), 'bell-o', () => send('subscribe')),
        item(_('Unsubscribe to all'), 'bell-slash-o', () => send('unsubscribe')),
      ],
    ]
    return items.flatMap((some) => some || []).map((one) => ({ ...one, offline: false }))
  }

  private batchOf(options: BatchMenuOptions): Batch {
    const { boardContext, cardActions } = this
    const filter = () => (boardContext.isActive() && boardContext.getSearch().query) || null
    const { project, parent, group, batchParams = cardActions.batchOfBoard(parent, group, filter) } = options
    const send: Batch['send'] = (operation, params = {}, extra) =>
      cardActions.batch(project, operation, params, async () => ({
        ...(typeof batchParams === 'function' ? await batchParams(operation) : batchParams),
        ...extra,
      }))
    return { ...options, batchParams, send }
  }

  private stateItems({ parent, group, batchParams, send }: Batch) {
    const id = group?.id ?? (typeof batchParams === 'function' ? null : batchParams.group_id)
    const cards = id ? this.cardStore.scopedByParentAndGroup(parent, { id }, false).query().toArray() : []
    if (!cards.length) return []
    const [label, icon, state] = cards.every((card) => card.state === 'completed')
      ? [_('Re-open all cards'), 'square-o', 'waiting']
      : [_('Mark all cards as completed'), 'check-square-o', 'completed']
    return [{ label, icon, action: () => send('set_state', { state }) }]
  }

  private fieldItems(batch: Batch) {
    const { project, parent, batchParams } = batch
    const fields = this.cardModelStore
      .getExtendedModelAttributes(null, project)
      .toArray()
      .filter(({ type }) => type === 'group_type' || this.attributeTypes.get(type)?.batchable)
    const blank = { attributes: [], project_id: project.id, parent_id: parent.id }
    const items = this.attributeGroupMenuFactory.getItems({
      project,
      attributeGroup: new BatchAttributeGroup(project, fields, batchParams),
      obj: blank,
      groupsMenuOptions: { ...this.groupsOptions(batch), card: null },
    })
    const submenu: MenuItemSpec[] = [{ desc: _('Only shows fields that support batch operations') }, ...items]
    return items.length ? [{ label: _('Set field for all cards'), icon: 'bi-pencil', submenu }] : []
  }

  private moveItems(batch: Batch) {
    const contexts = this.groupTypesMenuFactory.get(this.groupsOptions(batch))
    const move = async () => {
      const { board, groups } = await this.cardTargetModal.open()
      batch.send('relocate', { group_id: groups.map(({ id }) => id), parent_id: board.id })
    }
    return [
      {
        label: _('Set context for all cards'),
        icon: 'bi-pencil',
        submenu: contexts.config,
        options: contexts.options,
      },
      { label: _('Move all cards to'), icon: 'arrow-right', action: () => void move() },
    ]
  }

  private groupsOptions({ project, parent, send }: Batch): GroupsMenuOptions {
    const { rolePermissions } = this
    return {
      parent,
      relocated: ({ id }) => send('relocate', { group_id: id }),
      toggled: ({ id }) => send('add_to_group', { group_id: id }),
      removed: ({ id }) => send('remove_from_group_type', { type_id: id }),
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
