/*
 * Draws a chart from a server's configuration on a canvas. Loading the module registers the labels
 * plugin and a scale for durations and sets the library's defaults for all charts. `drawChart`
 * then copies the configuration, has it translated, fills in missing colours with `colored` and
 * reserves room for the value labels. Colours and fonts come from CSS variables of the page.
 */
import Chart, { LinearScale, type ChartConfiguration, type ChartDataset, type Scale } from 'chart.js/auto'
import DataLabels, { type Context } from 'chartjs-plugin-datalabels'
import { lessMotion } from '@/app/common/browser/lessMotion'
import { mix, textColor } from '@/app/common/colors/colors'
import dayjs from '@/app/common/dates/dayjs'
import { written } from '@/app/common/text/writeNumber'
import { translation } from '@/app/common/translation'
import type { ChartData } from '../chartData'
import { translateChart } from './chartOptions'

export interface DrawnData {
  labels?: string[]
  datasets?: ChartDataset[]
}

/**
 * Words for the distance between this time and zero, without "in" or "ago": 7,200,000 ms reads "2
 * hours" in English.
 */
export const duration = (ms: number): string => dayjs(ms).locale(translation.locale).from(0, true)

const [minute, hour, day] = [60_000, 3_600_000, 86_400_000]
/**
 * Must stay in ascending order, as the first step that covers the range in at most seven parts is
 * taken. A range of 20 hours passes over one hour (7 < 20) and gets three hours (21 >= 20). Beyond
 * seven years none fits, and the library picks its own step.
 */
const roundSteps = [minute, 10 * minute, hour, 3 * hour, day, 2 * day, 5 * day, 30.4 * day, 365.25 * day]

/** Ticks stand at round durations, not at round numbers of milliseconds. */
const stepOf = ({ scale: { min, max } }: { scale: Scale }) => roundSteps.find((step) => max - min <= 7 * step)

class TimedeltaScale extends LinearScale {
  static override id = 'timedelta'
  static override defaults = {
    position: 'left',
    border: { display: false },
    ticks: {
      stepSize: stepOf,
      // Zero is written as a figure, because in words it would read as "a few seconds".
      callback: (ms: number) => (ms ? duration(ms) : '0'),
    },
  }

  /**
   * The library asks the scale for this text when it writes the value in a tooltip.
   */
  override getLabelForValue(ms: number): string {
    return duration(ms)
  }
}

const token = (name: string) => getComputedStyle(document.documentElement).getPropertyValue(name).trim()
/**
 * Starts again after twelve colours: index 0 and index 12 both give `--chart-1`.
 */
const colorOf = (index: number) => token(`--chart-${(index % 12) + 1}`)
const isRound = (type: string) => ['pie', 'doughnut', 'polarArea'].includes(type)
const isOnSlice = ({ chart }: Context) => isRound((chart.config as ChartConfiguration).type)

/** Too thin a slice to hold its value. */
const isSliver = ({ dataset: { data }, dataIndex }: Context) =>
  Number(data[dataIndex]) * 30 <= data.reduce<number>((total, value) => total + Number(value), 0)

/**
 * Labels on slices need an ink that suits the slice, so `textColor` gets the slice's colour. Other
 * labels, and slices that share one colour given as text, take the ordinary ink.
 */
function inkOf(at: Context): string {
  const ink = token('--ink')
  const slices = at.dataset.backgroundColor
  if (!isOnSlice(at) || !Array.isArray(slices)) return ink
  return textColor(slices[at.dataIndex] as string, token('--ink-inverse'), ink)
}

Chart.register(DataLabels, TimedeltaScale)
// These variables are read once, when the module loads, whereas `colored` and `inkOf` read theirs
// while a chart is drawn.
Chart.defaults.set({
  // A finger that begins to scroll leaves the chart; by its touches it would go on to ask for hints.
  events: ['pointermove', 'pointerout', 'click'],
  maintainAspectRatio: false,
  color: token('--ink-soft'),
  borderColor: token('--surface-sunken'),
  font: { family: token('--font') },
  animation: { duration: lessMotion() ? 0 : 400 },
  datasets: { bar: { maxBarThickness: 48 } },
  elements: { bar: { borderRadius: 3 }, line: { borderWidth: 2, cubicInterpolationMode: 'monotone' } },
  scales: {
    category: { grid: { display: false }, ticks: { autoSkipPadding: 12 } },
    linear: { border: { display: false }, ticks: { maxTicksLimit: 7 } },
  },
  plugins: {
    legend: {
      position: 'bottom',
      labels: { usePointStyle: true, pointStyle: 'circle', boxWidth: 8, boxHeight: 8, padding: 12 },
    },
    tooltip: { backgroundColor: token('--surface-inverse'), padding: 8, boxPadding: 4 },
    datalabels: {
      display: false,
      font: { weight: 600 },
      color: inkOf,
      anchor: 'end',
      // From the outer edge, a label on a slice is moved inwards and one on a bar or point
      // outwards.
      align: (at: Context) => (isOnSlice(at) ? 'start' : 'end'),
      offset: (at: Context) => (isOnSlice(at) ? 6 : 0),
      // Of a total of 90, a slice of 3 stays blank (3 * 30 <= 90) and a slice of 4 shows its
      // value.
      formatter: (value: unknown, at: Context) => (isOnSlice(at) && isSliver(at) ? null : written(value)),
    },
  },
})

/** Our colours, wherever the server names none. */
function colored(type: string, dataset: ChartDataset, index: number): ChartDataset {
  const { data, backgroundColor: given, borderColor } = dataset
  // One colour for the whole dataset is kept as it is. A list is filled up point by point: one
  // colour given for three slices leaves the second and third to `--chart-2` and `--chart-3`.
  const eachOr = (ours: (point: number) => string) =>
    typeof given === 'string'
      ? given
      : data.map((_value, point) => (given as string[] | undefined)?.[point] ?? ours(point))
  if (isRound(type)) return { borderColor: token('--surface'), ...dataset, backgroundColor: eachOr(colorOf) }
  // A colour given for the edge or the inside serves for both; only without either does the
  // dataset's index decide.
  const color = [borderColor, given].find((each) => typeof each === 'string') ?? colorOf(index)
  // An area is lighter than its edge.
  const inner = 'fill' in dataset && dataset.fill ? mix(color, token('--surface'), 40) : color
  const ours = { borderColor: color, pointRadius: data.length > 14 ? 0 : 3 }
  // The dataset is spread after our values so that its own win, except the background, which was
  // already merged above.
  return { ...ours, ...dataset, backgroundColor: given ? eachOr(() => inner) : inner }
}

interface ValueLabels {
  display?: unknown
  formatter?: (value: number) => unknown
}

/** How far the values reach beyond the ends of lying bars. */
function widthOfValues(datasets: ChartDataset[], { display, formatter = written }: ValueLabels): number {
  if (!display) return 0
  // This canvas never enters the page; it only measures. Its font has to match the weight and
  // family set in the defaults, or the room reserved would not fit the labels.
  const pen = document.createElement('canvas').getContext('2d')!
  pen.font = `600 ${Chart.defaults.font.size}px ${token('--font')}`
  const texts = datasets.flatMap(({ data }) => data.map((value) => String(formatter(value as number))))
  return Math.max(0, ...texts.map((text) => pen.measureText(text).width)) + 8
}

/** Draws nothing of a configuration that the library can make nothing of. */
export function drawChart(canvas: HTMLCanvasElement, config: ChartData): Chart | undefined {
  // The library writes into what it is given.
  const { type: kind = '', data = {}, options: given } = structuredClone(config) as ChartData<DrawnData>
  const { type, options } = translateChart(kind, given, duration)
  try {
    // Throws for a type that the library does not know, which leads to the `catch` before anything
    // is built.
    Chart.registry.getController(type)
    const datasets = (data.datasets ?? []).map((dataset, index) => colored(type, dataset, index))
    // Room for the value of the longest bar.
    const padding = options.indexAxis
      ? { right: widthOfValues(datasets, options.plugins.datalabels) }
      : { top: isRound(type) ? 0 : 18 }
    // The canvas must not hold a chart yet, or the constructor throws. A `layout` or `locale` in
    // the configuration replaces ours, being spread last.
    return new Chart(canvas, {
      type,
      data: { ...data, datasets },
      options: { layout: { padding }, locale: translation.languageTag, ...options },
    } as ChartConfiguration)
  } catch {
    // A constructor that fails halfway may already have claimed the canvas, which would keep the
    // next chart from using it. A chart that was there before is destroyed as well.
    Chart.getChart(canvas)?.destroy()
  }
}
