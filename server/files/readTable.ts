import { inflateRawSync } from 'node:zlib'
import { unguarded } from './formulas.ts'

export type DecimalMark = '.' | ','

export interface Table {
  /** The first names the columns. */
  rows: string[][]
  /** How numbers are written where the file comes from, if it tells. */
  decimalMark?: DecimalMark
}

interface UploadedFile {
  name: string
  data: Buffer
}

/** The separator is the one that a first line "sep=;" names, or else that the head has most of. */
function readCsv(file: string): Table {
  const [named, given] = /^sep=([,;\t])\r?\n/i.exec(file) ?? ['']
  const text = file.slice(named.length)
  const head = text.replace(/"[^"]*"/g, '').split('\n', 1)[0]
  const [separator] = given ?? [',', ';', '\t'].sort((a, b) => head.split(b).length - head.split(a).length)
  const cell = new RegExp(
    `(?:"([^"]*(?:""[^"]*)*)"|(?!")([^${separator}\\r\\n]*))(${separator}|\\r\\n?|\\n|$)`,
    'y',
  )
  // Semicolons stand between cells where commas stand before decimals, and commas where points do.
  const decimalMark = ({ ';': ',', ',': '.' } as const)[separator]
  const rows: string[][] = [[]]
  for (;;) {
    const match = cell.exec(text)
    if (!match) throw new Error('A quotation is not closed')
    const [, quoted, plain, end] = match
    rows.at(-1)!.push(unguarded(plain ?? quoted.replaceAll('""', '"')))
    if (!end) return { rows, decimalMark }
    if (end !== separator) rows.push([])
  }
}

const largest = 64 * 2 ** 20

/** The files of an archive by path, unpacked when they are asked for. */
function unzip(data: Buffer): Map<string, () => string> {
  const files = new Map<string, () => string>()
  const end = data.lastIndexOf('PK\x05\x06', undefined, 'latin1')
  let at = data.readUInt32LE(end + 16)
  for (let left = data.readUInt16LE(end + 10); left > 0; left--) {
    const [nameLength, extra, comment] = [28, 30, 32].map((offset) => data.readUInt16LE(at + offset))
    const header = data.readUInt32LE(at + 42)
    const start = header + 30 + data.readUInt16LE(header + 26) + data.readUInt16LE(header + 28)
    const stored = data.subarray(start, start + data.readUInt32LE(at + 20))
    const isPacked = data.readUInt16LE(at + 10) !== 0
    files.set(data.toString('utf8', at + 46, at + 46 + nameLength), () =>
      (isPacked ? inflateRawSync(stored, { maxOutputLength: largest }) : stored).toString(),
    )
    at += 46 + nameLength + extra + comment
  }
  return files
}

const elements = (xml: string, name: string) =>
  [...xml.matchAll(new RegExp(`<${name}(\\s[^>]*?)?(?:/>|>([^]*?)</${name}>)`, 'g'))].map(
    ([, attributes = '', content = '']) => ({
      content,
      attribute: (key: string) => new RegExp(`\\s${key}="([^"]*)"`).exec(attributes)?.[1],
    }),
  )

const entities: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" }
const textOf = (xml: string) =>
  xml
    .replace(/<[^>]*>/g, '')
    .replace(/&(?:#(x?[\da-f]+)|(\w+));/gi, (all, code: string | undefined, name: string) =>
      code ? String.fromCodePoint(Number(`0${code}`)) : (entities[name] ?? all),
    )

const columnOf = (address: string) =>
  [...address.replace(/\d/g, '').slice(0, 3)].reduce(
    (sum, letter) => sum * 26 + parseInt(letter, 36) - 9,
    0,
  ) - 1

/** The formats of days and times that workbooks know by number alone. */
const knownFormats: Record<string, string> = {
  ...{ 14: 'd', 15: 'd', 16: 'd', 17: 'd', 18: 'h', 19: 'h:s', 20: 'h', 21: 'h:s', 22: 'd h' },
  ...{ 45: 's', 46: '[h]:s', 47: 's' },
}

/** Days, times and numbers with zeros in front are kept as plain numbers: only their format tells what people see. */
function shown(value: string, format: string): string {
  // Empty cells have formats, too.
  if (!value || isNaN(Number(value))) return value
  if (/^0+$/.test(format)) return value.padStart(format.length, '0')
  const [hasDay, hasTime, hasSeconds] = [/[dy]/, /[hs]/, /s/].map((part) => part.test(format))
  const isDate = (hasDay || hasTime) && Number(value) < 2_958_466
  // Excel writes 19.99 as 19.989999999999998, and 0.005 as 5.0000000000000001E-3.
  if (!isDate) return String(Number(value))
  const seconds = Math.round(Number(value) * 86_400)
  // Days are counted from the end of 1899.
  const day = new Date((seconds - 25_569 * 86_400) * 1000).toISOString().slice(0, 10)
  const parts = [format.includes('[h') ? seconds / 3600 : (seconds / 3600) % 24, (seconds / 60) % 60]
  if (hasSeconds) parts.push(seconds % 60)
  const time = parts.map((part) => String(Math.floor(part)).padStart(2, '0')).join(':')
  if (!hasDay) return time
  return hasTime && seconds % 86_400 ? `${day} ${time}` : day
}

/** The format of each style that cells name, without the texts and colours in it. */
function formatsIn(styles: string): string[] {
  const own = elements(styles, 'numFmt').map(({ attribute }) => [
    attribute('numFmtId'),
    textOf(attribute('formatCode') ?? '')
      .toLowerCase()
      .replace(/"[^"]*"|[\\_*].|\[(?!h)[^\]]*\]/g, ''),
  ])
  const formats = { ...knownFormats, ...(Object.fromEntries(own) as typeof knownFormats) }
  const [{ content } = { content: '' }] = elements(styles, 'cellXfs')
  return elements(content, 'xf').map(({ attribute }) => formats[attribute('numFmtId') ?? ''] ?? '')
}

function readXlsx(files: Map<string, () => string>): string[][] {
  const paths = [...files.keys()]
  const read = (end: string) => files.get(paths.find((path) => path.endsWith(end)) ?? '')?.() ?? ''
  const texts = elements(read('sharedStrings.xml'), 'si').map(({ content }) => textOf(content))
  const formats = formatsIn(read('styles.xml'))
  // The book tells which tab comes first: the files of the sheets keep their names when people move the tabs.
  const tab = elements(read('book.xml'), 'sheet').find(
    ({ attribute }) => !attribute('state')?.endsWith('idden'),
  )
  const file = elements(read('book.xml.rels'), 'Relationship').find(
    ({ attribute }) => attribute('Id') === tab?.attribute('r:id'),
  )
  const sheet = read(file!.attribute('Target')!.replace(/^\//, ''))
  const rows: string[][] = []
  for (const { content, attribute } of elements(sheet, 'row')) {
    const row: string[] = []
    for (const cell of elements(content, 'c')) {
      const value = textOf(elements(cell.content, 'v').at(0)?.content ?? cell.content)
      const [address, type, style] = ['r', 't', 's'].map(cell.attribute)
      row[address ? columnOf(address) : row.length] =
        type === 's'
          ? texts[Number(value)]
          : type && type !== 'n'
            ? value
            : shown(value, formats[Number(style)] ?? '')
    }
    // Empty rows are left out of the file.
    while (rows.length < Number(attribute('r') ?? 0) - 1) rows.push([])
    rows.push(Array.from(row, (cell: string | undefined) => cell ?? ''))
  }
  return rows
}

function readOds(content: string): string[][] {
  // The empty rest of a sheet is written as one element that repeats thousands of times.
  const times = (count: string | undefined) => Math.min(Number(count ?? 1), 256)
  return elements(elements(content, 'table:table')[0].content, 'table:table-row').flatMap((row) => {
    const cells = elements(row.content, 'table:(?:covered-)?table-cell').flatMap(({ content, attribute }) => {
      const lines = elements(content, 'text:p').map((line) => textOf(line.content))
      const text = lines.join('\n')
      // The zeros in front of a postcode stand only in its text.
      const length = /^0\d+$/.test(text) ? text.length : 0
      const number = attribute('office:value')?.padStart(length, '0')
      const value = attribute('office:date-value') ?? number ?? text
      return Array<string>(times(attribute('table:number-columns-repeated'))).fill(value)
    })
    return Array<string[]>(times(row.attribute('table:number-rows-repeated'))).fill(cells)
  })
}

function readRecords(records: Record<string, unknown>[]): string[][] {
  const names = [...new Set(records.flatMap(Object.keys))]
  const cell = (value: unknown) =>
    typeof value === 'string' ? value : JSON.stringify(value ?? undefined) || ''
  return [names, ...records.map((record) => names.map((name) => cell(record[name])))]
}

/** Excel saves texts as UTF-8, as UTF-16 or, in Western Europe, with one byte for each letter. */
function decode(data: Buffer): string {
  const read = (encoding: string) => new TextDecoder(encoding, { fatal: true }).decode(data)
  const mark = data.toString('latin1', 0, 2)
  // Without a mark, the first plain letter tells: its zero stands before or behind it.
  if (mark === '\xfe\xff' || (mark !== '\xff\xfe' && data.indexOf(0) % 2 === 0)) return read('utf-16be')
  if (mark === '\xff\xfe' || data.includes(0)) return read('utf-16le')
  try {
    return read('utf-8')
  } catch {
    // Unless it streams, Node takes this for Latin-1, which has no euro sign.
    return new TextDecoder('windows-1252').decode(data, { stream: true })
  }
}

function read({ name, data }: UploadedFile): Table {
  if (data.toString('latin1', 0, 4) === 'PK\x03\x04') {
    const files = unzip(data)
    const content = files.get('content.xml')
    return { rows: content ? readOds(content()) : readXlsx(files) }
  }
  const text = decode(data)
  if (!name.endsWith('.json')) return readCsv(text)
  return { rows: readRecords(JSON.parse(text) as Record<string, unknown>[]) }
}

/** The first sheet of a file in any format that `tableFile` writes. Throws when it is none of them. */
export function readTable(file: UploadedFile): Table {
  const table = read(file)
  const head = table.rows.findIndex((row) => row.some((cell) => cell.trim()))
  // Empty rows above the names go behind them, so that all others keep the numbers that people see.
  table.rows.unshift(...table.rows.splice(head, 1))
  return table
}
