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
  const { connectedUsers, nbGuests, nbConnectedUsers } = presence
  expect([nbGuests, nbConnectedUsers]).toEqual([2, 4])
  expect(connectedUsers.map((user) => [user.username, presence.cardOf(user)])).toEqual([
    ['ben', undefined],
    ['Zoe', 'Order boxes'],
  ])
})
