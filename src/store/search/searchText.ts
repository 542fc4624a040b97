/** What a search text asks for, by the name of the matcher that tests it. */
export type SearchFilters = Record<string, unknown>

/**
 * Takes what a global pattern with one group finds out of a text. The finds are lower-cased and without their
 * quotes; `multiple` false gives the last one alone.
 */
export function extractRegexpFromString(
  pattern: RegExp,
  text: string,
  multiple = true,
  mapper: (found: string) => unknown = (found) => found,
): { results?: unknown; out: string } {
  let out = text
  const results: unknown[] = []
  for (const [whole, group = ''] of text.matchAll(pattern)) {
    out = out.replace(whole, '')
    const found = group.toLowerCase()
    const result = mapper(found.startsWith('"') ? found.slice(1, -1) : found)
    if (result !== null) results.push(result)
  }
  if (!results.length) return { out }
  return { results: multiple ? results : results.at(-1), out }
}

/** @public */
export function extractFlagFromString(flag: string, text: string): { present: boolean; out: string } {
  return { present: text.includes(flag), out: text.replace(flag, '') }
}

/** The same for extractors: puts what it finds under `name`, and answers the text that is left. */
export function extraxtRegexpFiltersFromString(
  pattern: RegExp,
  name: string,
  text: string,
  filters: SearchFilters,
  multiple?: boolean,
  mapper?: (found: string) => unknown,
): string {
  const { results, out } = extractRegexpFromString(pattern, text, multiple, mapper)
  if (results !== undefined) filters[name] = results
  return out
}

export function extractFlagFiltersFromString(
  flag: string,
  name: string,
  text: string,
  filters: SearchFilters,
): string {
  const { present, out } = extractFlagFromString(flag, text)
  if (present) filters[name] = true
  return out
}

/** The pattern of a tag whose word matches `word`: the word, a colon and all up to the next blank. @public */
export const tagRegexp = (word: string): RegExp => new RegExp(`${word}:([^ ]+)`, 'gi')

/** Takes the tags out of a text: ignored ones stay in it, discarded ones have no result. */
export function extractTagsFromString(
  text: string,
  ignoreTags: readonly string[] = [],
  discardTags: readonly string[] = [],
): { results: Record<string, string[]>; out: string } {
  let out = text
  // No prototype: a user may well type "constructor:x".
  const results = Object.create(null) as Record<string, string[]>
  for (const [whole, word = '', value = ''] of text.matchAll(tagRegexp('([a-z]+)'))) {
    const tag = word.toLowerCase()
    if (ignoreTags.includes(tag)) continue
    if (!discardTags.includes(tag)) (results[tag] ??= []).push(value.toLowerCase())
    out = out.replace(whole, '')
  }
  return { results, out }
}
