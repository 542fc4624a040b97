import type { ConfigType, Dayjs } from 'dayjs'
import { Injectable } from '@/app/registry'
import dayjs from './dayjs'
import type { DateRange } from './specialDateRanges'
import { _, _n, translation } from '../translation'

declare module '@/app/registry' {
  interface Services {
    dateFormatter: DateFormatter
  }
}

/** Unix seconds, or any other date value. */
export type Timestamp = ConfigType

/** The name of a special range, or two timestamps. */
export type RangeChoice = string | { start: Timestamp; end: Timestamp }

/** "Mar 4 - Mar 6", with the dash of the language. */
export const fromTo = (start: string, end: string): string => _('{start} - {end}', { start, end })

const day = 86_400

const units = [
  {
    name: 'year',
    seconds: 365 * day,
    count: (count: number) => _n('{count} year', '{count} years', count),
    less: () => _('less than a year'),
  },
  {
    name: 'day',
    seconds: day,
    count: (count: number) => _n('{count} day', '{count} days', count),
    less: () => _('less than a day'),
  },
  {
    name: 'hour',
    seconds: 3600,
    count: (count: number) => _n('{count} hour', '{count} hours', count),
    less: () => _('less than a hour'),
  },
  {
    name: 'minute',
    seconds: 60,
    count: (count: number) => _n('{count} minute', '{count} minutes', count),
    less: () => _('less than a minute'),
  },
  {
    name: 'second',
    seconds: 1,
    count: (count: number) => _n('{count} second', '{count} seconds', count),
    less: () => _('less than a second'),
  },
] as const

/** Dates and durations as people read them, in the language of the application. */
export class DateFormatter extends Injectable('specialDateRanges') {
  parseTimestamp(timestamp: Timestamp): Dayjs {
    return typeof timestamp === 'number' ? dayjs.unix(timestamp) : dayjs(timestamp)
  }

  format(timestamp: Timestamp, pattern: string): string {
    return this.localized(timestamp).format(pattern)
  }

  fromNow(timestamp: Timestamp): string {
    return this.localized(timestamp).fromNow()
  }

  /** "Mar 4, 2024", or "Mar 4" as `monthAndDay`, in the order of the language. */
  formatDate(timestamp: Timestamp, format: 'medium' | 'monthAndDay' = 'medium'): string {
    // Catalogs write the day of the month as "d", which is the weekday to the date library.
    const pattern = format === 'medium' ? 'll' : translation.monthAndDay.replace(/d+/, (d) => d.toUpperCase())
    return this.format(timestamp, pattern)
  }

  /** "December 2026", or "diciembre de 2026". */
  formatMonth(month: Timestamp): string {
    const style = { month: 'long', year: 'numeric' } as const
    return this.parseTimestamp(month).toDate().toLocaleDateString(translation.languageTag, style)
  }

  /** How near a due date is, as a style class, by the days of the reader's calendar. */
  getDiffLabel(date: Timestamp): 'past' | 'today' | 'soon' | undefined {
    if (date === null || date === undefined || date === '') return
    const due = this.parseTimestamp(date)
    const today = dayjs()
    if (due.isBefore(today, 'day')) return 'past'
    if (due.isSame(today, 'day')) return 'today'
    if (due.isSame(today.add(1, 'day'), 'day')) return 'soon'
  }

  /** The largest unit alone: "2 hours". */
  formatSecondsIntervalToString(seconds: number, smallestUnit?: 'year' | 'day' | 'hour' | 'minute'): string {
    for (const unit of units) {
      const count = Math.trunc(seconds / unit.seconds)
      if (count) return unit.count(count)
      if (unit.name === smallestUnit) return unit.less()
    }
    return _('less than a second')
  }

  formatSeconds(seconds: number | null | undefined, missing?: string): string {
    return seconds === null || seconds === undefined
      ? (missing ?? _('Unknown'))
      : this.formatSecondsIntervalToString(seconds)
  }

  /** The bounds of a stored choice. A name that no range bears counts as no choice. */
  rangeToActiveRange(choice?: RangeChoice | null, defaultChoice?: RangeChoice): DateRange {
    if (choice && typeof choice === 'object') {
      return { start: this.parseTimestamp(choice.start), end: this.parseTimestamp(choice.end) }
    }
    const named = this.specialDateRanges.get().find(({ name }) => name === choice)
    if (named) return { start: named.startDate, end: named.endDate }
    return defaultChoice ? this.rangeToActiveRange(defaultChoice) : { start: dayjs(), end: dayjs() }
  }

  isLocaleDisplayAmPm(): boolean {
    return /a/i.test(dayjs.Ls[translation.locale]?.formats.LT ?? '')
  }

  /** Monday in every language. */
  getFirstDayOfWeek(): number {
    return 1
  }

  private localized(timestamp: Timestamp): Dayjs {
    return this.parseTimestamp(timestamp).locale(translation.locale)
  }
}
