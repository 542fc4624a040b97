/*
 * Rows go out through `tableFile` and come back through `readTable`, and the results are compared
 * with what was typed. Where the reader has to cope with more than the writers produce, such as
 * hidden tabs, number formats or merged cells, `zip` packs a workbook written by hand. No test
 * needs a file on disk or a spreadsheet program.
 */
import { expect, test } from 'vitest'
import { readTable } from './readTable.ts'
import { tableFile, zip } from './tables.ts'

/**
 * Four of these begin like a formula or like the mark that CSV puts in front of one. The first
 * holds two characters that XML does not allow, so the workbooks give it back with spaces.
 */
const typed = ['Soft\vbreak\uffff', '=1+1', "'@SUM(A1)", '+49 40', '- One\n- Two']

test.each([
  ['csv', typed],
  ['xlsx', ['Soft break ', ...typed.slice(1)]],
  ['ods', ['Soft break ', ...typed.slice(1)]],
])('what people type comes back from %s in signs that the format allows', (format, cells) => {
  expect(readTable(tableFile('Typed', format, [typed])).rows).toEqual([cells])
})

test('a long text leaves a workbook as one that Excel can open', () => {
  const {
    rows: [[cell]],
  } = readTable(tableFile('Typed', 'xlsx', [['a'.repeat(40_000)]]))
  expect(cell).toHaveLength(32_767)
})

test('a spreadsheet program reads CSV as UTF-8, and runs nothing of it', () => {
  // A text that has an apostrophe already gets a second one, so that reading can take away exactly
  // one. The phone number and the number -5 get none.
  expect(tableFile('Typed', 'csv', [[...typed, -5]]).data.toString()).toBe(
    `\ufeff"Soft\vbreak\uffff","'=1+1","''@SUM(A1)","+49 40","'- One\n- Two","-5"`,
  )
})

test('of a workbook, the first tab arrives as people see it', () => {
  const cell = (column: string, style: number, value: number | string) =>
    `<c r="${column}" s="${style}"><v>${value}</v></c>`
  const data = zip({
    'xl/workbook.xml':
      '<sheets><sheet name="Lists" state="hidden" r:id="r3"/><sheet name="New" r:id="r2"/><sheet name="Old" r:id="r1"/></sheets>',
    'xl/_rels/workbook.xml.rels':
      '<Relationship Id="r1" Target="worksheets/sheet1.xml"/><Relationship Id="r2" Target="/xl/worksheets/sheet2.xml"/>',
    'xl/worksheets/sheet1.xml': '<row r="1"><c><v>0</v></c></row>',
    'xl/worksheets/sheet2.xml': `<row r="2">${cell('A2', 0, 46028)}</row><row r="4">${[
      cell('A4', 1, 46028),
      cell('B4', 2, 46029.60416666666),
      cell('C4', 3, 0.37847222),
      cell('D4', 4, 1.5),
      cell('E4', 5, 7),
      cell('F4', 6, 0.05),
      cell('G4', 1, 4915112345678),
      cell('H4', 0, '19.989999999999998'),
      '<c r="I4" s="5"/>',
    ].join('')}</row>`,
    'xl/styles.xml': `<numFmt numFmtId="164" formatCode="[$-407]dd/\\ mmm&quot;s&quot;"/><numFmt numFmtId="165" formatCode="[HH]:MM"/><numFmt numFmtId="166" formatCode="00000"/><cellXfs>${[
      0, 164, 22, 20, 165, 166, 9,
    ]
      .map((id) => `<xf numFmtId="${id}"/>`)
      .join('')}</cellXfs>`,
  })
  // The first filled row is row 2, so it moves to the front and the empty row 1 goes behind it. In
  // B4, the fraction 0.60416666666 of 86,400 seconds rounds to 52,200, which is 14:30. G4 has a
  // format for days but is too large for one, so it stays a number.
  expect(readTable({ name: 'a.xlsx', data }).rows).toEqual([
    ['46028'],
    [],
    [],
    ['2026-01-06', '2026-01-07 14:30', '09:05', '36:00', '00007', '0.05', '4915112345678', '19.99', ''],
  ])
})

test('cells of an ODS file stay in their columns, and numbers keep the zeros that people see in front', () => {
  const cells = [
    ['office:value="1067"', '01067'],
    ['office:value="1234.5"', '1.234,50'],
    ['office:date-value="2026-01-06"', '060126'],
  ].map(([value, text]) => `<table:table-cell ${value}><text:p>${text}</text:p></table:table-cell>`)
  // The first one is merged with its neighbours.
  cells.splice(1, 0, '<table:covered-table-cell table:number-columns-repeated="2"/>')
  const content = `<table:table><table:table-row>${cells.join('')}</table:table-row></table:table>`
  const data = zip({ 'content.xml': content })
  // The covered cell counts twice and leaves two empty columns. "1067" is filled up to the five
  // digits of its text, while "1.234,50" has no zero in front and gives way to the value.
  expect(readTable({ name: 'a.ods', data }).rows).toEqual([['01067', '', '', '1234.5', '2026-01-06']])
})
