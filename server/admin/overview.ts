/*
 * Answers what the console shows besides its tables: its settings, the counts and the log. Deleted
 * users are left out of the counts.
 */
import { db } from '../db.ts'
import { Download } from '../routes.ts'
import { adminRoute } from './adminRoute.ts'
import { logLines } from './log.ts'
import { isRecent, presentUsers } from './userListing.ts'

adminRoute('admin.get_admin_config', 'GET', () => ({ has_logs: true, can_add_new_users: true }))

adminRoute('admin.get_stats', 'GET', () => {
  const users = presentUsers()
  return {
    total_users: users.length,
    activate_users_30days: users.filter(({ account }) => isRecent(account.last_activity_at)).length,
    disabled_users: users.filter(({ is_disabled }) => is_disabled).length,
    observers: users.filter(({ is_observer }) => is_observer).length,
    total_orgs: db.orgs.all().length,
    total_projects: db.projects.all().length,
  }
})

/** A `tail` of 0 gives all of it. */
adminRoute('admin.get_logs', 'GET', (call) => {
  // `slice(-50)` takes the last 50 lines; a tail of 0 makes it `slice(-0)`, which starts at the
  // first line.
  const lines = logLines.slice(-(call.optionalNumber('tail') ?? 200))
  return new Download('morvane.log', 'text/plain; charset=utf-8', lines.join('\n'))
})
