import { live } from '@/app/live'
import { Injectable } from '@/app/registry'
import type { Card, CardGroup, Id } from '@/services/records'
import type { CardSource, GroupLevel } from '../cardSource'
import { columnOrderOf } from '../groups/listCards'
import { ungroupedTitleOf } from '../groups/useLevel'
import { listKey } from '../groups/useListSettings'

declare module '@/app/registry' {
  interface Services {
    cardMatrixUtils: CardMatrixUtils
  }
}

/** The cards of each cell, by lane and column. The first lane and the first column hold those without a group there. */
export type CardMatrix = Card[][][]

type Source = Pick<CardSource, 'cards' | 'levels' | 'cardsIn' | 'option'>
type Compare = (a: Card, b: Card) => number

const ungrouped = [0]

/** Lays out cards that are grouped twice. */
export class CardMatrixUtils extends Injectable('cardModelStore', 'cardUtils') {
  /** A computed value that asks follows the cards, and the order of each column. */
  build(columnGroups: readonly CardGroup[], laneGroups: readonly CardGroup[], source: Source): CardMatrix {
    const titles = [ungroupedTitleOf(source.levels[0]), ...columnGroups.map((group) => live(group).title)]
    const orders = titles.map((title) =>
      this.cardUtils.getCompareFunc(columnOrderOf(source, listKey('groups', title))),
    )
    const matrix = Array.from({ length: laneGroups.length + 1 }, () => titles.map((): Card[] => []))
    const [columns, lanes] = [placesOf(columnGroups, source), placesOf(laneGroups, source)]
    const tests = source.levels.map((level) => this.canHoldFieldOf(level))

    for (const card of live(source.cards).query()) {
      if (!tests.every((canHold) => canHold(card))) continue
      for (const lane of lanes.get(card) ?? ungrouped) {
        for (const column of columns.get(card) ?? ungrouped)
          insert(matrix[lane][column], card, orders[column])
      }
    }
    return matrix
  }

  /** Cards whose type lacks the field that is grouped by stand nowhere. */
  private canHoldFieldOf(level: GroupLevel): (card: Card) => boolean {
    const field = level.getAttribute()
    if (!field || field.model_is_base) return () => true
    const models = live(this.cardModelStore).getModelsWithAttributes({ id: field.id }, null)
    const ids = new Set<Id | null>(models.map(({ id }) => id))
    return (card) => ids.has(card.model_id)
  }
}

/** The groups themselves say which cards are theirs: so cells, headers and the other modes never disagree. */
function placesOf(groups: readonly CardGroup[], source: Source): Map<Card, number[]> {
  const places = new Map<Card, number[]>()
  groups.forEach((group, index) => {
    // Most cards are in this group alone, and share one list.
    const here = [index + 1]
    for (const card of source.cardsIn(group)) places.set(card, places.get(card)?.concat(here) ?? here)
  })
  return places
}

function insert(cell: Card[], card: Card, compare: Compare): void {
  try {
    cell.splice(placeIn(cell, card, compare), 0, card)
  } catch {
    // A value that cannot be compared must not hide its card.
    cell.push(card)
  }
}

/** Behind those that are equal, such as cards that have no number yet. */
function placeIn(cell: readonly Card[], card: Card, compare: Compare): number {
  let low = 0
  let high = cell.length - 1
  while (low <= high) {
    const probe = (low + high) >> 1
    if (compare(cell[probe], card) <= 0) low = probe + 1
    else high = probe - 1
  }
  return low
}
