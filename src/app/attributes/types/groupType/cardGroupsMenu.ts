import type { MenuSpec } from '@/app/common/menu'
import { services } from '@/app/registry'
import type { Card, CardGroupType } from '@/services/records'

/** Puts a card into the groups of a field's type. */
export const cardGroupsMenu = (card: Card, groupType: CardGroupType): MenuSpec =>
  services.groupsMenuFactory.get({
    card,
    parent: services.cardStore.tryGet(card.parent_id) ?? card,
    groupType,
    noCloseAfterToggle: !groupType.one_group_per_card,
  })
