/*
 * Checks that numbers are read alike under either decimal mark where their form is clear, by the
 * given marks where it is not, and that written numbers can be read again.
 */
import { expect, test } from 'vitest'
import { translation } from '../translation'
import { readNumber } from './readNumber'
import { decimalMark, type DecimalMark, writeNumber, writePercent } from './writeNumber'

test.each([
  ['12.5', 12.5],
  ['12,50', 12.5],
  ['−5', -5],
  ['-€ 5', undefined],
  ['1.250,00 €', 1250],
  ['$1,250.5', 1250.5],
  ['1\u202f250,5', 1250.5],
  ['1.250.000', 1250000],
  ['0,125', 0.125],
  ['1e+21', 1e21],
  ['12\t13', undefined],
  ['12 13', undefined],
  ['sh', undefined],
  ['-', undefined],
])('%j is %j, whatever the language', (text, number) => {
  // Three readings, with point, comma and both as marks in use, must agree.
  expect([readNumber(text, ['.']), readNumber(text, [',']), readNumber(text, ['.', ','])]).toEqual(
    Array(3).fill(number),
  )
})

// The application's mark comes first, the browser's second. A row without a value expects
// undefined: "1.250" could be 1.25 or 1250.
test.each<[text: string, marks: DecimalMark[], value?: number]>([
  ['1.250', ['.'], 1.25],
  ['1.250', [','], 1250],
  ['1.250', ['.', ',']],
  ['1.250', [',', '.']],
  ['1,250', ['.'], 1250],
  ['1,250', [','], 1.25],
  ['1,250', ['.', ',']],
  ['1,250', [',', '.'], 1.25],
])(
  '%j is read as its writer means it, or not at all: application and browser write %j',
  (text, marks, value) => {
    expect(readNumber(text, marks)).toBe(value)
  },
)

test.each([
  ['en', '1234.125', '40%'],
  ['de', '1234,125', '40 %'],
  ['es', '1234,125', '40 %'],
  ['fr', '1234,125', '40 %'],
])('"%s" writes numbers as its readers do, and reads them again', async (language, number, percent) => {
  await translation.loadAndSet(language)
  // The blank before the percent sign may be a no-break one, so it is made plain before comparing.
  expect([writeNumber(1234.125), writePercent(40).replace(/\s/g, ' ')]).toEqual([number, percent])
  // 1.125 becomes "1,125" in German, which only the language's own mark tells from 1125.
  for (const value of [12.5, 1.125, -0.001, 1e21, 1e-7]) {
    expect(readNumber(writeNumber(value), [decimalMark(language)])).toBe(value)
  }
})
