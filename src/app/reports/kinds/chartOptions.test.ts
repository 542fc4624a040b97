/*
 * Checks the translation of chart options from the earlier words to today's, and that text cannot
 * take the place of a function.
 */
import { expect, test } from 'vitest'
import { translateChart } from './chartOptions'

const translate = (options: object, type = 'bar') => translateChart(type, options, (ms) => `${ms / 1000} s`)

test("understands the earlier vocabulary, and lets today's pass", () => {
  const xAxes = [
    { ticks: { min: 0, precision: 0 }, scaleLabel: { labelString: 'Cards' }, gridLines: { display: false } },
  ]
  // The type turns into `bar` with `indexAxis`, and `min` moves from the ticks up to the scale
  // itself.
  const old = translate({ legend: { display: false }, scales: { xAxes } }, 'horizontalBar')
  const x = { min: 0, ticks: { precision: 0 }, title: { text: 'Cards' }, grid: { display: false } }
  expect(old).toMatchObject({
    type: 'bar',
    options: { indexAxis: 'y', scales: { x }, plugins: { legend: { display: false } } },
  })
  // Translating a result once more must change nothing, as today's words are let through.
  expect(translate(old.options)).toEqual(old)
})

test('only the marker becomes code', () => {
  const asking = (code: string) =>
    translate({ tooltips: { callbacks: { label: code } }, plugins: { datalabels: { formatter: code } } })
      .options.plugins
  const { tooltip, datalabels } = asking('timedelta')
  expect(tooltip.callbacks!.label({ dataset: { label: 'Stay' }, parsed: { y: 5 } })).toBe('Stay: 5')
  expect(datalabels.formatter!(3000)).toBe('3 s')
  // Other text is dropped without a trace, and the plugins are left as empty bags.
  expect(asking('() => alert(1)')).toEqual({ tooltip: {}, datalabels: {}, legend: {}, title: {} })
})
