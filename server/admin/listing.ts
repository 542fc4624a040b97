/*
 * Searches, sorts, pages and exports the tables of the console. `found` turns the filter into
 * tests, keeps the rows that pass them all and sorts them; `pageOf` cuts one page from the result,
 * while `sheetOf` writes the whole of it as a spreadsheet. A `Listing` supplies the rows and the
 * meaning of flags and keys.
 */
import type { Params } from '../call.ts'
import { tableFile, type Cell } from '../files/tables.ts'
import { badRequest } from '../refusal.ts'
import { Download } from '../routes.ts'

const perPage = 25

type Test<Row> = (row: Row) => boolean

/** One table of the console: what it holds, and what its filter understands. */
export interface Listing<Row extends { id: number }> {
  rows(): Row[]
  /** What can be sorted by, and is exported. */
  columns: (keyof Row & string)[]
  /** Where free text is looked for. */
  text(row: Row): string
  /** Asked for with "+name", and denied with "!name". */
  flags: Record<string, Test<Row>>
  /** Asked for with "name=value". */
  keys?: Record<string, (value: string) => Test<Row>>
}

/** Words, which all must hold. Quotes keep blanks inside a word. */
function testsOf<Row extends { id: number }>(listing: Listing<Row>, filter: string): Test<Row>[] {
  const { flags, keys = {} } = listing
  // The filter `team="Harbour Press" +admin` gives the words `team="harbour press"` and `+admin`.
  // The closing quote may be missing, so a filter that is still being typed works as well.
  return (filter.toLowerCase().match(/(?:"[^"]*"?|[^\s"])+/g) ?? []).map((typed): Test<Row> => {
    const word = typed.replaceAll('"', '')
    if (/^#\d+$/.test(word)) return ({ id }) => id === Number(word.slice(1))
    const [, sign, flag] = /^([+!])(\w+)$/.exec(word) ?? []
    // Own names only, as objects inherit others such as `constructor`. An unknown flag falls
    // through to the search for text.
    if (sign && Object.hasOwn(flags, flag)) return (row) => flags[flag](row) === (sign === '+')
    const [, key, value] = /^(\w+)=(.*)$/.exec(word) ?? []
    // Called once for each word, not for each row, so a key may gather its data here.
    if (key && Object.hasOwn(keys, key)) return keys[key](value)
    return (row) => listing.text(row).toLowerCase().includes(word)
  })
}

const alphabet = new Intl.Collator('en')
/**
 * Anything but two texts is compared as numbers: false and null count as 0, true as 1.
 */
const compare = (a: unknown, b: unknown) =>
  typeof a === 'string' && typeof b === 'string' ? alphabet.compare(a, b) : Number(a) - Number(b)

function found<Row extends { id: number }>(listing: Listing<Row>, call: Params): Row[] {
  const tests = testsOf(listing, call.optionalText('filter') ?? '')
  const rows = listing.rows().filter((row) => tests.every((test) => test(row)))
  const sortBy = call.optionalText('sort_by') ?? call.optionalText('sortBy')
  if (!sortBy) return rows
  const column = listing.columns.find((name) => name === sortBy)
  if (!column) throw badRequest(`There is no column called “${sortBy}”`)
  const direction = call.flag('sort_asc') || call.flag('sortAsc') ? 1 : -1
  // `filter` made a new array, so sorting in place leaves the listing's own alone.
  return rows.sort((a, b) => direction * compare(a[column], b[column]))
}

export function pageOf<Row extends { id: number }>(listing: Listing<Row>, call: Params) {
  const rows = found(listing, call)
  // With 60 rows there are 3 pages; page 3 takes rows 50 to 59 and has no next one. A page of 0 or
  // less becomes 1, and one past the end is empty.
  const page = Math.max(call.optionalNumber('page') ?? 1, 1)
  const nb_pages = Math.ceil(rows.length / perPage)
  return {
    results: rows.slice((page - 1) * perPage, page * perPage),
    next_page: page < nb_pages ? page + 1 : null,
    prev_page: page > 1 ? page - 1 : null,
    nb_pages,
    total: rows.length,
  }
}

function cellOf(column: string, value: unknown): Cell {
  if (typeof value === 'boolean') return String(value)
  // Stored times count seconds, while `Date` takes milliseconds.
  if (typeof value === 'number' && column.endsWith('_at')) return new Date(value * 1000).toISOString()
  return (value as Cell | null) ?? ''
}

export function sheetOf<Row extends { id: number }>(listing: Listing<Row>, call: Params, title: string) {
  const { columns } = listing
  const rows = found(listing, call).map((row) => columns.map((column) => cellOf(column, row[column])))
  const { name, mimetype, data } = tableFile(title, 'xlsx', [columns, ...rows])
  return new Download(name, mimetype!, data)
}

/** How often each id occurs. */
export function tally(ids: (number | null)[]): (id: number) => number {
  const counts = new Map<number | null, number>()
  for (const id of ids) counts.set(id, (counts.get(id) ?? 0) + 1)
  return (id) => counts.get(id) ?? 0
}
