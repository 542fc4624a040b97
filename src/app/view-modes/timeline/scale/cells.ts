/*
 * Turns a stretch of pixels into the cells and month names to be drawn there. Pixels become cell
 * numbers, clamped to the scale; each number then gives a position and, through its first day, the
 * label, heading and separators. What a cell shows depends on the unit and on its width.
 */
import { services } from '@/app/registry'
import { dateOf, dayFrom, partsOf, type Day } from '../../dates/days'
import { getDateRangePosition, cellAt, cellOf, firstDayOf, type Scale } from './scale'

export interface Cell {
  number: number
  left: number
  label: string
  /** Above the label: the year of a January, the number of a week, or a Monday among days too narrow for labels. */
  heading?: string
  isCurrent: boolean
  isDayOff?: boolean
  hasSeparator: boolean
  beginsMonth?: boolean
}

/** From and to, in pixels of the scale. */
export type Stretch = readonly [left: number, right: number]

/** Pixels that the full name of a month needs. */
const LONG_MONTH = 70

/**
 * Wide days have their own labels and month names above; narrower ones get by with a date on each
 * Monday.
 */
const hasWideDays = ({ unit, width }: Scale) => unit === 'day' && width > 20
const monthAndDay = (day: Day) => services.dateFormatter.formatDate(dateOf(day), 'monthAndDay')
const written = (day: Day, pattern: string) => services.dateFormatter.format(dateOf(day), pattern)

/** A week belongs to the year of its Thursday. */
function weekNumber(monday: Day): number {
  const thursday = monday + 3
  // For Monday 28 December 2020 the Thursday is the 31st, 365 days after 1 January: 365 / 7 rounds
  // down to 52, so it is week 53. The Monday after has its Thursday 6 days into 2021 and begins
  // week 1.
  return Math.floor((thursday - dayFrom(partsOf(thursday).year, 0, 1)) / 7) + 1
}

function contentOf(scale: Scale, day: Day, isCurrent: boolean) {
  const { year, month, date } = partsOf(day)
  if (scale.unit === 'month')
    return {
      label: written(day, scale.width < LONG_MONTH ? 'MMM' : 'MMMM'),
      heading: month ? undefined : String(year),
      hasSeparator: true,
    }
  if (scale.unit === 'week')
    return { label: monthAndDay(day), heading: String(weekNumber(day)), hasSeparator: true }
  const isWide = hasWideDays(scale)
  // Runs from 0 on Monday to 6 on Sunday, so 5 and 6 are the weekend.
  const sinceMonday = day - firstDayOf('week', Math.floor(cellOf('week', day)))
  // Among narrow days just today keeps its label, and separators stand only after Sundays.
  return {
    label: isWide || isCurrent ? String(date) : '',
    heading: !isWide && sinceMonday === 0 ? monthAndDay(day) : undefined,
    isDayOff: sinceMonday >= 5,
    hasSeparator: isWide || sinceMonday === 6,
    beginsMonth: isWide && date === 1,
  }
}

function numbersIn(scale: Scale, [left, right]: Stretch): number[] {
  const from = Math.max(Math.floor(cellAt(scale, left)), scale.from)
  // Cells that are partly in the stretch count, and the end is exclusive: with cells 50 wide from
  // number 10, pixels 100 to 205 give 12, 13 and 14. A stretch beyond the scale makes the length
  // negative, which `Array.from` takes as zero.
  const to = Math.min(Math.ceil(cellAt(scale, right)), scale.to)
  return Array.from({ length: to - from }, (_, index) => from + index)
}

export function cellsIn(scale: Scale, stretch: Stretch, today: Day): Cell[] {
  // Rounded down because today mostly lies inside a week or month, at a fraction.
  const current = Math.floor(cellOf(scale.unit, today))
  return numbersIn(scale, stretch).map((number) => ({
    number,
    left: (number - scale.from) * scale.width,
    isCurrent: number === current,
    ...contentOf(scale, firstDayOf(scale.unit, number), number === current),
  }))
}

/** The months that are named above their days. */
export function monthsIn(scale: Scale, stretch: Stretch): { name: string; left: number; width: number }[] {
  if (!hasWideDays(scale)) return []
  // Wide days imply the unit `day`, so these numbers are days. The set keeps one entry for each
  // month.
  const months = new Set(numbersIn(scale, stretch).map((day) => Math.floor(cellOf('month', day))))
  return [...months].map((month) => {
    // The month that the scale breaks off is measured up to the scale's end, not to its own.
    const [first, next] = [firstDayOf('month', month), firstDayOf('month', month + 1)]
    return {
      name: services.dateFormatter.formatMonth(dateOf(first)),
      ...getDateRangePosition(scale, { first, last: Math.min(next, scale.to) - 1 }),
    }
  })
}
