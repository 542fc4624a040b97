import { pollJob } from '../jobs.ts'
import { publicOrigin } from '../origins.ts'
import { route } from '../routes.ts'

/** The client points its own window at the result: whole, and as a download, or it would leave the application. */
route('async_job.get', 'GET', (call) => {
  const job = pollJob(call.number('id'), call.user)
  return { ...job, data: job.data && `${publicOrigin(call.request)}${job.data}?download` }
})
