/*
 * Sends a query text for the open project to the server and holds the answer in a reactive object.
 * A new `run` first cancels the one before it through `newest`; blank text puts the object back to
 * null and idle.
 */
import { shallowReactive } from 'vue'
import { latest } from '@/app/common/latest'
import { quietly } from '@/app/common/records/write'
import { useServices } from '@/app/registry'

export interface ProjectQuery {
  /** Null as long as nothing has been asked. */
  result: unknown
  state: 'idle' | 'running' | 'failed'
  run(text: string): Promise<void>
}

/** Has the server compute one value over all cards of the open workspace. */
export function useProjectQuery(): ProjectQuery {
  const { boardContext, projectsService } = useServices()
  const newest = latest()

  async function run(q: string): Promise<void> {
    newest.cancel()
    if (!q.trim()) return void Object.assign(query, { result: null, state: 'idle' })
    query.state = 'running'
    const request = projectsService.query_project.prepare({ project_id: boardContext.getProject().id, q })
    try {
      const { result } = await newest(quietly<{ result: unknown }>(request.get))
      // A null answer is replaced, because null means that nothing was asked.
      Object.assign(query, { result: result ?? '', state: 'idle' })
    } catch {
      // The result of the last success stays.
      query.state = 'failed'
    }
  }

  const query: ProjectQuery = shallowReactive({ result: null, state: 'idle', run })
  return query
}
