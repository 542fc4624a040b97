/*
 * Lists, exports, creates, deletes and imports teams for administrators; loading it registers the
 * routes. A backup comes as an uploaded file or from a web address, and both ways end in
 * `importBackup`, which has `readBackup` take the text apart, then creates the team and fills it.
 * `orgRows` makes the rows of the table and also serves the list of a single user's teams.
 */
import { Params } from '../call.ts'
import { db, type StoredOrg, type StoredUser } from '../db.ts'
import { orgAnswer } from '../organizations/answers.ts'
import { createOrg, deleteOrg } from '../organizations/organizations.ts'
import { createProject } from '../projects/create.ts'
import { push } from '../push.ts'
import { badRequest } from '../refusal.ts'
import { Level } from '../rights.ts'
import { findLogin } from '../user/users.ts'
import { adminRoute } from './adminRoute.ts'
import { pageOf, sheetOf, tally, type Listing } from './listing.ts'
import { log } from './log.ts'

export function orgRows(orgs: StoredOrg[]) {
  // A membership without a user gives null and so counts for no team.
  const members = tally(db.orgMembers.all().map(({ org_id, user_id }) => user_id && org_id))
  const projects = tally(db.projects.all().map(({ owner }) => (owner.type === 'org' ? owner.id : null)))
  return orgs.map(({ id, name, slug, locked, created_at }) => ({
    id,
    name,
    slug,
    nb_members: members(id),
    nb_projects: projects(id),
    status: locked ? 'locked' : 'active',
    created_at,
  }))
}

const listing: Listing<ReturnType<typeof orgRows>[number]> = {
  rows: () => orgRows(db.orgs.all()),
  columns: ['id', 'name', 'nb_members', 'nb_projects', 'status', 'created_at', 'slug'],
  text: ({ name, slug }) => `${name} ${slug}`,
  flags: { workspaces: (row) => row.nb_projects > 0, members: (row) => row.nb_members > 0 },
}

adminRoute('admin.list_organizations', 'GET', (call) => pageOf(listing, call))
adminRoute('admin.export_organizations', 'PAGE', (call) => sheetOf(listing, call, 'organizations'))

adminRoute('admin.create_org', 'POST', (call) => {
  const org = createOrg(call.user, call.text('name'))
  push.toUser(call.user, 'join_org')
  return orgAnswer(org, call.user)
})
adminRoute('admin.bulk_delete_orgs', 'DELETE', (call) => {
  // Looks up all the teams before the first one is deleted.
  const orgs = call.ids('ids').map((id) => db.orgs.need(id))
  orgs.forEach(deleteOrg)
})

/** A backup, to this server, is JSON: `{name, members: [username or address], workspaces: [title]}`. */
function readBackup(text: string) {
  try {
    // The empty lists come first, so the backup's own replace them and a missing one stays empty.
    // `name` has no such default.
    const backup = new Params({ members: [], workspaces: [], ...(JSON.parse(text) as object) })
    const [members, titles] = ['members', 'workspaces'].map((name) => backup.list(name).map(String))
    return { name: backup.text('name'), members, titles: titles.filter((title) => title.trim()) }
  } catch {
    throw badRequest('This is no backup of a team')
  }
}

function importBackup(admin: StoredUser, text: string): void {
  // Read before the team is created, so a broken backup leaves no team behind.
  const { name, members, titles } = readBackup(text)
  const { id } = createOrg(admin, name)
  for (const title of titles) createProject(admin, { title, owner: { type: 'org', id } })
  // Logins unknown here are dropped, and the set keeps a user once who is listed by both username
  // and address.
  const users = new Set([admin, ...members.flatMap((login) => findLogin(login) ?? [])])
  for (const user of users) {
    const member = { org_id: id, user_id: user.id, email: null, is_observer: user.is_observer }
    // `createOrg` has made the administrator a member already; a second membership would be
    // counted twice by `orgRows`.
    if (user !== admin) db.orgMembers.insert({ ...member, permission: Level.user })
    push.toUser(user, 'join_org')
  }
  log(`The team “${name}” was imported`)
}

adminRoute('admin.import_org_from_file', 'POST', ({ user, files }) =>
  importBackup(user, files.at(0)?.data.toString() ?? ''),
)
adminRoute('admin.import_org_from_url', 'POST', (call) => {
  const url = call.text('url').trim()
  // `canParse` also makes sure that `new URL` can't throw while a failure is being logged below.
  if (!/^https?:\/\//i.test(url) || !URL.canParse(url)) throw badRequest('This is no web address')
  // Not awaited: the answer goes out before the team is there, so a failure can be told only in
  // the log. That names the host alone, as the whole address may hold tokens.
  fetch(url, { signal: AbortSignal.timeout(30_000) })
    .then(async (answer) => importBackup(call.user, await answer.text()))
    .catch((error: Error) => log(`A team from ${new URL(url).host} was not imported: ${error.message}`))
})
