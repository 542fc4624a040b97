import { builtinFields } from './builtinFields'
import { escapeName, escapeText, nameMatch, textPattern, unescapeText } from './notation'

/** Something that queries name, and its new name. */
export interface Renaming {
  kind: 'field' | 'context' | 'group' | 'type'
  from: string
  to: string
  /** The context of a group, by its former name. */
  of?: string
}

/** Something that queries can name, as it is called at some moment. */
export interface Named extends Pick<Renaming, 'kind' | 'of'> {
  id: unknown
  name: string
  project?: number
  /** The card type of a field, or the board of a group. What has none is found in all parts of its project. */
  part?: unknown
}

/**
 * The new names that texts are to follow. When the field "Price" becomes "Cost", a filter for "Price" asks for "Cost" from
 * then on. It stays as it is if another field is still called "Price", which it means now, or if one beside it was called
 * "Cost" before: nobody could tell afterwards which of the two the filter meant.
 */
export function renamingsBetween(former: readonly Named[], next: readonly Named[]): Renaming[] {
  const keyOf = ({ kind, id }: Named) => `${kind} ${String(id)}`
  const present = new Map(next.map((one) => [keyOf(one), one.name]))
  const changed = former.filter((one) => (present.get(keyOf(one)) ?? one.name) !== one.name)
  const kept = changed.length ? former.filter((one) => present.get(keyOf(one)) === one.name) : []
  return changed.flatMap((one) => {
    const { kind, name: from, of } = one
    const to = present.get(keyOf(one))!
    const isBeside = ({ project, part }: Named) =>
      project === one.project && (!part || !one.part || part === one.part)
    const isAnothers = (other: Named) =>
      other.kind === kind &&
      other.of === of &&
      (other.name === from || (other.name === to && isBeside(other)))
    return kept.some(isAnothers) ? [] : { kind, from, to, of }
  })
}

const isBuiltin = (field: string) => builtinFields.some(({ name }) => nameMatch(name, field))

const braced = String.raw`\{[^{}]*\}`
const word = String.raw`(?!")(?:(?![!~]=)[^\s()=<>{},])+`
const tag = String.raw`(?:${braced}|[^\s(){}:]+)`

/** What can name something, and what only looks like it: people, texts and typed words. */
const pieces = new RegExp(
  [
    String.raw`@@?(?:${braced}|[^\s(){},]+)`,
    `#(?<tag>${tag})(?::(?<group>${tag}))?`,
    String.raw`(?<field>${braced}|${word}(?=\s*[=<>!~]))(?:(?<sign>\s*[!~]?=\s*)(?<value>${textPattern}|${word}))?`,
    textPattern,
    word,
  ].join('|'),
  'g',
)

type Pieces = Partial<Record<'tag' | 'group' | 'field' | 'sign' | 'value', string>>

/** A filter or formula that asks for the same as before. All new names hold at once, so that two can be exchanged. */
export function renamed(query: string, renamings: readonly Renaming[]): string {
  // A field that is called like a built-in one cannot be named.
  const meant = renamings.filter(
    ({ kind, from, to }) => kind !== 'field' || !(isBuiltin(from) || isBuiltin(to)),
  )
  const nameNow = (kind: Renaming['kind'], name: string, of?: string) =>
    meant.find(
      (one) =>
        one.kind === kind && nameMatch(one.from, name) && (of === undefined || nameMatch(one.of ?? '', of)),
    )?.to
  const named = (kind: Renaming['kind'], name: string, of?: string) => {
    const now = nameNow(kind, name, of)
    return now === undefined ? name : escapeName(now)
  }
  const typed = (value: string) => {
    const now = nameNow('type', value.startsWith('"') ? unescapeText(value) : value)
    return now === undefined ? value : escapeText(now)
  }
  return query.replace(pieces, (written: string, ...rest) => {
    const { tag, group, field, sign = '', value } = rest.at(-1) as Pieces
    if (tag && group) return `#${named('context', tag)}:${named('group', group, tag)}`
    if (tag) return `#${named('group', tag)}`
    if (!field) return written
    return named('field', field) + sign + (value && nameMatch('type', field) ? typed(value) : (value ?? ''))
  })
}
