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

const ungrouped: readonly number[] = [0]
const nowhere: readonly number[] = []

/** Lays out cards that are grouped twice. A computed value that asks follows the cards, and the order of each column. */
export class CardMatrixUtils extends Injectable('cardModelStore', 'cardUtils') {
  build(columnGroups: readonly CardGroup[], laneGroups: readonly CardGroup[], source: Source): CardMatrix {
    const lanes = [cardsWithoutLane(laneGroups, source), ...laneGroups.map((group) => source.cardsIn(group))]
    return lanes.map(this.columnsOf(columnGroups, source).cellsOf)
  }

  /** For a lane at a time: few of them show. */
  columnsOf(groups: readonly CardGroup[], source: Source) {
    // The groups themselves say which cards are theirs: so cells, headers and the other modes never disagree.
    const places = new Map<Card, number[]>()
    groups.forEach((group, index) => {
      // Most cards are in this group alone, and share one list.
      const here = [index + 1]
      for (const card of source.cardsIn(group)) places.set(card, places.get(card)?.concat(here) ?? here)
    })
    const tests = source.levels.map((level) => this.canHoldFieldOf(level))
    /** The columns in which a card stands. */
    const placesOf = (card: Card): readonly number[] =>
      tests.every((canHold) => canHold(card)) ? (places.get(card) ?? ungrouped) : nowhere

    const titles = [ungroupedTitleOf(source.levels[0]), ...groups.map((group) => live(group).title)]
    const orders = titles.map((title) =>
      this.cardUtils.getCompareFunc(columnOrderOf(source, listKey('groups', title))),
    )
    /** The cells of a lane with these cards. */
    function cellsOf(cards: readonly Card[]): Card[][] {
      const cells = orders.map((): Card[] => [])
      for (const card of cards) for (const place of placesOf(card)) cells[place].push(card)
      cells.forEach((cell, place) => {
        try {
          cell.sort(orders[place])
        } catch {
          // A value that cannot be compared must not hide its card.
        }
      })
      return cells
    }
    return { placesOf, cellsOf }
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

export function cardsWithoutLane(lanes: readonly CardGroup[], source: Source): Card[] {
  const others = new Set(lanes.flatMap((lane) => source.cardsIn(lane)))
  return live(source.cards)
    .query()
    .filter((card) => !others.has(card))
    .toArray()
}
