/*
 * Checks how a query string turns into keys and values, and how an address with such keys decides
 * whether the application counts as embedded.
 */
import { expect, it } from 'vitest'
import { EmbedService } from './embedService'
import { parseKeyValue } from './parseKeyValue'

it.each([
  ['a=1&b&a=2&c=x+y&a=3', { a: ['1', '2', '3'], b: true, c: 'x y' }],
  ['constructor=1&&d=e=f', { constructor: '1', d: 'e=f' }],
  ['%zz=1&g=%zz&h=%C3%A9', { g: undefined, h: 'é' }],
])('reads the query %s', (query, expected) => {
  expect({ ...parseKeyValue(query) }).toEqual(expected)
})

// A bare "?embed" reads as true, whereas "?embed=" gives an empty text, which counts as not
// embedded.
it.each([
  [{ pathname: '/', search: '?embed', hash: '#/p/1' }, true, 'embedded'],
  [{ pathname: '/', search: '', hash: '#/f/contact?embed=1' }, true, 'embedded embedded-page-only'],
  [{ pathname: '/', search: '?embed=', hash: '' }, false, 'embedded'],
])('tells from the address %o whether it is embedded', (address, enabled, bodyClassName) => {
  expect(new EmbedService(address)).toMatchObject({ enabled, bodyClassName })
})
