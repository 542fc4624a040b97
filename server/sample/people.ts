/*
 * Defines the sample's people and turns them into stored users. Each entry of the list states only
 * what sets that person apart; addPeople supplies the defaults and returns the users keyed by
 * username, which is how the other steps reach them. The order of the list matters, because ages
 * and last visits are worked out from the index.
 */
import type { StoredUser } from '../db.ts'
import { hashPassword } from '../sessions.ts'
import { createUser } from '../user/users.ts'
import { daysAgo } from './days.ts'

/** Every sample person signs in with it. */
export const samplePassword = process.env.MORVANE_SAMPLE_PASSWORD ?? 'morvane'

/**
 * A new name needs an entry in the list below as well. The cast at the end of addPeople hides a
 * missing one from the type checker, and the user would be undefined at run time.
 */
type Name =
  | 'ada'
  | 'ben'
  | 'chiara'
  | 'dieter'
  | 'elif_92'
  | 'farid'
  | 'grace'
  | 'hugo'
  | 'ines'
  | 'jonas'
  | 'kim'
  | 'lena'
  | 'mo'
  | 'nora'

export type People = Record<Name, StoredUser>

interface SamplePerson extends Partial<StoredUser> {
  /**
   * Narrows the username to the known names, so a typing error in the list does not compile.
   */
  username: Name
  /** Said on the sign-in page. */
  about: string
}

export const people: SamplePerson[] = [
  { username: 'ada', display_name: 'Ada Moreau', about: 'Head of product, owns the team Acme' },
  { username: 'ben', display_name: 'Ben Okafor', about: 'Project manager at Acme' },
  { username: 'chiara', display_name: 'Chiara Conti', about: 'Design lead at Acme' },
  {
    username: 'dieter',
    display_name: 'Dieter Brandt',
    about: 'Support engineer, reads German',
    locale: 'de',
  },
  { username: 'elif_92', about: 'Writer at Acme, without a display name' },
  { username: 'farid', display_name: 'Farid Haddad', about: 'Contractor, sees single workspaces only' },
  {
    username: 'mo',
    display_name: 'Mo Lindqvist',
    about: 'Freelancer with an outside address, may do little',
    email: 'mo@studio-lindqvist.example',
  },
  {
    username: 'kim',
    display_name: 'Kim Tanaka',
    about: 'Observer, only looks on',
    is_observer: true,
    can_create_projects: false,
    can_create_private_projects: false,
    can_create_organizations: false,
    can_autocomplete_invites: false,
  },
  { username: 'nora', display_name: 'Nora Lund', about: 'Owns the second team, Harbour Press' },
  {
    username: 'lena',
    display_name: 'Lena Fischer',
    about: 'Must accept new terms of use first',
    needs_terms_validation: true,
  },
  {
    username: 'ines',
    display_name: 'Inês Duarte',
    about: 'Invited, has not begun yet',
    onboarded: [],
    was_invited: true,
  },
  {
    username: 'jonas',
    display_name: 'Jonas Weber',
    about: 'New, may only create teams',
    onboarded: [],
    can_create_projects: false,
    can_create_private_projects: false,
  },
  {
    username: 'grace',
    display_name: 'Grace Adeyemi',
    about: 'Administrator of the server, in no team',
    is_morvane_admin: true,
  },
  {
    username: 'hugo',
    display_name: 'Hugo Marchetti',
    about: 'Super administrator, may act as others',
    is_morvane_admin: true,
    is_morvane_super_admin: true,
  },
]

/** Worked out once, as tests have the sample made anew hundreds of times. */
const password = hashPassword(samplePassword)

export function addPeople(): People {
  return Object.fromEntries(
    people.map(({ about: _, ...person }, index) => {
      // The entry is spread after the defaults and so wins: Mo keeps an address of his own, and
      // Ines and Jonas an empty onboarded list. The text in 'about' is taken out beforehand, as it
      // is no part of the user. At index 3, Dieter was created 1364 days ago, last signed in 3
      // days ago and was last seen 1 day ago.
      const user = createUser({
        email: `${person.username}@example.com`,
        email_validated: true,
        onboarded: ['user', 'project'],
        created_at: daysAgo(1400 - index * 12),
        last_access_at: daysAgo(index / 3),
        account: { last_login_at: daysAgo(index), last_activity_at: daysAgo(index / 3) },
        ...person,
        password: null,
      })
      // Sets the finished hash directly. Passing a password to createUser instead would bring back
      // the cost of hashing for each person.
      user.password = password
      return [person.username, user]
    }),
  ) as People
}
