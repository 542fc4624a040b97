import { expect, test } from 'vitest'
import { readNumber } from './readNumber'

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
  expect([readNumber(text, ['.']), readNumber(text, [',']), readNumber(text, ['.', ','])]).toEqual(
    Array(3).fill(number),
  )
})

test.each([
  ['1.250', 1.25, undefined, undefined],
  ['1,250', 1250, 1.25, undefined],
])('%j is read as its writer means it, or not at all', (text, english, german, either) => {
  expect([readNumber(text, ['.']), readNumber(text, [',']), readNumber(text, ['.', ','])]).toEqual([
    english,
    german,
    either,
  ])
})
