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

const day = 86_400

/** The last days in UTC, today included, each with the moment at which it ends. */
export function lastDays(count: number): { label: string; start: number; end: number }[] {
  const today = Math.floor(Date.now() / 1000 / day) * day
  return Array.from({ length: count }, (_, index) => {
    const start = today - (count - 1 - index) * day
    const label = new Date(start * 1000).toLocaleDateString('en', {
      month: 'short',
      day: 'numeric',
      timeZone: 'UTC',
    })
    return { label, start, end: start + day }
  })
}

export const rounded = <Value>(value: Value): Value | number =>
  typeof value === 'number' ? Math.round(value * 100) / 100 : value

export const sum = (values: number[]): number => values.reduce((total, value) => total + value, 0)
