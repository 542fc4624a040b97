/*
 * Overlaps slow, failing and cancelled requests to show that only the newest one gets to answer or
 * fail.
 */
import { expect, test, vi } from 'vitest'
import { Deferred } from './deferred'
import { latest } from './latest'

test('outdated and cancelled requests stay silent, also when they fail', async () => {
  const newest = latest()
  const heard = vi.fn()
  const slow = new Deferred()
  newest(slow.promise).then(heard, heard)
  newest(Promise.reject(new Error('outdated'))).then(heard, heard)
  await expect(newest(Promise.resolve('new'))).resolves.toBe('new')
  await expect(newest(Promise.reject(new Error('refused')))).rejects.toThrow('refused')
  newest(slow.promise).then(heard, heard)
  newest.cancel()
  slow.settle()
  // A timer runs after the pending promise callbacks, so a wrong answer would have been heard by
  // now.
  await new Promise((resolve) => setTimeout(resolve))
  expect(heard).not.toHaveBeenCalled()
})
