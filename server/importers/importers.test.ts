/*
 * Runs imports from upload to finished workspace against the test server, and checks how single
 * files are read. Most tests hand a file and its column targets to `importFile`, which returns
 * once the workspace's status is null again, and then compare rows read back through an export
 * with the values expected. What could not be taken is checked through `import_errors`. The server
 * shares this process and its `db`, so some tests look at stored records directly or watch them
 * while an import is running.
 */
import { expect, test } from 'vitest'
import type { Project } from '../../src/services/records.ts'
import { db } from '../db.ts'
import { readTable } from '../files/readTable.ts'
import { as, post } from '../testServer.ts'
import { exported, field, finished, importFile, title, upload } from './testImports.ts'

/**
 * The place in this list is the column number in the file, because `importFile` spreads the list
 * into the mapping. Files used with it therefore need title, cost and stage in that order.
 */
const columns = [title, field('Cost', 'number'), { type: 'context', name: 'Stage' }]
/**
 * The cards are read through a `jsontab` export, and their keys are dropped. Expected rows must
 * list their values in the order of `names`.
 */
const rowsOf = async ({ id }: Project, names = ['title', 'Cost', 'Stage']) =>
  ((await (await exported(id, 'jsontab', names)).json()) as object[]).map(
    (row) => Object.values(row) as unknown[],
  )

test('what cannot be taken is told once, and the rest arrives', async () => {
  // The sample mixes a byte order mark, semicolons, doubled quotes and a blank line. The blank
  // line is not reported but still counts: the header is row 1, the card without a title row 3,
  // and “lots” row 5.
  const csv = '\uFEFFTask;Cost;Stage\n"Say ""hi""; wave";1.200;To do\n;3;Done\n\nPay;lots;Done, Billed\n'
  const project = await importFile('tasks.csv', csv, columns)
  expect(project.import_errors).toEqual([
    'Row 3: A card needs a title',
    'Row 5, “Cost”, “lots”: A number is needed',
  ])
  // `1.200` does not tell its decimal mark by itself, and no other cost in the column does. It
  // becomes 1200 through the comma taken as the file's decimal mark; without that, `guess` would
  // choose the point and give 1.2. A refused cell costs only its own value, so Pay still arrives
  // with an empty cost.
  expect(await rowsOf(project)).toEqual([
    ['Say "hi"; wave', 1200, 'To do'],
    ['Pay', '', 'Done, Billed'],
  ])
  // An empty list would take away what a page has been pushed and not yet shown.
  expect(await finished(project)).not.toHaveProperty('import_errors')
})

test('numbers and dates are read as their column writes them, and what may be two things is told', async () => {
  // Each case is one column of three cells, since the rest of a column can settle an unclear cell.
  // `12,5` shows a decimal comma, so `1.234` beside it is 1234. With 31/12 and 12/31 in one column
  // both orders are proven, so 3/4 stays unclear and is refused, while 3/3 reads the same either
  // way. 46054 is a day count from a spreadsheet: less 25569 it is 20485 days after 1970-01-01,
  // which is 2026-02-01.
  const cases: [type: string, cells: string[], values: unknown[]][] = [
    ['number', ['12,5', '1.234', '1.234,50'], [12.5, 1234, 1234.5]],
    ['number', ["CHF 1'234.50", '-1,234', '7 EUR'], [1234.5, -1234, 7]],
    ['number', ['1.234', '1,234', '1.2.3'], [1.234, '', '']],
    ['number', ['−5', '1.234,00 €', '€ 2.000'], [-5, 1234, 2000]],
    ['number', ['1.200 €', '900 €', '12,3 %'], [1200, 900, 0.123]],
    ['number', ['$1,200', '$900', '5 %'], [1200, 900, 0.05]],
    ['date', ['01.02.2027', '2027-02-03', '46054'], ['2027-02-01', '2027-02-03', '2026-02-01']],
    ['date', ['1/2/2027', '13/2/2027', '31/2/2027'], ['2027-02-01', '2027-02-13', '']],
    ['date', ['1/2/2027 – 1/13/2027', '', '2027-02-30'], ['2027-01-02 – 2027-01-13', '', '']],
    ['date', ['1/2/2027', '3/3/2027', '2/1/2027'], ['', '2027-03-03', '']],
    ['date', ['31/12/2026', '12/31/2026', '3/4/2026'], ['2026-12-31', '2026-12-31', '']],
    [
      'date',
      ['3.4.26', '3/5/2026 2:30 PM', '3/13/99 9:05'],
      ['2026-04-03', '2026-03-05 14:30:00', '1999-03-13 09:05:00'],
    ],
  ]
  const names = cases.map((_, index) => `Column ${index}`)
  // Turns the cases on their side: row 0 takes the first cell of every case, with the row number
  // as its title. Tabs stand between the cells because many of them hold commas.
  const rows = [0, 1, 2].map((row) => [row, ...cases.map(([, cells]) => cells[row])].join('\t'))
  const targets = [title, ...cases.map(([type], index) => field(names[index], type))]
  const project = await importFile('a.csv', [['Task', ...names].join('\t'), ...rows].join('\n'), targets)
  const read = await rowsOf(project, names)
  expect(cases.map((_, index) => read.map((row) => row[index]))).toEqual(cases.map(([, , values]) => values))
  // Counts the refused cells: two among the numbers `1.234`, `1,234` and `1.2.3`, then one, one,
  // two and one in the four date columns that expect blanks. The cell that was empty from the
  // start gives a blank without an error.
  expect(project.import_errors).toHaveLength(7)
})

test('where commas stand between cells, points stand before decimals, except in prices in euros', async () => {
  // `-$1,200.00` and `-€ 7,50` prove different marks in one column, so no usual mark holds and the
  // unclear amounts are guessed singly. `$3.459` keeps its point as a decimal because the file has
  // commas between cells, whereas `1.200 €` is taken as 1200. Amounts with a comma need quotes to
  // stay one cell.
  const amounts = ['"1,500"', '"-$1,200.00"', '$3.459', '1.200 €', '"-€ 7,50"']
  const csv = ['T,Cost,Price', ...amounts.map((amount) => `A,${amount},1.200 €`)].join('\n')
  const project = await importFile('a.csv', csv, [...columns.slice(0, 2), field('Price', 'number')])
  const expected = [1500, -1200, 3.459, 1200, -7.5].map((amount) => ['A', amount, 1200])
  expect(await rowsOf(project, ['title', 'Cost', 'Price'])).toEqual(expected)
})

test.each([
  [
    false,
    [
      ['One', 5, 'Done'],
      ['Two', 2, 'To do'],
      ['Three', 3, ''],
    ],
    undefined,
  ],
  [
    true,
    [
      ['One', 5, 'Done'],
      ['Two', 2, 'To do'],
    ],
    ['Row 3: No card matches it'],
  ],
])('rows update the cards that their key names (update only: %s)', async (update_only, rows, errors) => {
  const { id } = await importFile('a.csv', 'T,C,S\nOne,1,To do\nTwo,2,To do', columns)
  const wishes = { project_id: id, update_field: 0, update_only }
  // Column 0 is the key, so One is changed in place, and Two, which this file does not name, stays
  // as it was. Three has no card: it is added, or reported as row 3 when `update_only` is set, the
  // header being row 1.
  const project = await importFile('b.csv', 'T,C,S\nOne,5,Done\nThree,3,', columns, wishes)
  expect([await rowsOf(project), project.import_errors]).toEqual([rows, errors])
})

test.each(['csv', 'xlsx', 'ods', 'jsontab'])('an export as %s can be imported again', async (format) => {
  const names = ['title', 'Cost', 'Stage', 'model', 'When', 'Paid', 'Who', 'Notes', 'After']
  // The first four names belong to the title, cost, stage and model targets, so the five field
  // types begin at `names[4]`. A new name has to keep this offset right.
  const targets = [
    ...columns,
    { type: 'model' },
    ...['date', 'bool', 'members', 'content', 'card'].map((type, index) => field(names[index + 4], type)),
  ]
  // The first row refers to Café in its last cell, although that card comes in the next row. A
  // link to a later row must therefore survive both imports. Markup signs, quotes and a line break
  // test the escaping of the formats.
  const rows = [
    [
      'A <b> & "c"',
      1.5,
      'Doing',
      'Bug',
      '2027-01-02 – 2027-01-05',
      'Yes',
      'Ada Moreau',
      'Two\nlines',
      'Café',
    ],
    ['Café', 0, '', '', '2027-03-04', 'No', '', '', ''],
  ]
  const records = rows.map((row) => Object.fromEntries(row.map((cell, index) => [names[index], cell])))
  const first = await importFile('first.json', JSON.stringify(records), targets)
  const file = await (await exported(first.id, format, names)).arrayBuffer()
  // A `jsontab` export is uploaded under the ending `.json`; the other formats use their own names
  // as endings.
  const second = await importFile(`again.${format === 'jsontab' ? 'json' : format}`, file, targets)
  expect(await rowsOf(second, names)).toEqual(rows)
})

test('a JSON export comes back with its nesting and states', async () => {
  const file = await (await exported('spring-launch', 'json')).arrayBuffer()
  // This importer has `require_mapping` off, so the file goes straight to the import route,
  // without a discover step or a mapping.
  const copy = await finished((await upload('json/import', 'Again.json', file)) as Project)
  const original = db.projects.first(({ slug }) => slug === 'spring-launch') as unknown as Project
  const names = ['full title', 'state', 'is archived']
  // Both sides are sorted, so the order of the cards is not compared here.
  expect((await rowsOf(copy, names)).sort()).toEqual((await rowsOf(original, names)).sort())
})

test('a spreadsheet export comes back nested, with its states and its archive', async () => {
  const file = await (await exported('spring-launch', 'xlsx')).arrayBuffer()
  const { fields } = (await upload('spreadsheet/discover', 'a.xlsx', file)) as { fields: [number, string][] }
  // The empty target list is replaced by the mapping passed last, which names just the first
  // discovered column as the title. States and archive must come back although no target was sent
  // for them.
  const copy = await importFile('a.xlsx', file, [], { mapping: { [fields[0][0]]: title } })
  const original = db.projects.first(({ slug }) => slug === 'spring-launch') as unknown as Project
  const names = ['full title', 'state', 'is archived']
  expect(copy.import_errors).toBeUndefined()
  expect((await rowsOf(copy, names)).sort()).toEqual((await rowsOf(original, names)).sort())
})

test('new cards can have the fields that only one card type has', async () => {
  const { id } = await importFile('a.csv', 'T\nOld', [title])
  const call = await as('ada')
  const attributes = [{ name: 'Budget', type: 'number' }]
  await call('/models', { method: 'POST', body: { name: 'Asset', project_id: id, attributes } })
  const targets = [title, field('Budget', 'number'), field('Note', 'text')]
  // Budget exists only on the card type Asset, so Film, which has a budget, must become an Asset.
  // Call leaves that cell blank and stays without a type. Note exists nowhere yet and is created
  // by the import.
  const project = await importFile('b.csv', 'T,B,N\nFilm,90,Short\nCall,,Soon', targets, { project_id: id })
  expect(project.import_errors).toBeUndefined()
  expect(await rowsOf(project, ['title', 'Budget', 'Note', 'model'])).toEqual([
    ['Old', '', '', ''],
    ['Film', 90, 'Short', 'Asset'],
    ['Call', '', 'Soon', ''],
  ])
})

test('thousands of rows arrive in their order, and leave others a turn', async () => {
  const rows = Array.from({ length: 5000 }, (_, index) => `Card ${index},To do`)
  const { id } = await importFile('a.csv', 'T,S\nFirst,To do', [title, columns[2]])
  const counts = new Set<number>()
  // Cards without a parent are left out, so the count starts at 1 with the card First.
  const cards = () => db.cards.where(({ project_id, parent_id }) => project_id === id && parent_id !== null)
  const watch = setInterval(() => counts.add(cards().length))
  await importFile('b.csv', ['T,S', ...rows].join('\n'), [title, columns[2]], { project_id: id })
  clearInterval(watch)
  // An import that never paused would let the timer see at most two counts, 1 before and 5001
  // after. A third value proves that other work got a turn in between.
  expect(counts.size).toBeGreaterThan(2)
  const places = cards().map(({ ref, position, groups }) => [ref, position, groups[0].position])
  // References and card positions count from 1, and places within a group from 0. The second
  // import has to go on after First instead of starting again.
  expect(places).toEqual(['First', ...rows].map((_, index) => [index + 1, index + 1, index]))
})

test('a workspace stays open when an import into it fails', async () => {
  const { id } = await importFile('a.csv', 'T\nOne', [title])
  await post('/test/jobs', { fails: true })
  // `importFile` returns only when the status is null again, so reaching the next line already
  // shows that the workspace was reopened. A new workspace would have kept the status `error`.
  const project = await importFile('b.csv', 'T\nTwo', [title], { project_id: id })
  expect(project.import_errors).toEqual(['The import could not be completed'])
})

const sheet = 'Größe\tCost\n12 €\t1'
// In the Windows case € is written as byte 0x80, its place in windows-1252, while ö and ß have the
// same bytes there as in latin1. The line naming the separator must not turn up as a row.
test.each([
  ['UTF-16', Buffer.from(`\uFEFF${sheet}`, 'utf16le')],
  ['UTF-16 without a mark', Buffer.from(sheet, 'utf16le')],
  ['UTF-16 BE', Buffer.from(`\uFEFF${sheet}`, 'utf16le').swap16()],
  ['UTF-16 BE without a mark', Buffer.from(sheet, 'utf16le').swap16()],
  ['the letters of Windows', Buffer.from(sheet.replace('€', '\x80'), 'latin1')],
  ['UTF-8, naming its separator', Buffer.from(`\uFEFFsep=\t\r\n${sheet}`)],
])('a sheet in %s is read', (_encoding, data) => {
  expect(readTable({ name: 'a.txt', data }).rows).toEqual([
    ['Größe', 'Cost'],
    ['12 €', '1'],
  ])
})

test.each([
  ['empty', ''],
  ['cut off', 'Title\n"One'],
  ['no text', new Uint8Array([0xff, 0xfe, 0x80]).buffer],
])('a file that is %s is not read', async (_what, content) => {
  expect(await upload('spreadsheet/discover', 'a.csv', content)).toHaveProperty('error')
})

// The refusals are, in order: no access given to the remote importer, no column mapped to the
// title, a file id that belongs to ada and not to ben, and no right to import into that workspace.
test.each([
  ['ada', '/importers/jotlist/import', { remote_id: 'fair' }, 403],
  ['ada', '/importers/spreadsheet/import', { mapping: { 0: { type: 'ignore' } } }, 400],
  ['ben', '/importers/spreadsheet/import', {}, 400],
  ['farid', '/importers/spreadsheet/import', { project_id: 'spring-launch' }, 403],
])('%s is refused %s %j, and no workspace is made', async (person, path, wishes, status) => {
  await upload('spreadsheet/discover', 'a.csv', 'Title\nOne')
  const before = db.projects.all().length
  const body = { title: 'No', discover_file_id: 1, mapping: { 0: title }, ...wishes }
  expect((await (await as(person))(path, { method: 'POST', body })).status).toBe(status)
  expect(db.projects.all()).toHaveLength(before)
})
