/*
 * Hands made-up member lists straight to `updateConnectedUsers` and checks which people and how
 * many guests come out. No room, router or push connection takes part, so only the filtering,
 * merging and counting are covered.
 */
import { expect, it } from 'vitest'
import type { PushUserInfo } from '@/services/push/connection'
import { PresenceService } from './presenceService'

const person = (id: number, name: string, current?: PushUserInfo['current']): PushUserInfo => ({
  id,
  username: name,
  display_name: name,
  current,
})
const guest = { guest: true } as PushUserInfo

it('counts each person once, by the first tab that says where it is, and each guest', () => {
  const presence = new PresenceService()
  presence.updateConnectedUsers({
    a: person(1, 'Zoe'),
    b: guest,
    c: person(1, 'Zoe', ['/p/launch#12', 'Order boxes']),
    d: person(1, 'Zoe', ['/p/launch', 'Launch']),
    e: { ...person(2, 'ben', ['/p/launch?view=3', 'Launch']), display_name: '' },
    f: guest,
  })
  // Six tabs are connected, but a, c and d are one person: two people and the guests b and f make
  // 4. For Zoe, c replaces a, which names no place, and d comes too late.
  const { connectedUsers, nbGuests, nbConnectedUsers } = presence
  expect([nbGuests, nbConnectedUsers]).toEqual([2, 4])
  expect(connectedUsers.map(({ username, current }) => [username, current?.[1]])).toEqual([
    ['ben', 'Launch'],
    ['Zoe', 'Order boxes'],
  ])
})

it('leaves out clients that say nonsense about themselves', () => {
  const presence = new PresenceService()
  const nonsense = [null, undefined, 5, {}, { id: 3 }, { ...person(3, 'eve'), display_name: 7 }]
  // Well formed but for `current`, which is a number where a list belongs; that alone leaves the
  // client out.
  const lost = { ...person(4, 'kim'), current: 7 }
  const members = Object.fromEntries([...nonsense, lost, person(1, 'Zoe')].entries())
  presence.updateConnectedUsers(members as Record<string, PushUserInfo>)
  expect([presence.connectedUsers, presence.nbGuests]).toEqual([[person(1, 'Zoe')], 0])
})
