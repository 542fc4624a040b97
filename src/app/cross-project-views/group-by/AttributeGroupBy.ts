/*
 * Groups the cards of a view by one field, in one of two ways. If the field points to a group type
 * that can be found, storedGroups supplies both the groups and the ungrouped cards. Otherwise the
 * field's type fills a store of this object's own and may start watchers, which run until
 * removeWatchers is called.
 */
import { services } from '@/app/registry'
import type { Attribute, CardGroupType, GroupBySpec } from '@/services/records'
import type { Off } from '@/store'
import { GroupBy, type Grouped } from './GroupBy'
import { canHold, storedGroups } from './storedGroups'

export class AttributeGroupBy extends GroupBy {
  private readonly field: Attribute
  private readonly groupType: CardGroupType | null
  private readonly watchersOff?: Off | void

  constructor(spec: GroupBySpec, view: Grouped) {
    super(spec, view)
    const { attributeTypes, cardGroupTypeStore, cardModelStore } = services
    // The field must exist, which getCleanGroupBySpecsFromView checks; without it the next line
    // throws.
    const field = (this.field = cardModelStore.getAttribute(spec.id)!)
    this.groupType = field.type === 'group_type' ? cardGroupTypeStore.tryGet(field.group_type_id) : null
    if (this.groupType) {
      const { groups, ungrouped } = storedGroups(this.groupType, view)
      this.groupStore = groups
      this.ungroupedCardsStore = ungrouped
      return
    }
    const type = attributeTypes.get(field.type)
    const owner = cardModelStore.getAttributeOwner(field)
    // A field type without this method leaves the group store empty.
    this.watchersOff = type?.fillCardGroupByStore?.(null, owner, field, this.getGroupStore())
    const hasField = canHold(field, view)
    this.ungroupedCardsStore = view.cards.scoped(
      (card) => hasField(card) && !card.attributes.some(({ id }) => id === field.id),
    )
  }

  getLabel(): string {
    return this.field.name
  }

  override getAttribute(): Attribute {
    return this.field
  }

  override getGroupType(): CardGroupType | null {
    return this.groupType
  }

  override removeWatchers(): void {
    this.watchersOff?.()
  }
}
