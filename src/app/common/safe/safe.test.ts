/*
 * Checks the helpers that prepare foreign text, addresses and colours for markup, links and CSS.
 * The tables pair an input with its expected form, where undefined or 'none' means refused.
 */
import { beforeEach, expect, it } from 'vitest'
import { replaceService } from '@/app/registry'
import { darken, slightlyDifferentColor, textColor } from '../colors'
import { cssImage, escaped, externalUrl, safeColor } from './safe'

// The address helpers look this service up when called, and only for paths with a single leading
// slash.
beforeEach(() => replaceService('baseUrl', { absolute: (path) => `https://server.test${path}` }))

it('escapes what others wrote', () => {
  expect(escaped({ user: `<img src="x" onerror='a()'> & co`, count: 3 })).toEqual({
    user: '&lt;img src=&quot;x&quot; onerror=&#39;a()&#39;&gt; &amp; co',
    count: '3',
  })
})

it.each([
  ['/files/1', 'https://server.test/files/1'],
  ['//cdn.test/a', 'https://cdn.test/a'],
  ['mailto:a@b.test', 'mailto:a@b.test'],
  [' javascript:alert(1)', undefined],
  ['data:text/html,x', undefined],
  ['server.test/a', undefined],
])('opens %s as %s', (address, url) => {
  // The URL parser drops the leading space, so the script address is still recognised by its
  // scheme. The last row has no scheme and fails to parse.
  expect(externalUrl(address)).toBe(url)
})

it.each([
  ['/a") , url("b', 'url("https://server.test/a%22)%20,%20url(%22b")'],
  ['data:image/png;base64,AA==', 'url("data:image/png;base64,AA==")'],
  ['data:text/html,x', 'none'],
  [null, 'none'],
])('shows the picture %s as %s', (address, value) => {
  // The quotation mark becomes %22 and can't end the CSS string early; bracket and comma are
  // harmless inside it.
  expect(cssImage(address)).toBe(value)
})

it.each([
  ['Red', '#ff0000'],
  ['rgb(1,2,3) url(x)', '#010203'],
  ['rgba(0, 0, 0, .5)', 'rgba(0, 0, 0, 0.5)'],
  ['red; }', undefined],
  ['', undefined],
])('takes %j for the colour %s', (text, color) => {
  expect(safeColor(text)).toBe(color)
})

it('keeps text readable on any colour', () => {
  // The arrow function keeps `map` from passing its index as a second argument.
  expect(['#fdf3b0', '#001f5f', null, 'junk'].map((color) => textColor(color))).toEqual([
    '#000000',
    '#ffffff',
    '#000000',
    '#000000',
  ])
  // Ten percent of 255 is 25.5: white falls to e6 (230), while black, which can't get darker,
  // rises to 1a (26).
  expect([darken('#ffffff', 10), darken('#000000', 10)]).toEqual(['#e6e6e6', '#1a1a1a'])
  expect([slightlyDifferentColor('#ffffff'), slightlyDifferentColor('')]).toEqual([
    'rgba(0, 0, 0, 0.1)',
    null,
  ])
})
