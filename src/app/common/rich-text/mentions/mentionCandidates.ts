/*
 * Builds the list that typed mentions are matched against: `all` first, then members by username,
 * then roles by name. Without a project, only `all` is left.
 */
import { live } from '@/app/live'
import { services } from '@/app/registry'
import { keyOfName } from '../../text/keyOfName'
import { _, translation } from '../../translation'
import type { EditorData, EditorMention } from '../types'

/** Who can be mentioned: everybody, each member, the members of each role. */
export function mentionCandidates({ project_id }: EditorData): EditorMention[] {
  const members = project_id ? live(services.projectMemberStore).query({ project_id }).toArray() : []
  // Members without a user drop out, and a role that only they hold goes with them.
  const joined = members.filter(({ user }) => user)
  const users = joined.flatMap(({ user }) => user ?? [])
  // Keyed by id, so a role that several members share comes once.
  const roles = new Map(joined.flatMap(({ role }) => (role ? [[role.id, role.name] as const] : [])))
  const { compare } = new Intl.Collator(translation.languageTag)
  return [
    { username: 'all', display_name: _('All workspace members') },
    ...users
      .sort((a, b) => compare(a.username, b.username))
      .map(({ username, display_name, avatar }) => ({ username, display_name, avatar })),
    ...[...roles.values()].sort(compare).map((role) => ({
      username: `@${keyOfName(role)}`,
      display_name: _('All {role} members', { role }),
    })),
  ]
}
