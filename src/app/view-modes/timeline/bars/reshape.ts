import type { DateRange } from '@/app/common/dates/specialDateRanges'
import { dateOf } from '../../dates/days'
import { firstDayOf, type Unit } from '../scale/scale'

/** "place" is a card without dates that is carried in from the side list. */
export type Gesture = 'create' | 'place' | 'move' | 'start' | 'end'

/** Where the mouse was pressed and where it is, in cells of the unit. */
export interface Stroke {
  unit: Unit
  from: number
  to: number
}

const cellsRange = (unit: Unit, first: number, last: number): DateRange => ({
  start: dateOf(firstDayOf(unit, first)),
  end: dateOf(firstDayOf(unit, last + 1) - 1).endOf('day'),
})

/**
 * The dates that a gesture gives a card: by whole cells, with the times of day that it had. The very same range where
 * nothing changes.
 */
export function reshape(gesture: Gesture, range: DateRange | undefined, stroke: Stroke): DateRange {
  const { unit, from, to } = stroke
  if (!range) {
    const [pressed, reached] = [Math.floor(gesture === 'place' ? to : from), Math.floor(to)]
    return reached < pressed ? cellsRange(unit, reached, pressed - 1) : cellsRange(unit, pressed, reached)
  }
  const steps = Math.round(to - from)
  if (!steps) return range
  const start = gesture === 'end' ? range.start : range.start.add(steps, unit)
  const end = gesture === 'start' ? range.end : range.end.add(steps, unit)
  if (!start.isAfter(end)) return { start, end }
  // One end has been pulled past the other one, which was not touched and holds.
  return gesture === 'start' ? { start: end, end } : { start, end: start }
}
