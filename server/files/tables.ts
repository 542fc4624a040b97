/*
 * Rows of cells become a file that people can download, as CSV, XLSX, ODS or JSON. `tableFile`
 * looks up the writer by the name of the format and adds the type and the file ending. The two
 * workbook formats write their cells as XML, which is cleaned of forbidden characters and then
 * packed by `zip` without compression. In all of them the first row is the head; only JSON treats
 * it differently, as the keys of its records.
 */
import { crc32 } from 'node:zlib'
import type { StoredFile } from '../db.ts'
import { escapeHtml } from '../pages/html.ts'
import { badRequest } from '../refusal.ts'
import { guarded } from './formulas.ts'

export type Cell = string | number
/** The first row names the columns. */
export type Rows = Cell[][]

/**
 * The guard comes first, so that its sign stands inside the quotation marks. Marks within the text
 * are doubled: a"b is written as "a""b". Numbers are quoted as well.
 */
const quoted = (cell: Cell) => `"${guarded(String(cell)).replaceAll('"', '""')}"`

/** An archive of uncompressed files: what the formats of spreadsheets are made of. */
export function zip(files: Record<string, string>): Buffer {
  // The archive is built in two lists: `parts` holds each file behind a short header, and `index`
  // holds the directory that follows them all. Both repeat the same 26 bytes of `about`, so the
  // two descriptions of a file cannot differ.
  const parts: Buffer[] = []
  const index: Buffer[] = []
  let offset = 0
  for (const [path, content] of Object.entries(files)) {
    const name = Buffer.from(path)
    const data = Buffer.from(content)
    // Version, flags, method, time, date, checksum, both sizes, length of the name, of extra fields.
    const about = Buffer.alloc(26)
    about.writeUInt16LE(20, 0)
    // This is 1 January 1980, the first day that the format knows. A zero would mean day 0 of
    // month 0, and a real date would make the bytes differ from one day to the next.
    about.writeUInt16LE(0x21, 8)
    about.writeUInt32LE(crc32(data), 10)
    // The method stays zero, which means stored as is, so the packed and the unpacked size are
    // equal. Both count bytes, not letters.
    about.writeUInt32LE(data.length, 14)
    about.writeUInt32LE(data.length, 18)
    about.writeUInt16LE(name.length, 22)
    const place = Buffer.alloc(14)
    // The directory tells where the header of each file begins, so `offset` must still be the one
    // from before this entry.
    place.writeUInt32LE(offset, 10)
    index.push(Buffer.from('PK\x01\x02\x14\x00', 'latin1'), about, place, name)
    const entry = [Buffer.from('PK\x03\x04', 'latin1'), about, name, data]
    parts.push(...entry)
    // A name of 5 bytes with 10 bytes of data takes 4 + 26 + 5 + 10 = 45 bytes, so the next file
    // begins 45 further on.
    offset += entry.reduce((sum, { length }) => sum + length, 0)
  }
  const directory = Buffer.concat(index)
  const end = Buffer.alloc(22)
  end.write('PK\x05\x06', 'latin1')
  end.writeUInt16LE(Object.keys(files).length, 8)
  end.writeUInt16LE(Object.keys(files).length, 10)
  end.writeUInt32LE(directory.length, 12)
  // After the loop, `offset` is the length of all entries together, and that is where the
  // directory starts. Readers begin at this closing record and find everything else from here.
  end.writeUInt32LE(offset, 16)
  return Buffer.concat([...parts, directory, end])
}

/** Characters that XML does not allow, such as the soft line break in a title copied from slides. */
const forbidden = /[^\P{Cc}\t\n\r]|[\ufffe\uffff]/gu
/**
 * Cleans the finished document, so the writers need not clean each cell. A space takes the place
 * of each character, which keeps the words on both sides apart.
 */
const xml = (content: string) =>
  `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>${content.replace(forbidden, ' ')}`
const office = 'http://schemas.openxmlformats.org'

/** Excel opens no file in which a cell holds more. */
const longestText = 32_767

function xlsx(rows: Rows): Buffer {
  // Texts stand in the cell itself, so the workbook needs no list of shared strings. They are cut
  // before they are escaped: otherwise "&amp;" would count as five characters and could be cut in
  // the middle.
  const cell = (value: Cell) =>
    typeof value === 'number'
      ? `<c><v>${value}</v></c>`
      : `<c t="inlineStr"><is><t xml:space="preserve">${escapeHtml(value.slice(0, longestText))}</t></is></c>`
  const sheet = rows.map((row) => `<row>${row.map(cell).join('')}</row>`).join('')
  const relation = (type: string, target: string) =>
    `<Relationships xmlns="${office}/package/2006/relationships"><Relationship Id="r1" Type="${office}/officeDocument/2006/relationships/${type}" Target="${target}"/></Relationships>`
  const spreadsheet = `${office}/spreadsheetml/2006/main`
  const type = 'application/vnd.openxmlformats-officedocument.spreadsheetml'
  // The paths depend on each other: the relations name `book.xml` and `sheet.xml`, the content
  // types name them again, and the id "r1" in the book must match the one that `relation` writes.
  return zip({
    '[Content_Types].xml': xml(
      `<Types xmlns="${office}/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Override PartName="/book.xml" ContentType="${type}.sheet.main+xml"/><Override PartName="/sheet.xml" ContentType="${type}.worksheet+xml"/></Types>`,
    ),
    '_rels/.rels': xml(relation('officeDocument', 'book.xml')),
    '_rels/book.xml.rels': xml(relation('worksheet', 'sheet.xml')),
    'book.xml': xml(
      `<workbook xmlns="${spreadsheet}" xmlns:r="${office}/officeDocument/2006/relationships"><sheets><sheet name="Cards" sheetId="1" r:id="r1"/></sheets></workbook>`,
    ),
    'sheet.xml': xml(`<worksheet xmlns="${spreadsheet}"><sheetData>${sheet}</sheetData></worksheet>`),
  })
}

const odsType = 'application/vnd.oasis.opendocument.spreadsheet'

function ods(rows: Rows): Buffer {
  const names = 'urn:oasis:names:tc:opendocument:xmlns'
  const cell = (value: Cell) =>
    typeof value === 'number'
      ? `<table:table-cell office:value-type="float" office:value="${value}"/>`
      : `<table:table-cell office:value-type="string"><text:p>${escapeHtml(value)}</text:p></table:table-cell>`
  const sheet = rows.map((row) => `<table:table-row>${row.map(cell).join('')}</table:table-row>`).join('')
  // The order matters: OpenDocument wants `mimetype` as the first entry, uncompressed. It is plain
  // text and so goes without the XML declaration.
  return zip({
    mimetype: odsType,
    'META-INF/manifest.xml': xml(
      `<manifest:manifest xmlns:manifest="${names}:manifest:1.0" manifest:version="1.2"><manifest:file-entry manifest:full-path="/" manifest:media-type="${odsType}"/><manifest:file-entry manifest:full-path="content.xml" manifest:media-type="text/xml"/></manifest:manifest>`,
    ),
    'content.xml': xml(
      `<office:document-content xmlns:office="${names}:office:1.0" xmlns:table="${names}:table:1.0" xmlns:text="${names}:text:1.0" office:version="1.2"><office:body><office:spreadsheet><table:table table:name="Cards">${sheet}</table:table></office:spreadsheet></office:body></office:document-content>`,
    ),
  })
}

/**
 * The keys are the formats that `tableFile` accepts. CSV has no line break after its last row,
 * because `readTable` would take it for one more row with an empty cell.
 */
const writers: Record<string, { mimetype: string; write: (rows: Rows) => Buffer }> = {
  csv: {
    mimetype: 'text/csv',
    // Without the mark in front, Excel takes "ü" for two letters.
    write: (rows) => Buffer.from(`\ufeff${rows.map((row) => row.map(quoted).join(',')).join('\r\n')}`),
  },
  xlsx: { mimetype: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet', write: xlsx },
  ods: { mimetype: odsType, write: ods },
  jsontab: {
    mimetype: 'application/json',
    // The rows [["a", "b"], [1, "x"]] become [{"a": 1, "b": "x"}]. If two columns have the same
    // name, the later one wins.
    write: ([names, ...rows]) =>
      Buffer.from(
        JSON.stringify(
          rows.map((row) => Object.fromEntries(row.map((cell, index) => [names[index], cell])) as object),
        ),
      ),
  },
}

/**
 * Looks only at the object's own keys, so that a word like "constructor", which every object
 * inherits, is no format.
 */
const isTableFormat = (format: string): boolean => Object.hasOwn(writers, format)

/** A table as a file of the wanted format. */
export function tableFile(
  name: string,
  format: string,
  rows: Rows,
): Pick<StoredFile, 'name' | 'mimetype' | 'data'> {
  if (!isTableFormat(format)) throw badRequest(`There is no format called “${format}”`)
  const { mimetype, write } = writers[format]
  return { name: `${name}.${format === 'jsontab' ? 'json' : format}`, mimetype, data: write(rows) }
}
