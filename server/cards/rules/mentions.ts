import { db, type StoredUser } from '../../db.ts'

/** The people whom a text names with "@username". */
export const mentionedIn = (text: string): StoredUser[] => {
  const names = new Set(
    [...text.matchAll(/(?<!\w)@([\w.-]+)/g)].map(([, name]) => name.replace(/[.-]+$/, '')),
  )
  return names.size ? db.users.where(({ username }) => names.has(username)) : []
}
