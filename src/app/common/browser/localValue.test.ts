/*
 * Checks that stored values of another kind yield to the fallback, and that a refused write can
 * still be read.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { clearLocal, readLocal, writeLocal } from './localValue'

afterEach(() => {
  // This also empties the module's own map, which would otherwise carry values into the next test.
  clearLocal()
  vi.unstubAllGlobals()
})

it.each(['{"a', 'null', '7', '"text"', '{}'])('takes %s for no list', (stored) => {
  vi.stubGlobal('localStorage', { getItem: () => stored })
  expect(readLocal('list', ['absent'])).toEqual(['absent'])
})

it('remembers for this run what a full storage refuses', () => {
  vi.stubGlobal('localStorage', {
    getItem: () => '1',
    setItem() {
      throw new Error('No room')
    },
  })
  writeLocal('width', 2)
  expect(readLocal('width', 0)).toBe(2)
})
