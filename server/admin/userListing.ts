/*
 * Turns stored users into the rows of the console and says how they are filtered. `userRows`
 * flattens user and account into one row, with counts made by `tally`; `userListing` joins these
 * rows with the flags and keys that a filter may use. Conditions on the workspaces and teams
 * somebody belongs to first gather the matching user ids in a set, so that each row costs one
 * lookup.
 */
import { db, now, type StoredProject, type StoredUser } from '../db.ts'
import { isFromApprovedDomain } from '../user/users.ts'
import { roleOf } from './accounts.ts'
import { tally, type Listing } from './listing.ts'

const namedBy = (id: number | undefined) => {
  const user = db.users.get(id)
  return user && { username: user.username }
}

/** Makes the rows of many users from one count of their workspaces and teams. */
export function userRows(users: StoredUser[]) {
  const projects = tally(db.projects.all().map(({ owner }) => (owner.type === 'user' ? owner.id : null)))
  const memberships = tally(db.orgMembers.all().map(({ user_id }) => user_id))
  // A row says only whether there is a secret for the second factor, not the secret itself.
  return users.map(({ id, account, ...user }) => ({
    id,
    username: user.username,
    display_name: user.display_name,
    email: user.email,
    role: roleOf(user),
    is_disabled: user.is_disabled,
    disabled_at: account.disabled_at ?? null,
    is_auto_disabled: account.is_auto_disabled ?? false,
    must_reset_password_at_login: account.must_reset_password_at_login ?? false,
    can_join_organizations: user.can_join_organizations,
    can_create_organizations: user.can_create_organizations,
    can_create_projects: user.can_create_projects,
    can_create_private_projects: user.can_create_private_projects,
    system_message: user.system_message,
    nb_projects: projects(id),
    nb_org_memberships: memberships(id),
    last_activity_at: account.last_activity_at ?? null,
    last_access_at: user.last_access_at,
    last_login_at: account.last_login_at ?? null,
    signup_at: user.created_at,
    '2fa_enabled': user.two_factor_secret !== null,
    is_from_approved_domain: isFromApprovedDomain(user),
    created_by: namedBy(account.created_by),
    invited_by: namedBy(account.invited_by),
  }))
}

type Row = ReturnType<typeof userRows>[number]

export const presentUsers = (): StoredUser[] => db.users.where(({ account }) => !account.is_deleted)

/**
 * Times count seconds, so 30 days are 2,592,000. A missing time turns into 0 or NaN and isn't
 * recent.
 */
export const isRecent = (time: unknown): boolean => Number(time) > now() - 30 * 86_400

const among = (ids: (number | null)[]) => {
  const set = new Set(ids)
  return ({ id }: Row) => set.has(id)
}

/**
 * Runs through the database when it is called, not when a row is tested. Takes in the members of
 * matching workspaces and the users who own one themselves.
 */
const takesPartIn = (test: (project: StoredProject) => boolean) =>
  among([
    ...db.projectMembers.where(({ project_id }) => test(db.projects.need(project_id))).map((m) => m.user_id),
    ...db.projects.where((project) => project.owner.type === 'user' && test(project)).map((p) => p.owner.id),
  ])

/**
 * Expects `name` in lower case, as the filter supplies it, and lowers only the other texts.
 */
const isCalled = (name: string, ...own: string[]) => own.some((text) => text.toLowerCase().includes(name))

/**
 * A function, since two of the flags gather their users as soon as the object is made; a constant
 * would keep the state of the server's start.
 */
export const userListing = (): Listing<Row> => ({
  rows: () => userRows(presentUsers()),
  columns: [
    'id',
    'username',
    'display_name',
    'email',
    'role',
    'is_disabled',
    'nb_projects',
    'nb_org_memberships',
    'last_activity_at',
    'last_access_at',
    'signup_at',
    '2fa_enabled',
    'is_from_approved_domain',
  ],
  text: ({ username, email }) => `${username} ${email}`,
  flags: {
    active: (row) => isRecent(row.last_activity_at),
    access: (row) => isRecent(row.last_access_at),
    workspaces: takesPartIn(() => true),
    teamworkspaces: takesPartIn(({ owner }) => owner.type === 'org'),
    // `nb_projects` counts the workspaces that the user owns, not those of teams.
    persoworkspaces: (row) => row.nb_projects > 0,
    teams: (row) => row.nb_org_memberships > 0,
    disabled: (row) => row.is_disabled,
    autodisabled: (row) => row.is_auto_disabled,
    observer: ({ role }) => role === 'observer',
    // Includes super admins, so plain admins are found by `+admin !superadmin`.
    admin: ({ role }) => role === 'admin' || role === 'superadmin',
    superadmin: ({ role }) => role === 'superadmin',
    twofactorauth: (row) => row['2fa_enabled'],
    approved: (row) => row.is_from_approved_domain,
  },
  keys: {
    // `+active` asks for the last 30 days, `active=never` for no activity at all; any other value
    // matches nobody.
    active: (value) => (row) => value === 'never' && row.last_activity_at === null,
    access: (value) => (row) => value === 'never' && row.last_access_at === null,
    // `team=acme` matches a part of the name or slug and may mean several teams; belonging to one
    // of them is enough.
    team: (name) => {
      const orgs = new Set(db.orgs.where((org) => isCalled(name, org.name, org.slug)).map(({ id }) => id))
      return among(db.orgMembers.where(({ org_id }) => orgs.has(org_id)).map(({ user_id }) => user_id))
    },
    workspace: (name) => takesPartIn(({ title, slug }) => isCalled(name, title, slug)),
  },
})
