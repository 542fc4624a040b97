import { db, type StoredUser } from './db.ts'
import { forbidden } from './refusal.ts'

type Job = ReturnType<typeof db.jobs.need>

/** How the next jobs end; the test controls change it. */
export const jobManners = { endsAtPoll: 2, fails: false }

/** A job that nobody has asked about for so long ends all the same: its tab may have been closed. */
const patience = 10_000

/**
 * Starts a long job that ends after some polls of "/async/:id". `finish` does the work then, and may give the
 * address of a file; `giveUp` runs instead when the job fails. Nobody but the user hears of it.
 */
export function startJob(
  { id: user_id }: Pick<StoredUser, 'id'>,
  finish: () => string | null | void,
  giveUp = () => {},
): { async_id: number } {
  const job = db.jobs.insert({
    user_id,
    ...jobManners,
    polls: 0,
    finish: () => finish() ?? null,
    giveUp,
    result: null,
    ended: false,
  })
  endWhenForgotten(job)
  return { async_id: job.id }
}

function end(job: Job): void {
  if (job.ended) return
  job.ended = true
  try {
    if (!job.fails) job.result = job.finish()
  } catch (error) {
    console.error(error)
    job.fails = true
  }
  if (job.fails) job.giveUp()
}

function endWhenForgotten(job: Job): void {
  const { polls } = job
  setTimeout(() => db.jobs.get(job.id) === job && job.polls === polls && end(job), patience).unref()
}

export function pollJob(
  id: number,
  reader: Pick<StoredUser, 'id'>,
): { done: boolean; failed: boolean; data: string | null } {
  const job = db.jobs.need(id)
  if (job.user_id !== reader.id) throw forbidden()
  job.polls++
  if (job.polls >= job.endsAtPoll) end(job)
  else endWhenForgotten(job)
  return { done: job.ended, failed: job.ended && job.fails, data: job.result }
}
