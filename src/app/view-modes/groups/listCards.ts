import type { OrderBy } from '@/app/card/store/cardUtils'
import { services } from '@/app/registry'
import type { Attribute, Card, CardGroup, Project } from '@/services/records'
import { Matchers } from '@/store'
import type { CardSource } from '../cardSource'

export interface FieldSum {
  attr: Attribute
  type: string
  value: unknown
}

export const byReference: OrderBy = { value: 'ref', reverse: false }

/** Columns of swimlanes know only their own order, and not that of the whole view. */
export function columnOrderOf(source: Pick<CardSource, 'option'>, key: string): OrderBy {
  const own = source.option(`${key}_order`) as OrderBy | null | undefined
  return own?.value ? own : byReference
}

/** Without an order of their own, cards stand as people dragged them: in the group, or in the workspace. */
export function inOrder(cards: readonly Card[], orderBy: OrderBy | null, group?: CardGroup): Card[] {
  if (orderBy) return [...cards].sort(services.cardUtils.getCompareFunc(orderBy))
  const placeOf = (card: Card) =>
    group ? (card.groups.find(({ id }) => id === group.id)?.position ?? 0) : card.position
  return cards
    .map((card) => ({ card, place: placeOf(card) }))
    .sort((a, b) => a.place - b.place || (a.card.id < b.card.id ? -1 : 1))
    .map(({ card }) => card)
}

export const countsAsWork = ({ is_archived, state }: Card): boolean =>
  !is_archived && state !== 'dropped' && state !== 'closed'

export const getFinishedCardsCount = (cards: readonly Card[]): number =>
  cards.filter((card) => card.finished && countsAsWork(card)).length

/** The sums of all fields that can be added up. */
export function getStats(cards: readonly Card[], project?: Project): FieldSum[] {
  const { attributeTypes, cardModelStore } = services
  const ids = new Set(cards.map((card) => card.model_id))
  if (project) ids.add(cardModelStore.getProjectModel(project)?.id ?? null)
  const fields = cardModelStore.scoped({ id: Matchers.any([...ids]) }).getAggregatableAttributes()
  return fields.toArray().flatMap((attr) => {
    const { sum } = attributeTypes.get(attr.type)?.aggregates ?? {}
    const values = cards.flatMap(({ attributes }) => attributes.find(({ id }) => id === attr.id)?.value ?? [])
    return sum ? { attr, type: attr.type, value: sum(values) } : []
  })
}
