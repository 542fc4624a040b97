import { live } from '@/app/live'
import { services } from '@/app/registry'
import type { OrgMember, UserRef } from '@/services/records'

/** A member, as opposed to somebody who has only been invited. */
export type Person = OrgMember & { user: UserRef }

/** The members of an organisation or of one of its teams. A computed value that asks follows them. */
export function peopleOf(org: { id: number }, team?: { id: number } | null): Person[] {
  const all = live(services.orgMemberStore).scopedByOrg(org).scopedByUsers()
  return (team ? all.scopedByTeam(team) : all).query().toArray() as Person[]
}

const { compare } = new Intl.Collator()

export const byName = (a: Person, b: Person): number =>
  compare(a.user.display_name, b.user.display_name) || a.id - b.id

/** Whether one of the texts holds the filter, in whatever letter case. */
export function matches(filter: string, ...texts: (string | null | undefined)[]): boolean {
  const wanted = filter.trim().toLowerCase()
  return texts.some((text) => (text ?? '').toLowerCase().includes(wanted))
}
