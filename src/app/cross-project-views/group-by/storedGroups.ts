import { services } from '@/app/registry'
import type { Attribute, Card, CardGroup, CardGroupType, Id } from '@/services/records'
import type { Grouped } from './GroupBy'

/** Whether a card's type has the field. Cards without it stand in no list of a view that groups by it. */
export function canHold(field: Attribute | null | undefined, { project }: Grouped): (card: Card) => boolean {
  if (!field || field.model_is_base) return () => true
  const inModels = services.cardModelStore.getModelsWithAttributes({ id: field.id }, project)
  const ids = new Set<Id | null>(inModels.map(({ id }) => id))
  return (card) => ids.has(card.model_id)
}

/** The groups of a type, and the cards of the view that are in none of those which count there. */
export function storedGroups(type: CardGroupType, view: Grouped) {
  const { cardGroupStore, cardModelStore } = services
  const groups = cardGroupStore.scoped({
    type_id: type.id,
    ...(!view.includeArchived && { is_archived: false }),
  })

  function counts(group: CardGroup | null): boolean {
    if (!group) return false
    if (type.scope === 'org') return group.owner?.id === type.owner.id && group.owner.type === type.owner.type
    return type.scope !== 'project' || !view.project || group.parent_id === view.project.top_level_card.id
  }
  const hasField = canHold(type.attribute_id ? cardModelStore.getAttribute(type.attribute_id) : null, view)
  const ungrouped = view.cards.scoped(
    (card) => hasField(card) && !card.groups.some(({ id }) => counts(groups.tryGet(id))),
  )
  return { groups, ungrouped }
}
