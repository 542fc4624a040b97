import { db, type StoredProject, type StoredUser } from '../db.ts'
import { jobManners } from '../jobs.ts'
import { push } from '../push.ts'

const duration = 800
const importedBy = new WeakMap<StoredProject, StoredUser>()

/** The workspace is closed while `work` fills it, which answers what it could not take. */
export function runImport(project: StoredProject, user: StoredUser, work: () => string[]): void {
  const setStatus = (status: string | null) => {
    project.status = status
    push.toRoom(project, 'project_status_changed')
  }
  const finish = () => {
    if (db.projects.get(project.id) !== project) return
    if (jobManners.fails) return setStatus('error')
    try {
      const errors = work()
      project.import_errors = errors.length ? errors : null
      importedBy.set(project, user)
      if (errors.length) push.toRoom(project, 'project_import_errors', [user.id, errors])
      setStatus(null)
    } catch (error) {
      console.error(error)
      setStatus('error')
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
