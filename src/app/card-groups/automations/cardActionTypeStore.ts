import { withServices } from '@/app/registry'
import type { CardActionType } from '@/services/records'
import { Store, StoreLoader } from '@/store'

/** What the server can do with a card that comes into a group. */
export class CardActionTypeStore extends Store<CardActionType, CardActionTypeStoreLoader> {
  override enableLocalStorage = false
}

export class CardActionTypeStoreLoader extends withServices(
  StoreLoader<CardActionTypeStore>,
  'card_action_typesService',
) {
  loadAll(): Promise<CardActionType[]> {
    return this._loadMany(this.card_action_typesService.list_card_action_types, {})
  }
}
