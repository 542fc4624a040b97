import Chart, { LinearScale, type ChartConfiguration, type ChartDataset } from 'chart.js/auto'
import DataLabels, { type Context } from 'chartjs-plugin-datalabels'
import dayjs from '@/app/common/dates/dayjs'
import { translation } from '@/app/common/translation'
import type { ChartData } from '../chartData'
import { translateChart } from './chartOptions'

export interface DrawnData {
  labels?: string[]
  datasets?: ChartDataset[]
}

export const duration = (ms: number): string => dayjs(ms).locale(translation.locale).from(0, true)

class TimedeltaScale extends LinearScale {
  static override id = 'timedelta'
  static override defaults = {
    position: 'left',
    border: { display: false },
    ticks: { maxTicksLimit: 6, callback: (ms: number) => (ms ? duration(ms) : '0') },
  }
}

const token = (name: string) => getComputedStyle(document.documentElement).getPropertyValue(name).trim()
const colorOf = (index: number) => token(`--chart-${(index % 12) + 1}`)
const isRound = (type: string) => ['pie', 'doughnut', 'polarArea'].includes(type)
const isOnSlice = ({ chart }: Context) => isRound((chart.config as ChartConfiguration).type)

/** Too thin a slice to hold its value. */
const isSliver = ({ dataset: { data }, dataIndex }: Context) =>
  Number(data[dataIndex]) * 30 <= data.reduce<number>((total, value) => total + Number(value), 0)

Chart.register(DataLabels, TimedeltaScale)
Chart.defaults.set({
  maintainAspectRatio: false,
  color: token('--ink-soft'),
  borderColor: token('--surface-sunken'),
  font: { family: token('--font') },
  animation: { duration: matchMedia('(prefers-reduced-motion: reduce)').matches ? 0 : 400 },
  datasets: { bar: { maxBarThickness: 48 } },
  elements: { bar: { borderRadius: 3 }, line: { borderWidth: 2, cubicInterpolationMode: 'monotone' } },
  scales: {
    category: { grid: { display: false }, ticks: { autoSkipPadding: 12 } },
    linear: { border: { display: false }, ticks: { maxTicksLimit: 7 } },
  },
  plugins: {
    legend: { position: 'bottom', labels: { usePointStyle: true, boxWidth: 8, boxHeight: 8, padding: 12 } },
    tooltip: { backgroundColor: token('--surface-inverse'), padding: 8, boxPadding: 4 },
    datalabels: {
      display: false,
      font: { weight: 600 },
      color: (at: Context) => token(isOnSlice(at) ? '--ink-inverse' : '--ink'),
      anchor: 'end',
      align: (at: Context) => (isOnSlice(at) ? 'start' : 'end'),
      offset: (at: Context) => (isOnSlice(at) ? 6 : 0),
      formatter: (value: unknown, at: Context) => (isOnSlice(at) && isSliver(at) ? null : value),
    },
  },
})

/** Our colours, wherever the server names none. */
function colored(type: string, dataset: ChartDataset, index: number): ChartDataset {
  const color = colorOf(index)
  const ours = isRound(type)
    ? {
        backgroundColor: dataset.data.map((_value, slice) => colorOf(slice)),
        borderColor: token('--surface'),
      }
    : { backgroundColor: color, borderColor: color, pointRadius: dataset.data.length > 14 ? 0 : 3 }
  return { ...ours, ...dataset }
}

/** Draws nothing of a configuration that the library can make nothing of. */
export function drawChart(canvas: HTMLCanvasElement, config: ChartData): Chart | undefined {
  // The library writes into what it is given.
  const { type: kind = '', data = {}, options: given } = structuredClone(config) as ChartData<DrawnData>
  const { type, options } = translateChart(kind, given, duration)
  try {
    Chart.registry.getController(type)
    const datasets = (data.datasets ?? []).map((dataset, index) => colored(type, dataset, index))
    // Room for the value above the highest bar.
    const layout = { padding: { top: isRound(type) ? 0 : 18 } }
    return new Chart(canvas, {
      type,
      data: { ...data, datasets },
      options: { layout, ...options },
    } as ChartConfiguration)
  } catch {
    Chart.getChart(canvas)?.destroy()
  }
}
