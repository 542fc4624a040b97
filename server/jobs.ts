import { db } from './db.ts'

/** How the next jobs end; the test controls change it. */
export const jobManners = { endsAtPoll: 2, fails: false }

/**
 * Starts a long job that ends after some polls of "/async/:id". `finish` does the work then, and may give the
 * address of a file; `giveUp` runs instead when the job fails.
 */
export function startJob(finish: () => string | null | void, giveUp = () => {}): { async_id: number } {
  const job = db.jobs.insert({
    ...jobManners,
    polls: 0,
    finish: () => finish() ?? null,
    giveUp,
    result: null,
    ended: false,
  })
  return { async_id: job.id }
}

export function pollJob(id: number): { done: boolean; failed: boolean; data: string | null } {
  const job = db.jobs.need(id)
  job.polls++
  if (!job.ended && job.polls >= job.endsAtPoll) {
    job.ended = true
    if (job.fails) job.giveUp()
    else job.result = job.finish()
  }
  return { done: job.ended, failed: job.ended && job.fails, data: job.result }
}
