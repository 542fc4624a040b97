import { escapeName, escapeText, nameMatch, textPattern, unescapeText } from './notation'

/** Something that queries name, and its new name. */
export interface Renaming {
  kind: 'field' | 'context' | 'group' | 'type'
  from: string
  to: string
  /** The context of a group, by its former name. */
  of?: string
}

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
  const nameNow = (kind: Renaming['kind'], name: string, of?: string) =>
    renamings.find(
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
