/*
 * Loads groups for a board and sees to it that their types are loaded too. Single groups go
 * through `get`, lists through `_loadMany` and `_processLoadManyResponse`, and both paths meet in
 * `loadTypes`. That asks `cardGroupTypeStore` what is missing and fetches the rest through the
 * type store's own loader.
 */
import { withServices } from '@/app/registry'
import type { Card, CardGroup, CardGroupType, Id } from '@/services/records'
import { silently, StoreLoader } from '@/store'
import type { CardGroupStore } from './cardGroupStore'

type Board = Pick<Card, 'id'>

/** Brings groups from the server. Nobody gets a group before its type is known, unless the type cannot be had. */
export class CardGroupStoreLoader extends withServices(
  StoreLoader<CardGroupStore>,
  'card_groupsService',
  'cardGroupTypeStore',
  'cardStore',
) {
  get = this._getter((access, parent: Board, id: Id) =>
    silently(async () => {
      // The group has to be here first, since only it tells which type to ask for.
      const result = await access(id, this.card_groupsService.get, { card_id: parent.id, group_id: id })
      await this.loadTypes([result])
      return result
    }),
  )

  /** Through any card of the workspace; always asks the server. */
  loadByCard(card: Board, id: Id): Promise<CardGroup> {
    return this.get.load(card, id)
  }

  loadAllOfType(groupType: Pick<CardGroupType, 'id'>, parent: Board): Promise<CardGroup[]> {
    const params = { card_id: parent.id, type_id: groupType.id }
    return this._loadMany(this.card_groupsService.list_all, params)
  }

  loadAllArchivedOfType(groupType: Pick<CardGroupType, 'id'>, parent: Board): Promise<CardGroup[]> {
    const params = { card_id: parent.id, type_id: groupType.id }
    return this._loadMany(this.card_groupsService.list_archived, params)
  }

  loadAllAvailableForCard(card: Board): Promise<CardGroup[]> {
    return this._loadMany(this.card_groupsService.list_all, { card_id: card.id })
  }

  override async _processLoadManyResponse(groups: CardGroup[]): Promise<CardGroup[]> {
    // Must come before the call to `super`, which hands the groups on.
    await this.loadTypes(groups)
    return super._processLoadManyResponse(groups)
  }

  private async loadTypes(groups: readonly CardGroup[]): Promise<void> {
    // Keyed by type, so two groups of type 7 lead to one request. The group is kept as the value
    // because its board tells through which workspace to ask.
    const missing = new Map<Id, CardGroup>()
    for (const group of groups) {
      const { type_id } = group
      if (type_id !== null && !this.cardGroupTypeStore.exists(type_id)) missing.set(type_id, group)
    }
    // `allSettled` never rejects, so a type that can't be loaded doesn't hold back the groups.
    await Promise.allSettled([...missing.values()].map((group) => this.loadType(group)))
  }

  /** Through the workspace of its board; the types of teams belong to none. */
  private async loadType({ type_id, parent_id }: CardGroup): Promise<void> {
    const board = parent_id == null ? null : await this.cardStore.loader().get(parent_id)
    // A null board is passed on as null, which makes the type loader ask without a workspace.
    await this.cardGroupTypeStore.loader().get(board && { id: board.project_id }, Number(type_id))
  }
}
