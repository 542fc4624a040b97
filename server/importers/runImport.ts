import { db, type StoredProject, type StoredUser } from '../db.ts'
import { jobManners } from '../jobs.ts'
import { push } from '../push.ts'

export type Work = (project: StoredProject, isNew: boolean) => string[]

interface Circumstances {
  user: StoredUser
  /** The workspace was made for this import. */
  isNew: boolean
}

const duration = 800
const importedBy = new WeakMap<StoredProject, StoredUser>()

/** The workspace is closed while `work` fills it, which answers what it could not take. */
export function runImport(project: StoredProject, work: Work, { user, isNew }: Circumstances): void {
  const setStatus = (status: string | null) => {
    project.status = status
    push.toRoom(project, 'project_status_changed')
  }
  const report = (errors: string[]) => {
    project.import_errors = errors.length ? errors : null
    importedBy.set(project, user)
    if (errors.length) push.toRoom(project, 'project_import_errors', [user.id, errors])
    setStatus(null)
  }
  // The status "error" shuts everybody out and offers to delete the workspace: that is only for a new one.
  const fail = () => (isNew ? setStatus('error') : report(['The import could not be completed']))
  const finish = () => {
    if (db.projects.get(project.id) !== project) return
    if (jobManners.fails) return fail()
    try {
      report(work(project, isNew))
    } catch (error) {
      console.error(error)
      fail()
    }
  }
  setStatus('importing')
  setTimeout(finish, duration).unref()
}

/** The errors of the last import, for whoever made it, and only once. */
export function takeImportErrors(project: StoredProject, reader: StoredUser | null): string[] | null {
  if (project.status || importedBy.get(project) !== reader) return null
  const errors = project.import_errors ?? null
  project.import_errors = null
  return errors
}
