/*
 * Feeds `place` plain numbers, with no page involved, and compares the parts of the result that
 * each case is about. The cases share the areas below and a gap of 8 pixels, so changing either
 * shifts many expected numbers.
 */
import { expect, test } from 'vitest'
import { place, type AttachOptions, type DropConstraint } from './placement'

const box = (left: number, top: number, width: number, height: number) => ({
  left,
  top,
  right: left + width,
  bottom: top + height,
})
/**
 * The window spans 8 to 992 across and 8 to 792 down, so a 200 wide drop pinned at its right edge
 * starts at 792. The scrolling area is 60 high, too low for a drop of 300.
 */
const areas = { window: box(8, 8, 984, 784), scrollParent: box(0, 0, 300, 60) }
/**
 * These points are a full height apart, so the gap counts: a target that ends at 130 puts the drop
 * at 138.
 */
const below = { attachment: 'top center', targetAttachment: 'bottom center' } as const
const atPointer = { attachment: 'top left', targetAttachment: 'top left' } as const
const menu: DropConstraint[] = [{ to: 'window', pin: true, attachment: 'together none' }]
/**
 * Only the drop's corner flips: from a pointer at 700 + 200 = 900, another 200 would pass 992, so
 * the drop starts at 900 - 200 = 700.
 */
const context: DropConstraint[] = [{ to: 'window', pin: true, attachment: 'element' }]

// The optional third number is `leastHeight`, 120 by default. A target at 470 leaves 470 - 8 - 8 =
// 454 above it: enough for 120, so the drop is shortened, but not for 600, so it covers the
// target.
test.each<[string, ReturnType<typeof box>, [number, number, number?], AttachOptions, object]>([
  [
    'hangs below its target',
    box(400, 100, 100, 30),
    [200, 300],
    { ...below, constraints: menu },
    { left: 350, top: 138 },
  ],
  [
    'goes above it',
    box(400, 700, 100, 30),
    [200, 300],
    { ...below, constraints: menu },
    { left: 350, top: 392, facing: 'bottom' },
  ],
  [
    'stops at the edge',
    box(950, 100, 40, 30),
    [200, 300],
    { ...below, constraints: menu },
    { left: 792, top: 138 },
  ],
  [
    'lies beside its target',
    box(100, 100, 50, 30),
    [200, 300],
    { attachment: 'top left', targetAttachment: 'top right' },
    { left: 158, top: 100, facing: 'left' },
  ],
  [
    'turns its shift round as it changes sides',
    box(400, 700, 100, 30),
    [200, 300],
    { ...below, offset: '-10px 0', constraints: menu },
    { top: 382 },
  ],
  [
    'opens at the pointer',
    box(400, 100, 200, 90),
    [200, 300],
    { ...atPointer, targetOffset: '12px 40px', constraints: context },
    { left: 440, top: 112, facing: undefined },
  ],
  [
    'flips its own corner alone at the pointer',
    box(700, 600, 280, 90),
    [200, 300],
    { ...atPointer, targetOffset: '50px 200px', constraints: context },
    { left: 700, top: 350 },
  ],
  [
    'is shortened to the room beside its target',
    box(400, 470, 100, 30),
    [200, 600],
    { ...below, constraints: menu, resizable: true },
    { top: 8, maxHeight: 454 },
  ],
  [
    'lies over its target where it would be too short beside it',
    box(400, 470, 100, 30),
    [200, 600, 600],
    { ...below, constraints: menu, resizable: true },
    { top: 8, maxHeight: undefined, facing: undefined },
  ],
  [
    'ignores a scrolling bar that could never hold it',
    box(100, 10, 100, 30),
    [200, 300],
    { ...below, constraints: [{ to: 'scrollParent', pin: 'top, bottom', attachment: 'together none' }] },
    { top: 48 },
  ],
  [
    'stays in the area out of which its target has scrolled',
    box(100, -200, 100, 30),
    [200, 40],
    { ...below, constraints: [{ to: 'scrollParent', pin: 'top, bottom', attachment: 'together none' }] },
    { top: 0 },
  ],
])('a drop %s', (_, target, [width, height, leastHeight], options, expected) => {
  // Keys that a case leaves out are not compared; one listed as undefined must be undefined.
  expect(place(target, { width, height, leastHeight }, options, (name) => areas[name], 8)).toMatchObject(
    expected,
  )
})
