import { groupWidget } from '@/app/attributes/representation/groupWidget'
import type { ReprWidget } from '@/app/attributes/representation/reprWidget'
import { live } from '@/app/live'
import { services } from '@/app/registry'
import type { Attribute, Card } from '@/services/records'
import type { TileView } from './tileView'

interface Wanted {
  fields: Attribute[]
  view: TileView
  isShown: (name: string) => boolean
  /** Leaves out the groups by which the view groups its cards: the list around the tile says them. */
  filterActiveBoardGroupBy?: boolean
}

export interface TileWidgets {
  widgets: ReprWidget[]
  avatars: ReprWidget[]
  /** Strips of colour. */
  labels: ReprWidget[]
}

/** One label for each group of the card that no field stands for. */
function groupLabels(card: Card, { view, isShown, filterActiveBoardGroupBy }: Wanted): ReprWidget[] {
  if (!card.groups.length || !view.isCardInActiveProject(card)) return []
  const { cardGroupStore, cardGroupTypeStore } = services
  return card.groups.flatMap(({ id, type_id }): ReprWidget[] => {
    if (type_id === null || (filterActiveBoardGroupBy && view.isViewGroupedByGroupType(type_id))) return []
    // Followed here for the labels of fields, too.
    const group = cardGroupStore.exists(id) && live(cardGroupStore.get(id))
    const groupType = cardGroupTypeStore.exists(type_id) && live(cardGroupTypeStore.get(type_id))
    if (!group || !groupType || groupType.attribute_id || group.is_archived || !isShown(groupType.name)) {
      return []
    }
    return [groupWidget(group, groupType)]
  })
}

/** All that a card's comments, fields and groups show on its tile. */
export function tileWidgets(card: Card, wanted: Wanted): TileWidgets {
  const { attributeRepr } = services
  const { fields, view, isShown, filterActiveBoardGroupBy } = wanted
  const ofFields = fields.flatMap((field) => attributeRepr.getAttributeWidgets(field, card))
  const all = [...attributeRepr.filter(attributeRepr.aggregate(ofFields)), ...groupLabels(card, wanted)]
  if (card.nb_comments > 0 && isShown('__comments__')) {
    all.unshift({ type: 'counter', iconClass: 'bi-chat-left', value: card.nb_comments })
  }
  const result: TileWidgets = { widgets: [], avatars: [], labels: [] }
  for (const widget of all) {
    const { type, groupType } = widget
    if (filterActiveBoardGroupBy && groupType && view.isViewGroupedByGroupType(groupType.id)) continue
    const list = type === 'avatar' ? 'avatars' : type === 'border' ? 'labels' : 'widgets'
    result[list].push(widget)
  }
  return result
}
