import { expect, onTestFinished, test, vi } from 'vitest'
import { pollJob, startJob } from './jobs.ts'

test('a job ends even when nobody asks about it any more', () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const finish = vi.fn()
  pollJob(startJob(finish).async_id)
  expect(finish).not.toHaveBeenCalled()
  vi.runAllTimers()
  expect(finish).toHaveBeenCalledOnce()
})
