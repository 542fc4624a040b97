/*
 * Length counts code points, so an emoji is never halved; null gives an empty text.
 */
import { expect, test } from 'vitest'
import { ellipsis } from './ellipsis'

test.each([
  ['abc', 'abc'],
  ['abcd', 'abc...'],
  ['ab🎉d', 'ab🎉...'],
  [null, ''],
])('%s cut to three characters is "%s"', (text, cut) => expect(ellipsis(text, 3)).toBe(cut))
