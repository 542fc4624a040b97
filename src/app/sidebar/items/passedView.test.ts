/*
 * Checks whose place a moved view takes, with lists written as strings of one letter per view.
 */
import { expect, it } from 'vitest'
import type { View } from '@/services/records'
import { passedView } from './passedView'

/** Small letters are drafts. */
const views = (names: string) =>
  [...names].map((name) => ({ name, _draft: name !== name.toUpperCase() }) as View)

// `after` is the list once the move is done. In `ACDB`, B went from 1 to 3 past C and D, and D is
// the nearer one.
it.each([
  { what: 'down to the end', after: 'ACDB', from: 1, to: 3, takes: 'D' },
  { what: 'up to the top', after: 'DABC', from: 3, to: 0, takes: 'A' },
  { what: 'down past a draft', after: 'ACxB', from: 1, to: 3, takes: 'C' },
  { what: 'up past a draft', after: 'DxAB', from: 3, to: 0, takes: 'A' },
  { what: 'past nothing but a draft', after: 'AxB', from: 1, to: 2, takes: undefined },
  { what: 'back to its place', after: 'ABC', from: 1, to: 1, takes: undefined },
])('a view that moves $what takes the place of $takes', ({ after, from, to, takes }) => {
  expect(passedView(views(after), from, to)?.name).toBe(takes)
})
