import MarkdownIt from 'markdown-it'
import { findMentions } from '../../../src/app/common/rich-text/markdown/findMentions.ts'
import { keyOfName } from '../../../src/app/common/text/keyOfName.ts'
import { db, type StoredProject, type StoredUser } from '../../db.ts'
import { assignable } from './assignable.ts'

const reader = new MarkdownIt('commonmark', { linkify: true }).use(findMentions)
reader.inline.ruler.enable('linkify')

/** The people whom a text names: "@username", "@all" for everybody in its workspace, "@@role" for some of them. */
export function mentionedIn(text: string, project: StoredProject): StoredUser[] {
  if (!/[@＠]/.test(text)) return []
  const mentions = reader
    .parse(text, {})
    .flatMap(({ children }) =>
      (children ?? []).flatMap(({ type, content: name }, index, parts) =>
        type === 'mention' ? { name, onwards: name + (parts[index + 1]?.content ?? '') } : [],
      ),
    )
  /** The key of a role may have signs in it at which a mention ends. */
  const isNamed = (key: string) =>
    mentions.some(({ name, onwards }) => key.startsWith(name) && onwards.startsWith(key))
  const named = new Set<number | null>(isNamed('all') ? assignable(project).map(({ id }) => id) : [])
  for (const { project_id, user_id, role_id } of db.projectMembers.all()) {
    const role = project_id === project.id && db.roles.get(role_id)
    if (role && isNamed(`@${keyOfName(role.name)}`)) named.add(user_id)
  }
  return db.users.where(({ id, username }) => named.has(id) || isNamed(username))
}

/** Whom an edit adds. The others have heard already. */
export function addedIn(text: string, before: string, project: StoredProject): StoredUser[] {
  const known = mentionedIn(before, project)
  return mentionedIn(text, project).filter((user) => !known.includes(user))
}
