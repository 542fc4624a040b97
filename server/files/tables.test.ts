import { expect, test } from 'vitest'
import { readTable } from './readTable.ts'
import { tableFile } from './tables.ts'

const typed = ['Soft\vbreak\uffff', '=1+1', "'@SUM(A1)", '+49 40', '- One\n- Two']

test.each([
  ['csv', typed],
  ['xlsx', ['Soft break ', ...typed.slice(1)]],
  ['ods', ['Soft break ', ...typed.slice(1)]],
])('what people type comes back from %s in signs that the format allows', (format, cells) => {
  expect(readTable(tableFile('Typed', format, [typed]))).toEqual([cells])
})

test('a long text leaves a workbook as one that Excel can open', () => {
  const [[cell]] = readTable(tableFile('Typed', 'xlsx', [['a'.repeat(40_000)]]))
  expect(cell).toHaveLength(32_767)
})

test('a spreadsheet program reads CSV as UTF-8, and runs nothing of it', () => {
  expect(tableFile('Typed', 'csv', [[...typed, -5]]).data.toString()).toBe(
    `\ufeff"Soft\vbreak\uffff","'=1+1","''@SUM(A1)","+49 40","'- One\n- Two","-5"`,
  )
})
