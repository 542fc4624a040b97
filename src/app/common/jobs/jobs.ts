import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import { rootScreen, type Screen } from '@/app/screen'
import { delay } from '@/store/delay'
import { session } from '@/store/session'
import { externalUrl } from '../safe'

declare module '@/app/registry' {
  interface Services {
    jobs: Jobs
    waitForAsyncDownload: Jobs['waitForDownload']
  }
}

export interface PollOptions {
  /** Milliseconds before each request, counted from the answer before it. */
  wait?: number
  /** What the wait grows by each time, up to `longestWait`. */
  factor?: number
  longestWait?: number
  limit?: number
  /** Nothing is asked or answered after the end of this screen. */
  screen?: Screen
}

const never = new Promise<never>(() => {})

/**
 * Asks until an answer is the final one, and answers that; or nothing once the limit is reached. A failed
 * request ends it.
 */
export async function poll<Answer>(
  ask: () => Promise<Answer>,
  isFinal: (answer: Answer) => boolean,
  {
    wait = 1000,
    factor = 1,
    longestWait = Infinity,
    limit = Infinity,
    screen = rootScreen,
  }: PollOptions = {},
): Promise<Answer | undefined> {
  const { number } = session
  const isOver = () => screen.ended || session.number !== number
  for (let count = 0; count < limit; count++) {
    await delay(wait)
    if (isOver()) return never
    const answer = await ask()
    if (isOver()) return never
    if (isFinal(answer)) return answer
    wait = Math.min(wait * factor, longestWait)
  }
}

/** A job of the server, begun by an action that takes long. */
export interface AsyncJob {
  done: boolean
  failed?: boolean
  /** Of a finished export: the address of its file. */
  data?: string
}

/** An action answers with the job's id, alone or in a record. */
export type JobId = number | string | { async_id: number | string }

export class Jobs extends Injectable('async_jobService', 'swalService') {
  /** The job in its final state, or nothing when it takes more than `limit` requests. */
  wait(job: JobId, options?: PollOptions): Promise<AsyncJob | undefined> {
    const id = typeof job === 'object' ? job.async_id : job
    const ask = async () => (await this.async_jobService.get(id).get<AsyncJob>()).data
    return poll(ask, ({ done }) => done, options)
  }

  /**
   * Downloads the file of an export once it is there. The callback hears the file's address, or false. The
   * message shows while the server works.
   */
  waitForDownload = async (
    job: JobId,
    message?: string | ((file: string | false) => void) | null,
    callback?: (file: string | false) => void,
  ): Promise<void> => {
    if (typeof message === 'function') return this.waitForDownload(job, null, message)
    if (message) this.swalService.showProcessingMessage(message, 'async')
    const file = await this.exportedFile(job)
    if (message) this.swalService.hideProcessingMessage('async')
    if (file) window.location.assign(file)
    callback?.(file)
  }

  private async exportedFile(job: JobId): Promise<string | false> {
    try {
      const ended = await this.wait(job, { limit: 11 })
      const file = ended && !ended.failed && externalUrl(ended.data)
      if (file) return file
      if (ended) {
        void this.swalService.error(
          _(
            'An error occured while generating your download, please try again later or contact our support team',
          ),
        )
      } else {
        void this.swalService.info(
          _('Your export seems to take longer than usual. You will receive an email when it is finished.'),
        )
      }
    } catch {
      // The request's failure has been reported.
    }
    return false
  }
}
