import { inflateRawSync } from 'node:zlib'
import { unguarded } from './formulas.ts'

type Table = string[][]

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
  const rows: Table = [[]]
  for (;;) {
    const match = cell.exec(text)
    if (!match) throw new Error('A quotation is not closed')
    const [, quoted, plain, end] = match
    rows.at(-1)!.push(unguarded(plain ?? quoted.replaceAll('""', '"')))
    if (!end) return rows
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

function readXlsx(files: Map<string, () => string>): Table {
  const paths = [...files.keys()].sort()
  const read = (pattern: RegExp) => files.get(paths.find((path) => pattern.test(path)) ?? '')?.() ?? ''
  const texts = elements(read(/sharedStrings\.xml$/), 'si').map(({ content }) => textOf(content))
  return elements(read(/sheet\d*\.xml$/), 'row').map(({ content }) => {
    const row: string[] = []
    for (const cell of elements(content, 'c')) {
      const value = textOf(elements(cell.content, 'v').at(0)?.content ?? cell.content)
      const address = cell.attribute('r')
      row[address ? columnOf(address) : row.length] =
        cell.attribute('t') === 's' ? texts[Number(value)] : value
    }
    return Array.from(row, (cell: string | undefined) => cell ?? '')
  })
}

function readOds(content: string): Table {
  // The empty rest of a sheet is written as one element that repeats thousands of times.
  const times = (count: string | undefined) => Math.min(Number(count ?? 1), 256)
  return elements(elements(content, 'table:table')[0].content, 'table:table-row').flatMap((row) => {
    const cells = elements(row.content, 'table:table-cell').flatMap(({ content, attribute }) => {
      const lines = elements(content, 'text:p').map((line) => textOf(line.content))
      const value = attribute('office:date-value') ?? attribute('office:value') ?? lines.join('\n')
      return Array<string>(times(attribute('table:number-columns-repeated'))).fill(value)
    })
    return Array<string[]>(times(row.attribute('table:number-rows-repeated'))).fill(cells)
  })
}

function readRecords(records: Record<string, unknown>[]): Table {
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

/** The first sheet of a file in any format that `tableFile` writes. Throws when it is none of them. */
export function readTable({ name, data }: { name: string; data: Buffer }): Table {
  if (data.toString('latin1', 0, 4) === 'PK\x03\x04') {
    const files = unzip(data)
    const content = files.get('content.xml')
    return content ? readOds(content()) : readXlsx(files)
  }
  const text = decode(data)
  return name.endsWith('.json') ? readRecords(JSON.parse(text) as Record<string, unknown>[]) : readCsv(text)
}
