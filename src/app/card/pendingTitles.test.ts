/*
 * Checks that pending titles survive a new card's change of key and reach links to it.
 */
import { expect, it } from 'vitest'
import type { Card } from '@/services/records'
import { pendingTitle, showPendingTitle } from './pendingTitles'

it('shows what was typed last on every record of its card, also once a new one has its id', () => {
  const made = { id: '_1', _temp: true, title: 'Lamp' } as unknown as Card
  const first = showPendingTitle(made, 'Moon')
  Object.assign(made, { id: 7, _temp: false })
  expect(pendingTitle(made)).toBe('Moon')

  const second = showPendingTitle(made, 'Sun')
  // The first title was kept under the record itself, a key that the second call removed, so this
  // late drop leaves 'Sun' alone.
  first.drop()
  const [back, link] = [{ ...made }, { id: 8, is_link: true, link_id: 7 } as Card]
  expect([back, link].map(pendingTitle)).toEqual(['Sun', 'Sun'])
  second.drop()
  expect([made, back, link].map(pendingTitle)).toEqual([undefined, undefined, undefined])
})
