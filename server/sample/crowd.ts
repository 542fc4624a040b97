/*
 * Fills the database with made-up users and teams for the administration. A running count numbers
 * the people, and nearly everything about a person follows from that number through chance, so the
 * same index gives the same traits again. Owners and members of teams come first, and people
 * without a team fill up the rest.
 */
import { db, type StoredUser } from '../db.ts'
import { createOrg } from '../organizations/organizations.ts'
import { Level } from '../rights.ts'
import { newSecret } from '../user/twoFactor.ts'
import { createUser } from '../user/users.ts'
import { daysAgo } from './days.ts'

/**
 * Counts the new people only, owners included; users already there come on top.
 */
const size = 10_000

const words = (text: string) => text.split(/\s+/)
const firstNames =
  words(`Aiko Amara Anders Bea Bruno Carmen Chen Dalia Dev Edith Emre Fiona Gael Hana Idris Ilse Joao
  Kaja Kofi Leila Luca Maren Mateo Nadia Nils Olga Omar Priya Quentin Rosa Rui Sana Stefan Tariq Thea Uma Viktor Wanda
  Yusuf Zoe`)
const lastNames =
  words(`Abbas Almeida Berg Bianchi Costa Dahl Diallo Eriksen Ferrer Garnier Hansen Ito Jansen Kaplan
  Kovacs Laine Mbeki Meyer Nakamura Novak Okoye Petrov Quinn Rahman Rossi Sato Silva Torres Ueda Varga Vogel Walsh Xu
  Yilmaz Zeller Arden Brook`)
const places = words('Alder Birch Cedar Dune Estuary Fjord Granite Heath Juniper Kestrel Larch Meadow')
const trades = words('Bakery Cycles Joinery Records Textiles')

/** Between 0 and 1, the same for the same person and question each time. */
const chance = (person: number, question: number) =>
  Math.abs(Math.sin(person * 12.9898 + question * 78.233) * 43758) % 1

function addPerson(index: number, taken: Set<string>, inviter?: StoredUser): StoredUser {
  // With 40 first and 37 last names, which share no divisor, a pair returns only after 1480
  // people. Index 0 and index 1480 have the same name, and the loop below then appends 2, 3 and so
  // on until the username is free.
  const name = `${firstNames[index % firstNames.length]} ${lastNames[index % lastNames.length]}`
  const plain = name.toLowerCase().replace(' ', '.')
  let username = plain
  for (let number = 2; taken.has(username); number++) username = `${plain}${number}`
  taken.add(username)

  // Runs from 1201 days for the first person down to about one day for the last, so owners are
  // older than the members they invite.
  const age = 1200 * (1 - index / size) + 1
  // The fourth power keeps most absences short: a chance of 0.5 gives 1/16 of the age. As chance
  // stays below 1, nobody is away for longer than the account exists. Each trait asks its own
  // question number, since a shared one would tie two traits together.
  const absence = age * chance(index, 1) ** 4
  const seen = chance(index, 2) < 0.93 ? daysAgo(absence) : undefined
  const isDormant = absence > 700
  const is_disabled = isDormant || chance(index, 3) < 0.02
  return createUser({
    username,
    display_name: name,
    email: `${username}@${chance(index, 4) < 0.9 ? 'example.com' : 'example.org'}`,
    password: null,
    email_validated: true,
    onboarded: ['user', 'project'],
    is_observer: chance(index, 5) < 0.05,
    is_disabled,
    two_factor_secret: chance(index, 6) < 0.2 ? newSecret() : null,
    created_at: daysAgo(age),
    last_access_at: seen ?? null,
    account: {
      last_login_at: seen,
      last_activity_at: chance(index, 7) < 0.9 ? seen : undefined,
      disabled_at: is_disabled ? daysAgo(absence / 2) : undefined,
      is_auto_disabled: isDormant,
      invited_by: inviter?.id,
    },
  })
}

/** Of the first user: fresh data have another. */
const filled = new WeakSet<StoredUser>()

/**
 * Ten thousand more users and sixty teams, who share nothing with the sample's people. Only the administration shows
 * them, so they are made when it is first asked, and no start has to wait for them.
 */
export function addCrowdOnce(): void {
  const users = db.users.all()
  if (filled.has(users[0])) return
  // Marked before the work begins, so a second call returns at once.
  filled.add(users[0])

  // In lower case, like the usernames made here, so that the comparison finds every clash.
  const taken = new Set(users.map(({ username }) => username.toLowerCase()))
  let count = 0
  for (const name of trades.flatMap((trade) => places.map((place) => `${place} ${trade}`))) {
    if (db.orgs.first((org) => org.name.toLowerCase() === name.toLowerCase())) continue
    const owner = addPerson(count++, taken)
    const { id } = createOrg(owner, name, { created_at: owner.created_at })
    // Between 0 and 19 members besides the owner. Sixty teams need at most 1200 people, well below
    // the total.
    for (let left = Math.floor(chance(count, 8) * 20); left > 0; left--) {
      const { id: user_id, is_observer } = addPerson(count++, taken, owner)
      db.orgMembers.insert({ org_id: id, user_id, email: null, permission: Level.user, is_observer })
    }
  }
  while (count < size) addPerson(count++, taken)
}
