/*
 * Checks when `isStored` takes a held value for the sent one, when it tells them apart, and when
 * it has no answer.
 */
import { expect, it } from 'vitest'
import { isStored } from './sentValues'

it.each([
  ['a choice', [['Red', '#f00']], 'Red', 'Blue'],
  ['a person', [{ id: 3, username: 'chiara' }], 3, 2],
  ['several people', [{ id: 3 }, { id: 1 }], [3, 1], [3]],
  ['a number', 7, '7', '70'],
  ['a phone number', '+49170123', ' +49170123', '49170123'],
  ['a text of digits', '007', '007', '7'],
  ['a card', [16, 'Halo lamp'], 16, 17],
  [
    'a link with its label',
    ['Our shop', 'https://a.example'],
    'Our shop https://a.example',
    'https://b.example',
  ],
  ['a date', { date: '2031-01-02', notimezone: true }, { date: '2031-01-02' }, { date: '2031-01-03' }],
  ['nothing', null, null, 'Soon'],
])('knows %s again that was sent', (_kind, held, sent, other) => {
  expect([isStored(held, sent), isStored(held, other)]).toEqual([true, false])
})

it('cannot tell whether a vote was sent', () => {
  // The held votes are an object without an `id`, so `keyOf` gives the object itself back and
  // `isStored` ends with undefined, not false.
  expect(isStored({ likes: 2, own: 1 }, 1)).toBeUndefined()
})
