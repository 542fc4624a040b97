/*
 * Registers the administrators' routes for users: lists, single and bulk changes, sessions,
 * workspaces, memberships and uploaded tables. Ids in a call become users through `userIn` or
 * `usersIn`, which refuse deleted ones; changes then pass the checks of accounts.ts. A request
 * with many ids is refused as a whole, while `forEachLine` carries out a table line by line and
 * goes on after a refused one.
 */
import { Params, type Call } from '../call.ts'
import { db, type StoredUser } from '../db.ts'
import { readTable } from '../files/readTable.ts'
import { ownedBy } from '../ownedBy.ts'
import { projectAnswer } from '../projects/answers.ts'
import { closeProject } from '../projects/create.ts'
import { badRequest, Refusal } from '../refusal.ts'
import { signOut } from '../user/me.ts'
import { accountOf, createAccount, deleteAccounts, demandRank, planChange } from './accounts.ts'
import { adminRoute } from './adminRoute.ts'
import { pageOf, sheetOf } from './listing.ts'
import { log } from './log.ts'
import { orgRows } from './organizations.ts'
import { presentUsers, userListing, userRows } from './userListing.ts'

const userIn = (call: Call) => accountOf(call.number('user_id'))
const usersIn = (call: Call) => call.ids('ids').map(accountOf)
const userRow = (user: StoredUser) => userRows([user])[0]

adminRoute('admin.list_users', 'GET', (call) => pageOf(userListing(), call))
adminRoute('admin.export_users', 'PAGE', (call) => sheetOf(userListing(), call, 'users'))

adminRoute('admin.create_user', 'POST', (call) => userRow(createAccount(call.user, call)))
adminRoute('admin.update_user', 'PUT', (call) => {
  const user = userIn(call)
  // The first call checks, the second one writes.
  planChange(call.user, user, call)()
  return userRow(user)
})
adminRoute('admin.bulk_update_users', 'PUT', (call) => {
  // Only these two wishes are passed on, since a username or an address can't hold for many users.
  const wishes = new Params(call.given('role', 'is_disabled'))
  // `map` plans for all users before the loop makes the first change, so a refusal leaves
  // everybody as they were.
  for (const change of usersIn(call).map((user) => planChange(call.user, user, wishes))) change()
})
adminRoute('admin.delete_user', 'DELETE', (call) => deleteAccounts(call.user, [userIn(call)]))
adminRoute('admin.bulk_delete_users', 'DELETE', (call) => deleteAccounts(call.user, usersIn(call)))

adminRoute('admin.reset_password', 'POST', (call) => {
  log(`A link to choose a new password is due to ${demandRank(call.user, userIn(call)).email}`)
})
adminRoute('admin.logout_user', 'POST', (call) => signOut(demandRank(call.user, userIn(call))))
adminRoute('admin.disable_2fa', 'POST', (call) => {
  // The second factor counts as enabled while there is a secret, so null turns it off.
  demandRank(call.user, userIn(call)).two_factor_secret = null
})

const projectsOf = ({ id }: StoredUser) => db.projects.where(ownedBy({ type: 'user', id }))

adminRoute('admin.list_user_projects', 'GET', (call) =>
  projectsOf(userIn(call)).map((project) => projectAnswer(project, call.user)),
)
adminRoute('admin.delete_project', 'DELETE', (call) => {
  const owner = demandRank(call.user, userIn(call))
  // Searched among the user's own workspaces, so the id of one that belongs to a team or another
  // user is answered with 404.
  const project = projectsOf(owner).find(({ id }) => id === call.number('project_id'))
  if (!project) throw new Refusal(404, 'There is no such workspace')
  closeProject(project)
})
adminRoute('admin.list_user_org_memberships', 'GET', (call) => {
  const { id: userId } = userIn(call)
  const memberships = db.orgMembers.where(({ user_id }) => user_id === userId)
  return orgRows(memberships.map(({ org_id }) => db.orgs.need(org_id))).map(
    ({ id, name, slug, nb_members, nb_projects }, index) => {
      // `orgRows` keeps the order of its input, so the index leads back to the membership.
      const { permission } = memberships[index]
      return { id, name, slug, permission, nb_members, nb_projects }
    },
  )
})

function tableIn({ files }: Call): string[][] {
  try {
    return readTable(files[0]).rows
  } catch {
    throw badRequest('This file is no table')
  }
}

/**
 * Works through an uploaded table whose first line names its columns as the export does. A line means the user with
 * its username or, without one, its e-mail address. Lines that can't be carried out are named in the log.
 */
function forEachLine(call: Call, act: (line: Params, user?: StoredUser) => void): void {
  const [head = [], ...lines] = tableIn(call)
  const names = head.map((name) => name.trim().toLowerCase())
  if (!names.includes('username') && !names.includes('email')) {
    throw badRequest('The file needs a column "username" or "email"')
  }
  // Made once for the file, as searching all users for each line would be slow in a long table. It
  // holds the names as they were before the first line.
  const known = new Map<string, StoredUser>()
  for (const user of presentUsers())
    known.set(user.username.toLowerCase(), user).set(user.email.toLowerCase(), user)

  for (const [index, cells] of lines.entries()) {
    if (!cells.some(Boolean)) continue
    // An empty cell becomes undefined and so no wish: the line `mo;;admin` leaves the address of
    // mo alone.
    const line = new Params(
      Object.fromEntries(names.map((name, at) => [name, cells[at]?.trim() || undefined])),
    )
    const login = line.optionalText('username') ?? line.optionalText('email') ?? ''
    try {
      act(line, known.get(login.toLowerCase()))
    } catch (error) {
      // Only refusals are put down to the line; any other error ends the request, with the earlier
      // lines already carried out.
      if (!(error instanceof Refusal)) throw error
      log(`Line ${index + 2} of a file of users was left out: ${error.message}`)
    }
  }
}

// Each line is planned and carried out at once, so a later refusal doesn't undo it.
adminRoute('admin.bulk_import_users_csv', 'POST', (call) =>
  forEachLine(call, (line, user) =>
    user ? planChange(call.user, user, line)() : createAccount(call.user, line),
  ),
)
// Each user is a list of their own here, so the rule about owners is applied line by line.
adminRoute('admin.bulk_delete_users_csv', 'POST', (call) =>
  forEachLine(call, (_line, user) => {
    if (!user) throw badRequest('There is no such user')
    deleteAccounts(call.user, [user])
  }),
)
