import { dayFrom, partsOf, type Day, type Span } from '../../dates/days'

export type Unit = 'day' | 'week' | 'month'

/** The stretch of time that is drawn: cells of one unit and one width. */
export interface Scale {
  unit: Unit
  /** Of a cell, in pixels. */
  width: number
  /** The numbers of the first cell and of the one after the last. */
  from: number
  to: number
}

/** Day 0 was a Thursday. */
const MONDAY = -3

/** The cells of a unit are numbered through all time. A day that begins none lies at a fraction. */
export function cellOf(unit: Unit, day: Day): number {
  if (unit === 'day') return day
  if (unit === 'week') return (day - MONDAY) / 7
  const { year, month, date } = partsOf(day)
  return year * 12 + month + (date - 1) / partsOf(dayFrom(year, month + 1, 0)).date
}

export function firstDayOf(unit: Unit, cell: number): Day {
  if (unit === 'day') return cell
  return unit === 'week' ? cell * 7 + MONDAY : dayFrom(Math.floor(cell / 12), cell % 12, 1)
}

export const xOf = ({ unit, width, from }: Scale, day: Day): number => (cellOf(unit, day) - from) * width
export const cellAt = ({ width, from }: Scale, x: number): number => from + x / width
export const widthOf = ({ width, from, to }: Scale): number => (to - from) * width

export function getDateRangePosition(scale: Scale, { first, last }: Span): { left: number; width: number } {
  const left = xOf(scale, first)
  return { left, width: xOf(scale, last + 1) - left }
}

export const lengthOf = ({ first, last }: Span): number => Math.max(last - first, 1)

/** The cell that holds the first of the day's month. */
const monthBefore = (unit: Unit, day: Day): number => Math.floor(cellOf(unit, day - partsOf(day).date + 1))

/** The finest scale that shows the period in that many pixels, with as much again on both sides. */
export function scaleFor(period: Span, room: number): Scale {
  const days = lengthOf(period)
  const perDay = room / (days + 1)
  const unit = perDay < 6 ? 'month' : perDay < 9 ? 'week' : 'day'
  const end = cellOf(unit, period.first + days)
  const width =
    unit === 'day' ? perDay : room / (unit === 'week' ? days / 7 : end - cellOf(unit, period.first))
  return {
    unit,
    width: Math.max(Math.floor(width), 1),
    from: monthBefore(unit, period.first - days),
    to: Math.max(Math.floor(cellOf(unit, period.last + days)), Math.floor(end) + 3),
  }
}

/** With that many days more on one side, and at least a cell. */
export function extended(scale: Scale, side: 'before' | 'after', days: number): Scale {
  const { unit, from, to } = scale
  return side === 'before'
    ? { ...scale, from: monthBefore(unit, firstDayOf(unit, from) - days) }
    : { ...scale, to: Math.max(Math.floor(cellOf(unit, firstDayOf(unit, to) + days)), to + 1) }
}

/** The period that has the span in its middle: as long as the shown one, if that leaves five days on each side. */
export function centredOn(span: Span, shown: Span): Span {
  const [length, days] = [span.last - span.first, shown.last - shown.first]
  if (days <= length + 10) return { first: span.first - 5, last: span.last + 5 }
  const first = span.first + Math.round(length / 2) - Math.floor(days / 2)
  return { first, last: first + days }
}
