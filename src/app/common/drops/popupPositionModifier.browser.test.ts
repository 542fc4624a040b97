/*
 * Checks in real layout that the height limit follows the scrolling area but stops falling at 200.
 */
import { computePosition } from '@floating-ui/dom'
import { expect, it, onTestFinished } from 'vitest'
import { popupPositionModifier } from './popupPositionModifier'

it.each([
  [320, 320],
  [80, 200],
])('in a scrolling area of %i px, a long popover is %i px high', async (areaHeight, height) => {
  const area = document.body.appendChild(document.createElement('div'))
  onTestFinished(() => area.remove())
  // Without the overflow, this element would not count as a scrolling ancestor of the popover.
  area.style.cssText = `overflow: auto; height: ${areaHeight}px`
  const button = area.appendChild(document.createElement('button'))
  const popover = area.appendChild(document.createElement('div'))
  // Far taller than either limit, so the measured height is the limit itself.
  popover.style.cssText = 'position: absolute; height: 2000px'

  await computePosition(button, popover, { middleware: [popupPositionModifier] })
  expect(popover.offsetHeight).toBe(height)
})
