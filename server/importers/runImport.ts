import { db, type StoredProject, type StoredUser } from '../db.ts'
import { jobManners } from '../jobs.ts'
import { push } from '../push.ts'

/** Fills a workspace, with a `yield` before each card, and answers what it could not take. */
export type Work = (project: StoredProject, isNew: boolean) => Generator<void, string[]>

interface Circumstances {
  user: StoredUser
  /** The workspace was made for this import. */
  isNew: boolean
}

const duration = 800
/** So long others wait for their answers while cards are made. */
const turn = 50
/** What the last import into a workspace could not take, for whoever made it. */
const leftOut = new WeakMap<StoredProject, { user: StoredUser; errors: string[] }>()

/** The workspace is closed while `work` fills it. */
export function runImport(project: StoredProject, work: Work, { user, isNew }: Circumstances): void {
  const setStatus = (status: string | null) => {
    project.status = status
    push.toRoom(project, 'project_status_changed')
  }
  const report = (errors: string[]) => {
    if (errors.length) {
      leftOut.set(project, { user, errors })
      push.toRoom(project, 'project_import_errors', [user.id, errors])
    }
    setStatus(null)
  }
  // The status "error" shuts everybody out and offers to delete the workspace: that is only for a new one.
  const fail = () => (isNew ? setStatus('error') : report(['The import could not be completed']))
  const steps = work(project, isNew)
  const goOn = () => {
    if (db.projects.get(project.id) !== project) return
    if (jobManners.fails) return fail()
    const end = Date.now() + turn
    try {
      while (Date.now() < end) {
        const { done, value } = steps.next()
        if (done) return report(value)
      }
      setImmediate(goOn)
    } catch (error) {
      console.error(error)
      fail()
    }
  }
  setStatus('importing')
  setTimeout(goOn, duration).unref()
}

/**
 * The errors of the last import, only once. Otherwise nothing, which leaves those that were pushed: the answer that had
 * them may have met a page that was just reloading.
 */
export function takeImportErrors(project: StoredProject, reader: StoredUser | null): string[] | undefined {
  const last = leftOut.get(project)
  if (project.status || last?.user !== reader) return
  leftOut.delete(project)
  return last.errors
}
