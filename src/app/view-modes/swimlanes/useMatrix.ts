import { computed, shallowReactive } from 'vue'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import type { Card, CardGroup, Id } from '@/services/records'
import { useCardSource } from '../cardSource'
import { sameList } from '../groups/sameList'
import { isUngroupedVisible, type Level } from '../groups/useLevel'
import { listKey } from '../groups/useListSettings'

/** A column or a lane; none for that of the cards without a group. */
export type Line = CardGroup | undefined

const prefixes = ['groups', 'lane']
const idOf = (line: Line) => line?.id ?? null
const none: readonly Card[] = []

/** The cells of swimlanes, and how their columns (level 0) and lanes (level 1) show. */
export function useMatrix(levels: [columns: Level, lanes: Level]) {
  const source = useCardSource()
  const { cardMatrixUtils } = useServices()
  const [columns, lanes] = levels

  /** By ids, so that lines can be dragged about. Cells that stay the same keep their lists, and are not drawn again. */
  const cells = computed<Map<Id | null, Map<Id | null, readonly Card[]>>>((former) => {
    const idsOf = ({ groups }: Level) => [undefined, ...groups].map(idOf)
    const [columnIds, laneIds] = levels.map(idsOf)
    const rows = cardMatrixUtils.build(columns.groups, lanes.groups, source).map((row, index) => {
      const before = former?.get(laneIds[index])
      const kept = new Map<Id | null, readonly Card[]>()
      columnIds.forEach((id, column) => kept.set(id, sameList(before?.get(id), row[column])))
      return [laneIds[index], kept] as const
    })
    return new Map(rows)
  })

  const cardsAt = (column: Line, lane: Line) => cells.value.get(idOf(lane))?.get(idOf(column)) ?? none
  const isFiltered = computed(() => !!source.filter?.isActive)
  const matches = (card: Card) => source.filter?.matches(card) ?? true
  /** For both levels, the lines in which the filter finds a card. */
  const withMatch = computed(() => {
    const found = levels.map(() => new Set<Id | null>())
    for (const [lane, row] of cells.value) {
      for (const [column, cards] of row) {
        if (!cards.some(matches)) continue
        found[0].add(column)
        found[1].add(lane)
      }
    }
    return found
  })

  /** For both levels. Asking the stores would go through all cards again. */
  const isUngroupedShown = levels.map((_lines, level) =>
    computed(() => {
      const row = cells.value.get(null)!
      const first = level ? [...row.values()] : [...cells.value.values()].map((lane) => lane.get(null)!)
      const isWanted = !!source.option('showUngroupedCards')
      return isUngroupedVisible(source.levels.at(level), isWanted, () =>
        first.some(({ length }) => length > 0),
      )
    }),
  )

  /** Counts the cards that show, column by column. */
  function counterOf(lane: Line): (column: Line) => number {
    const [row, isSifted] = [cells.value.get(idOf(lane)), isFiltered.value]
    return (column) => {
      const cards = row?.get(idOf(column)) ?? none
      return isSifted ? cards.filter(matches).length : cards.length
    }
  }

  const titleOf = (level: number, line: Line) => live(line)?.title ?? levels[level].ungroupedTitle
  const keyOf = (level: number, line: Line) => listKey(prefixes[level], titleOf(level, line))
  /** Every cell asks, of its column and of its lane. */
  const collapsed = levels.map((lines, level) =>
    computed(() => {
      const all = [undefined, ...lines.groups]
      return new Set(all.filter((line) => source.option(`${keyOf(level, line)}_collapsed`)))
    }),
  )
  const isCollapsed = (level: number, line: Line) => collapsed[level].value.has(line)

  return {
    titleOf,
    keyOf,
    isCollapsed,
    prefixOf: (level: number) => prefixes[level],
    cardsAt,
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
