export interface Person {
  id: number
  username: string
  display_name: string | null
}

export interface FieldValue {
  name: string
  type: string
  /** In the form in which the server answers it. */
  value: unknown
}

/** What query text can ask about one card. */
export interface Subject {
  /** What its fields belong to: mirrors show those of another card. */
  source: unknown
  title: string
  groups: readonly { title: string; context: string }[]
  fields: readonly FieldValue[]
  /** A built-in field such as "state"; nothing when there is none of that name. */
  builtin(name: string): FieldValue | undefined
  mentioned(): readonly Person[]
  followedBy(person: Person): boolean
  roleOf(person: Person): string | null
}

/** Who asks, and when: "@me" and "today()" depend on it. */
export interface Asker {
  me: Person | null
  now: Date
}

const known = new Map<string, string>()

/** Names are equal when only blanks, braces and letter case differ. */
export function plainName(name: string): string {
  let plain = known.get(name)
  if (plain === undefined) {
    plain = name.replace(/[\s{}]/g, '').toLowerCase()
    if (known.size > 10_000) known.clear()
    known.set(name, plain)
  }
  return plain
}
