import { expect, it } from 'vitest'
import { mayBeStored } from './sentValues'

it.each([
  ['a choice', [['Red', '#f00']], 'Red', 'Blue'],
  ['a person', [{ id: 3, username: 'chiara' }], 3, 2],
  ['several people', [{ id: 3 }, { id: 1 }], [3, 1], [3]],
  ['a number', 7, '7', '70'],
  ['a phone number', '+49170123', ' +49170123', '49170123'],
  ['a text of digits', '007', '007', '7'],
  ['nothing', null, null, 'Soon'],
])('knows %s again that was sent', (_kind, held, sent, other) => {
  expect([mayBeStored(held, sent), mayBeStored(held, other)]).toEqual([true, false])
})
