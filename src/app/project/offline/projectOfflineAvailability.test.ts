/*
 * Drives the availability marks with a fake clock and an in-memory localStorage, both set up anew
 * for each test, so that a day can pass at once. The tests share one instance and one connectivity
 * object, whose flag they switch by hand.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ProjectOfflineAvailability } from './projectOfflineAvailability'

const connectivity = { offline: false }
const availability = new ProjectOfflineAvailability({ connectivity })
const [a, b] = [{ id: 1 }, { id: 2 }]

beforeEach(() => {
  vi.useFakeTimers()
  const items = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => items.get(key) ?? null,
    setItem: (key: string, value: string) => items.set(key, value),
    removeItem: (key: string) => items.delete(key),
  })
  connectivity.offline = false
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

it('ends a mark after a day, but not without a connection, and still lets its workspace open', () => {
  availability.setAvailability(a)
  vi.advanceTimersByTime(80_000_000)
  availability.setAvailability(b)
  // The mark of `a` is now 90,000 seconds old, past the 86,400 of `ttl`, while that of `b` is
  // 10,000 seconds old.
  vi.advanceTimersByTime(10_000_000)
  connectivity.offline = true
  availability.clearExpired()
  expect([a, b].map((project) => availability.isAvailable(project))).toEqual([true, true])
  connectivity.offline = false
  availability.clearExpired()
  connectivity.offline = true
  expect([a, b].map((project) => availability.isAvailable(project))).toEqual([false, true])
  // `a` has lost its mark, but its id stays in the list of stored workspaces; 3 was never in
  // either.
  expect([a, { id: 3 }].map((project) => availability.isAccessible(project))).toEqual([true, false])
  availability.clearAll()
  expect(availability.isAccessible(a)).toBe(false)
})

it('marks nothing while disconnected, and survives an unreadable record', () => {
  localStorage.setItem('offlineProjects', '{')
  connectivity.offline = true
  availability.setAvailability(a)
  expect(availability.isAvailable(a)).toBe(false)
  connectivity.offline = false
  availability.setAvailability(a)
  expect(availability.isAvailable(a)).toBe(true)
  availability.setAvailability(a, false)
  expect(availability.isAvailable(a)).toBe(false)
})
