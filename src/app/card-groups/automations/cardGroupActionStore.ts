import { withServices } from '@/app/registry'
import type { CardGroupAction, Id } from '@/services/records'
import { silently, Store, StoreLoader } from '@/store'

/** The automations of the groups whose menus have shown them. */
export class CardGroupActionStore extends Store<CardGroupAction, CardGroupActionStoreLoader> {
  override enableLocalStorage = false

  scopedByGroup(group: { id: Id }): this {
    return this.scoped({ group_id: group.id })
  }
}

export class CardGroupActionStoreLoader extends withServices(
  StoreLoader<CardGroupActionStore>,
  'card_groupsService',
) {
  /** No event tells that an automation was removed: those that the answer lacks go here. */
  loadAll(group: { id: Id }, parent: { id: Id }): Promise<CardGroupAction[]> {
    return silently(async () => {
      const held = this.store.scopedByGroup(group).query().toArray()
      const params = { card_id: parent.id, group_id: group.id }
      const listed = await this._loadMany(this.card_groupsService.list_actions, params)
      for (const { id } of held) if (!listed.some((other) => other.id === id)) this.store.removeAll({ id })
      return listed
    })
  }
}
