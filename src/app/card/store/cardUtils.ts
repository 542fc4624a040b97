import type { AttributeGroup } from '@/app/attributes/AttributeGroup'
import { cmp } from '@/app/attributes/values'
import { Injectable } from '@/app/registry'
import type { Card } from '@/services/records'
import { compareValues } from '@/store'

/** How users order the cards of a list; without it, the order is the one they dragged them into. */
export interface OrderBy {
  /** A property of cards, the id of a field, or that of a context with a minus before it. */
  value: 'ref' | 'title' | 'state' | 'nb_children' | 'created_at' | '-updated_at' | number
  reverse?: boolean
}

type Compare = (a: Card, b: Card) => number

const properties: unknown[] = ['ref', 'title', 'nb_children', 'created_at', '-updated_at']

/** Compares cards in the same way in every list that offers an order. */
export class CardUtils extends Injectable('cardGroupStore', 'cardModelStore', 'cardStateStore') {
  getCompareFunc(
    { value, reverse = false }: OrderBy,
    options: { states?: readonly string[]; attrGroup?: AttributeGroup } = {},
  ): Compare {
    if (properties.includes(value)) return byProperty(value as string, reverse)
    if (value === 'state') {
      const states = options.states ?? this.cardStateStore.getBuiltinStates().map(({ id }) => String(id))
      return byRank((card) => states.indexOf(card.state), reverse)
    }
    if (typeof value === 'number' && value < 0) return this.byContext(-value, reverse)
    const fields = options.attrGroup ?? this.cardModelStore.getAttributesFromModels()
    const field = fields.get(value)
    return field ? fields.makeComparisonFunc(field, reverse) : () => 0
  }

  /** By the first of their groups in the alphabet. Cards without one come last either way. */
  private byContext(typeId: number, reverse: boolean): Compare {
    const titles = new Map<Card, string | undefined>()
    const titleOf = (card: Card) => {
      if (!titles.has(card)) {
        const own = card.groups.filter(({ type_id }) => type_id === typeId)
        const named = own.map(({ id, title }) => this.cardGroupStore.tryGet(id)?.title ?? title ?? '')
        titles.set(card, named.sort(cmp).at(0))
      }
      return titles.get(card)
    }
    return (a, b) => {
      const [ofA, ofB] = [titleOf(a), titleOf(b)]
      if (ofA === undefined || ofB === undefined) return Number(ofA === undefined) - Number(ofB === undefined)
      return reverse ? cmp(ofB, ofA) : cmp(ofA, ofB)
    }
  }
}

function byProperty(value: string, reverse: boolean): Compare {
  const property = value.replace(/^-/, '') as keyof Card
  const direction = reverse === value.startsWith('-') ? 1 : -1
  return (a, b) => direction * compareValues(a[property], b[property])
}

const byRank = (rank: (card: Card) => number, reverse: boolean): Compare =>
  reverse ? (a, b) => rank(b) - rank(a) : (a, b) => rank(a) - rank(b)
