import { services } from '@/app/registry'
import type { ApiFailure } from '@/services/apiTypes'
import { poll, type AsyncJob } from './jobs'

/**
 * Shows a line while the server works on a long job, and settles when it has ended; if it has failed, with an alert. A
 * connection that breaks meanwhile doesn't matter. Answers whether all went well.
 */
export async function followJob(
  { async_id }: { async_id: number | string },
  message: string,
  failureText: string,
): Promise<boolean> {
  const { async_jobService, swalService } = services
  const ask = () =>
    new Promise<AsyncJob>((resolve) => {
      async_jobService.get(async_id).get<AsyncJob>(resolve, ({ status }: ApiFailure) => {
        // The server doesn't know the job, or doesn't tell us of it.
        const isRefused = status >= 400 && status < 500
        resolve({ done: isRefused, failed: isRefused })
      })
    })
  swalService.showProcessingMessage(message, 'async')
  const job = await poll(ask, ({ done }) => done)
  swalService.hideProcessingMessage('async')
  if (job?.failed) void swalService.error(failureText)
  return !job?.failed
}
