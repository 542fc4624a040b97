import { computed, shallowReactive } from 'vue'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import type { CardGroup, Id } from '@/services/records'
import { filtered, useCardSource } from '../cardSource'
import { isUngroupedVisible, type Level } from '../groups/useLevel'
import { listKey } from '../groups/useListSettings'
import { cardsWithoutLane } from './cardMatrix'

/** A column or a lane; none for that of the cards without a group. */
export type Line = CardGroup | undefined

const prefixes = ['groups', 'lane']
const idOf = (line: Line) => line?.id ?? null
const linesOf = ({ groups }: Level): Line[] => [undefined, ...groups]

/** The cells of swimlanes, and how their columns (level 0) and lanes (level 1) show. */
export function useMatrix(levels: [columns: Level, lanes: Level]) {
  const source = useCardSource()
  const { cardMatrixUtils } = useServices()
  const [columns, lanes] = levels

  const layout = computed(() => cardMatrixUtils.columnsOf(columns.groups, source))
  /** By ids, so that lines can be dragged about. */
  const places = computed(() => new Map(linesOf(columns).map((column, place) => [idOf(column), place])))
  const withoutLane = computed(() => cardsWithoutLane(lanes.groups, source))
  const cardsOf = (lane: Line) => (lane ? source.cardsIn(lane) : withoutLane.value)

  /** Counts the cards that show, column by column. */
  function counterOf(lane: Line): (column: Line) => number {
    const counts = Array.from(places.value, () => 0)
    for (const card of filtered(source, cardsOf(lane))) {
      for (const place of layout.value.placesOf(card)) counts[place]++
    }
    return (column) => counts[places.value.get(idOf(column))!] ?? 0
  }
  /** For both levels, the lines in which the filter finds a card. */
  const withMatch = computed(() => {
    const found = levels.map(() => new Set<Id | null>())
    for (const lane of linesOf(lanes)) {
      const countIn = counterOf(lane)
      for (const column of linesOf(columns).filter(countIn)) {
        found[0].add(idOf(column))
        found[1].add(idOf(lane))
      }
    }
    return found
  })

  const hasUngrouped = [
    () => linesOf(lanes).some((lane) => cardsOf(lane).some((card) => layout.value.placesOf(card)[0] === 0)),
    () => withoutLane.value.some((card) => layout.value.placesOf(card).length > 0),
  ]
  /** For both levels. */
  const isUngroupedShown = hasUngrouped.map((hasCards, level) =>
    computed(() =>
      isUngroupedVisible(source.levels.at(level), !!source.option('showUngroupedCards'), hasCards),
    ),
  )

  const titleOf = (level: number, line: Line) => live(line)?.title ?? levels[level].ungroupedTitle
  const keyOf = (level: number, line: Line) => listKey(prefixes[level], titleOf(level, line))
  /** Every cell asks, of its column and of its lane. */
  const collapsed = levels.map((lines, level) =>
    computed(
      () => new Set(linesOf(lines).filter((line) => source.option(`${keyOf(level, line)}_collapsed`))),
    ),
  )
  const isCollapsed = (level: number, line: Line) => collapsed[level].value.has(line)

  return {
    titleOf,
    keyOf,
    isCollapsed,
    prefixOf: (level: number) => prefixes[level],
    /** Where `cellsOf` has the cell of a column. */
    placeOf: (column: Line) => places.value.get(idOf(column))!,
    cellsOf: (lane: Line) => layout.value.cellsOf(cardsOf(lane)),
    counterOf,
    countAt: (column: Line, lane: Line) => counterOf(lane)(column),
    isShown(level: number, line: Line): boolean {
      if (source.filter?.hides(line, level, () => withMatch.value[level].has(idOf(line)))) return false
      return !!line || isUngroupedShown[level].value
    },
    expand(column: Line, lane: Line): void {
      ;[column, lane].forEach((line, level) => source.setOption(`${keyOf(level, line)}_collapsed`, false))
    },
    /** The columns that are scrolled into sight; their headers say so. */
    columnsInSight: shallowReactive(new Set<Id | undefined>()),
  }
}

export type Matrix = ReturnType<typeof useMatrix>
