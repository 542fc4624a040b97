/*
 * Checks which address is asked for and when the retries end, with fake timers and plain objects
 * in place of images.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { loadWithRetries } from './loadWithRetries'

afterEach(() => void vi.useRealTimers())

// The clock stands at 5, which becomes the added part of the query.
it.each([
  ['https://e.org/a.png#top', 'https://e.org/a.png?5#top'],
  ['https://e.org/a.png?signed=1', 'https://e.org/a.png?signed=1&5'],
  ['blob:https://e.org/1', 'blob:https://e.org/1'],
])('asks for %s as %s', (address, asked) => {
  vi.useFakeTimers({ now: 5 })
  const image = {} as HTMLImageElement
  loadWithRetries(image, address, () => {})
  expect(image.src).toBe(asked)
})

it('gives up after 16 tries and 87 seconds', () => {
  vi.useFakeTimers({ now: 0 })
  let tries = 0
  const image = Object.defineProperty({} as HTMLImageElement, 'src', {
    set: () => void (tries++, setTimeout(() => void image.onerror?.(''))),
  })
  let endedAt = 0
  loadWithRetries(image, 'https://e.org/a.png', () => (endedAt = Date.now()))
  vi.runAllTimers()
  // The waits add up to (1.2^16 - 1) / 0.2, about 87.4 seconds, including one after the last try.
  expect([tries, Math.round(endedAt / 1000)]).toEqual([16, 87])
})
