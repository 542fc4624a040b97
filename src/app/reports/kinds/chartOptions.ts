/*
 * Turns the chart options of a server into options for the library in use. `translateChart` takes
 * the old top-level words apart, merges them with their counterparts under `plugins`, and leaves
 * the axes to `scalesOf`, which renames the parts of each scale through `scaleOf`. Where old and
 * new words name the same thing, the new ones win. Callbacks are stripped on the way.
 */
import { titleOfSeries } from '../groupNames'

type Bag = Record<string, unknown>

/**
 * Lets the code take apart whatever it is given: null, text and numbers count as an empty object.
 */
const bag = (value: unknown): Bag => (value && typeof value === 'object' ? (value as Bag) : {})

export interface TooltipPoint {
  dataset: { label?: string }
  parsed: { y: number }
}

/** Text where the library expects a function would make it fail. */
const withoutCallbacks = ({ callbacks: _all, callback: _one, formatter: _format, ...rest }: Bag): Bag => rest

function titleOf({ labelString, ...rest }: Bag): Bag {
  return { ...rest, ...(labelString !== undefined && { text: titleOfSeries(labelString as string) }) }
}

/**
 * `min`, `max` and `beginAtZero` leave the ticks for the scale. They are spread before the scale's
 * own words, so a `min` already on the scale is kept.
 */
function scaleOf({ id: _id, scaleLabel, gridLines, ticks: given, ...scale }: Bag): Bag {
  const { min, max, beginAtZero, ...ticks } = withoutCallbacks(bag(given))
  const moved = { min, max, beginAtZero, grid: gridLines, title: scaleLabel && titleOf(bag(scaleLabel)) }
  return {
    ...Object.fromEntries(Object.entries(moved).filter(([, value]) => value !== undefined)),
    ...scale,
    ticks,
  }
}

/**
 * Lists of axes become scales by id. Without an id of their own, two x axes get `x` and `x1`. The
 * `axis` is noted because an id such as `left` does not tell the direction.
 */
function scalesOf({ xAxes, yAxes, ...byId }: Bag): Bag {
  const listed = Object.entries({ x: xAxes, y: yAxes }).flatMap(([axis, list]) =>
    (Array.isArray(list) ? list : [])
      .map(bag)
      .map((scale, index): [string, Bag] => [
        typeof scale.id === 'string' ? scale.id : `${axis}${index || ''}`,
        { axis, ...scale },
      ]),
  )
  // Scales given by id come last and replace a listed one of the same id.
  return Object.fromEntries(
    [...listed, ...Object.entries(byId)].map(([id, scale]) => [id, scaleOf(bag(scale))]),
  )
}

/**
 * Servers describe charts in the words of an earlier version of the library; today's words pass as they are. The only
 * code that gets into the result is ours, where the marker "timedelta" asks for it.
 */
export function translateChart(type: string, given: unknown, duration: (ms: number) => string) {
  const { tooltips, legend, title, scales, plugins: givenPlugins, ...options } = bag(given)
  const plugins = bag(givenPlugins)
  const tooltip = { ...bag(tooltips), ...bag(plugins.tooltip) }
  const datalabels = bag(plugins.datalabels)
  const label = ({ dataset, parsed }: TooltipPoint) => `${dataset.label ?? ''}: ${parsed.y}`
  // Lying bars are no type of their own any more, but a `bar` whose index runs along y.
  const isLying = type === 'horizontalBar'
  return {
    type: isLying ? 'bar' : type,
    options: {
      ...options,
      ...(isLying && { indexAxis: 'y' }),
      scales: scalesOf(bag(scales)),
      plugins: {
        ...plugins,
        legend: (legend ?? plugins.legend) === false ? false : { ...bag(legend), ...bag(plugins.legend) },
        title: { ...bag(title), ...bag(plugins.title) },
        tooltip: {
          ...withoutCallbacks(tooltip),
          ...(bag(tooltip.callbacks).label === 'timedelta' && { callbacks: { label } }),
        },
        datalabels: {
          ...withoutCallbacks(datalabels),
          ...(datalabels.formatter === 'timedelta' && {
            // A null stays null, for which the labels plugin draws nothing.
            formatter: (ms: number | null) => (ms === null ? null : duration(ms)),
          }),
        },
      },
    },
  }
}
