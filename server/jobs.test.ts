/*
 * Checks with fake timers that a job polled once, too few times to end it, is still finished by
 * its timer.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { pollJob, startJob } from './jobs.ts'

test('a job ends even when nobody asks about it any more', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const finish = vi.fn()
  const user = { id: 1 }
  // After this poll two timers wait; the one set at the start finds the poll count changed and
  // does nothing.
  pollJob(startJob(user, finish).async_id, user)
  expect(finish).not.toHaveBeenCalled()
  vi.runAllTimers()
  expect(finish).toHaveBeenCalledOnce()
})
