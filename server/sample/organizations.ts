/*
 * Creates three organizations with their members, one open invitation, two teams and two
 * integrations. Memberships are the hinge: join returns the id of the new membership, and joinTeam
 * takes that id, not the user's. An organization must therefore have a member before a team can.
 * The returned records are what later steps use to find owners and scopes.
 */
import { db, type StoredOrg, type StoredTeam, type StoredUser } from '../db.ts'
import { addIntegration } from '../organizations/integrations.ts'
import { createOrg } from '../organizations/organizations.ts'
import { createTeam } from '../organizations/teams.ts'
import { Level } from '../rights.ts'
import { daysAgo } from './days.ts'
import type { People } from './people.ts'

function join(org: StoredOrg, user: StoredUser, permission: number): number {
  // The observer flag is copied from the user, so Kim becomes an observer in Acme too.
  const { is_observer } = user
  return db.orgMembers.insert({ org_id: org.id, user_id: user.id, email: null, permission, is_observer }).id
}

const joinTeam = (team: StoredTeam, org_member_id: number, permission: number) =>
  db.teamMembers.insert({ team_id: team.id, org_member_id, permission })

function invite(org: StoredOrg, email: string): void {
  // An invitation is a membership row with an address and no user, the reverse of what join
  // writes.
  db.orgMembers.insert({ org_id: org.id, user_id: null, email, permission: Level.user, is_observer: false })
}

export function addOrganizations(people: People) {
  const { ada, ben, chiara, dieter, elif_92, farid, grace, ines, kim, lena, mo, nora } = people

  const acme = createOrg(ada, 'Acme', {
    color: '#1f6f8b',
    cover_color: '#174f63',
    description:
      'We make lamps that people keep. Start with the **launch board**, then say hello in Support.',
  })
  // Read before anybody joins, so the row found is the one that createOrg made for Ada.
  const [adaInAcme] = db.orgMembers.where(({ org_id }) => org_id === acme.id)
  const benInAcme = join(acme, ben, Level.manager)
  const chiaraInAcme = join(acme, chiara, Level.user)
  const dieterInAcme = join(acme, dieter, Level.user)
  join(acme, elif_92, Level.user)
  join(acme, lena, Level.user)
  join(acme, ines, Level.user)
  join(acme, farid, Level.contractor)
  join(acme, mo, Level.contractor)
  join(acme, kim, Level.user)
  invite(acme, 'sofia.reyes@example.com')

  const design = createTeam(acme.id, 'Design', {
    color: '#a8436a',
    icon: 'paint-brush',
    description: 'How our lamps look, and how we look. Bring your sketches on Thursday mornings.',
    org_members_can_autojoin: true,
  })
  joinTeam(design, adaInAcme.id, Level.admin)
  joinTeam(design, chiaraInAcme, Level.admin)
  // Ada owns the organisation without being in this team.
  const logistics = createTeam(acme.id, 'Logistics', {
    color: '#94611a',
    icon: 'truck',
    description: 'From the workshop to the doorstep, in one piece.',
    org_members_can_observe: false,
  })
  joinTeam(logistics, benInAcme, Level.admin)
  joinTeam(logistics, dieterInAcme, Level.user)

  const harbour = createOrg(nora, 'Harbour Press', { color: '#4a6d3a', max_allowed_users: 6 })
  join(harbour, ada, Level.user)
  join(harbour, elif_92, Level.manager)
  join(harbour, chiara, Level.user)

  const mill = createOrg(grace, 'Old Mill Studio', {
    color: '#6b5b95',
    locked: true,
    prevent_deletion: true,
    no_org_context: true,
  })
  join(mill, ada, Level.manager)
  // Grace had to create the organization, but she is to be in no team. Ada joins first, so a
  // manager remains once Grace's row is gone.
  db.orgMembers.deleteWhere(({ org_id, user_id }) => org_id === mill.id && user_id === grace.id)

  // A higher id means a younger organization: id 1 gives 1340 days ago, id 2 gives 1280.
  for (const org of [acme, harbour, mill]) org.created_at = daysAgo(1400 - org.id * 60)

  addIntegration(acme.id, 'chat', true)
  addIntegration(acme.id, 'repository', true)

  return { acme, harbour, mill, teams: { design, logistics } }
}
