import { now } from '../db.ts'
import { toMoment } from '../vql/values.ts'

export const colors = {
  grey: '#66757f',
  blue: '#1d5a9e',
  amber: '#9a4e0b',
  violet: '#5b3fa3',
  green: '#1c6b45',
  teal: '#11606b',
  red: '#b3362b',
  faint: '#c5ced3',
}

export interface Series {
  label: string
  data: unknown[]
  fill?: boolean
  borderColor?: string
  /** For the series, or point by point. Where there is none, the client chooses. */
  backgroundColor?: string | (string | undefined)[]
}

/** A chart to draw. Its options are in the vocabulary that servers speak: `legend`, `xAxes`, `tooltips`. */
export const drawn = (type: string, labels: string[], datasets: Series[], options: object = {}) => ({
  type,
  data: { labels, datasets },
  options: { legend: { display: datasets.length > 1 || /pie|doughnut/.test(type) }, ...options },
})

/** For bars that lie: all names are written, and there is room for the value behind the longest. */
export const lyingScales = (values: object = {}) => ({
  xAxes: [{ grace: '15%', ticks: { beginAtZero: true, maxRotation: 0 }, ...values }],
  yAxes: [{ ticks: { autoSkip: false } }],
})

/** The calendar day, such as "2027-02-01", on which a moment falls for whoever asks. */
export const dayOf = (seconds: number): string => toMoment(new Date(seconds * 1000)).day

/** The last days, today included. */
export function lastDays(count: number): { label: string; day: string }[] {
  const today = new Date(dayOf(now()))
  return Array.from({ length: count }, (_, index) => {
    const date = new Date(today)
    date.setUTCDate(today.getUTCDate() - (count - 1 - index))
    const label = date.toLocaleDateString('en', { month: 'short', day: 'numeric', timeZone: 'UTC' })
    return { label, day: date.toISOString().slice(0, 10) }
  })
}

export const rounded = <Value>(value: Value): Value | number =>
  typeof value === 'number' ? Math.round(value * 100) / 100 : value

export const sum = (values: number[]): number => values.reduce((total, value) => total + value, 0)
