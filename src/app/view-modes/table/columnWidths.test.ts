/*
 * Checks that missing or zero widths fall back to the default, small and negative ones rise to
 * 100, and inherited names such as `constructor` count as missing.
 */
import { expect, it } from 'vitest'
import { widthOf, type StoredWidths } from './columnWidths'

it.each<[StoredWidths | undefined, string, number]>([
  [undefined, 'Cost', 150],
  [{ __title__: 0 }, '__title__', 350],
  [{ __title__: 80 }, '__title__', 100],
  [{ Cost: -20 }, 'Cost', 100],
  [{ Cost: 240 }, 'Cost', 240],
  [{}, 'constructor', 150],
])('with the widths %o, the column %s is %i wide', (stored, name, width) => {
  expect(widthOf(stored, name)).toBe(width)
})
