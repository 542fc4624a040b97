import type { Activity, ActivityRef } from '@/services/records'

/** What an activity names: a record, or just a text. */
export type Reference = Activity['object']

export const typeOf = (reference: Reference): string | undefined =>
  typeof reference === 'string' ? undefined : reference?.type

export const isAboutComment = ({ object }: Activity): boolean => typeOf(object) === 'CardComment'

/** What the value of a file, a commit, a link or a user holds. */
interface Details {
  url?: string
  name?: string
  msg?: string
  display_name?: string
  username?: string
}

export const detailsOf = ({ value }: ActivityRef): Details => (typeof value === 'object' && value) || {}

export function labelOf(reference: NonNullable<Reference>): string {
  if (typeof reference === 'string') return reference
  const { value } = reference
  if (typeof value === 'string' || typeof value === 'number') return String(value)
  const { msg, name, display_name } = detailsOf(reference)
  return msg ?? name ?? display_name ?? ''
}
