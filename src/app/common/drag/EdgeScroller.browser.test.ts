/*
 * Runs an EdgeScroller on a clock and frames driven by hand, so that the way it goes in two
 * seconds can be compared between frame rates.
 */
import { expect, it, vi } from 'vitest'
import { EdgeScroller } from '.'

it.each([30, 60, 144])('scrolls as far in two seconds at %i frames a second', (rate) => {
  const area = document.body.appendChild(document.createElement('div'))
  area.style.cssText = 'position: fixed; inset: 0 auto auto 0; width: 100px; height: 200px; overflow: auto'
  area.innerHTML = '<div style="height: 9000px"></div>'
  let now = 0
  let draw = () => {}
  vi.spyOn(performance, 'now').mockImplementation(() => now)
  vi.spyOn(window, 'requestAnimationFrame').mockImplementation((next) => ((draw = () => next(now)), 1))
  new EdgeScroller({ x: 50, y: 100 }, [{ element: area, y: 50 }]).follow({ x: 50, y: 190 })
  for (; now < 2000; now += 1000 / rate) draw()
  vi.restoreAllMocks()
  // At 40 px into a zone of 50, the speed is 0.3 + 2.1 × 0.8 = 1.98 px/ms. The squared run-up
  // counts for a third of its second, so 1.98 × 1333 gives about 2640 px.
  expect(area.scrollTop).toBeGreaterThan(2560)
  expect(area.scrollTop).toBeLessThan(2720)
})
