/*
 * Groups cards by a stored group type, putting the stores from storedGroups in place of the
 * defaults that the GroupBy constructor set.
 */
import { services } from '@/app/registry'
import type { CardGroupType, GroupBySpec } from '@/services/records'
import { GroupBy, type Grouped } from './GroupBy'
import { storedGroups } from './storedGroups'

export class GroupTypeGroupBy extends GroupBy {
  private readonly groupType: CardGroupType

  constructor(spec: GroupBySpec, view: Grouped) {
    super(spec, view)
    // The type must exist, as getCleanGroupBySpecsFromView makes sure.
    this.groupType = services.cardGroupTypeStore.get(spec.id)
    const { groups, ungrouped } = storedGroups(this.groupType, view)
    this.groupStore = groups
    this.ungroupedCardsStore = ungrouped
    // False lets a card stand in several groups.
    this.oneGroupPerCard = this.groupType.one_group_per_card
  }

  getLabel(): string {
    return this.groupType.name
  }

  override getGroupType(): CardGroupType {
    return this.groupType
  }
}
