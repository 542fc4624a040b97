/*
 * Turns the raw member list of a push room into a sorted list of people and a number of guests,
 * and announces the user's own place to the others. `setup` drops the former room, sends the
 * location, and then recounts at once and on every `membersUpdated` until `reset` takes the
 * listener off. Each recount replaces both results and then calls `touch`.
 */
import { touch } from '@/app/live'
import { Injectable } from '@/app/registry'
import { byShownName } from '@/app/user/nameOf'
import type { PushUserInfo } from '@/services/push/connection'
import type { Members, TarselPushRoom } from '@/services/push/room'
import type { Card } from '@/services/records'
import type { Off } from '@/store'

declare module '@/app/registry' {
  interface Services {
    presenceService: PresenceService
  }
}

/** Each client says this of itself, whatever it likes. */
function isReadable(info: Partial<PushUserInfo> | null | undefined): boolean {
  // A guest passes without further checks, because nothing but the flag is used of one.
  if (!info || info.guest) return !!info
  const { id, username, display_name, current } = info
  // A missing or null display name passes as an empty text, but the username has to be there.
  const isNamed = [username, display_name ?? ''].every((name) => typeof name === 'string')
  return typeof id === 'number' && isNamed && Array.isArray(current ?? [])
}

/** Who else is in the open workspace, and where the user is. Components follow it through `live`. */
export class PresenceService extends Injectable('currentUser', 'pushService', 'router') {
  connectedUsers: PushUserInfo[] = []
  nbGuests = 0
  private leaveRoom?: Off

  get nbConnectedUsers(): number {
    return this.connectedUsers.length + this.nbGuests
  }

  setup(room: TarselPushRoom, board: Pick<Card, 'title'>): void {
    // Without this the listener on the former room would stay and overwrite the list with that
    // room's members.
    this.reset()
    this.updateCurrentLocation(board.title)
    const update = () => this.updateConnectedUsers(room.members)
    room.addEventListener('membersUpdated', update)
    this.leaveRoom = () => room.removeEventListener('membersUpdated', update)
    // The room may have members already, and the event tells only of later changes.
    update()
  }

  /** Of several tabs of one person, the first counts that has said where it is. */
  updateConnectedUsers(members: Members): void {
    const connections = Object.values(members).filter(isReadable)
    const users = new Map<number, PushUserInfo>()
    // An entry gives way only while it has no `current`. A person's tabs without place, at A and
    // at B therefore end as A.
    for (const info of connections) if (!info.guest && !users.get(info.id)?.current) users.set(info.id, info)
    this.connectedUsers = [...users.values()].sort(byShownName)
    this.nbGuests = connections.filter(({ guest }) => guest).length
    touch(this)
  }

  isUserConnected(user: { id: number }): boolean {
    return this.connectedUsers.some(({ id }) => id === user.id)
  }

  updateCurrentLocation(title: string): void {
    const { id, avatar, username, display_name } = this.currentUser
    if (id === null) return
    const current: PushUserInfo['current'] = [this.router.currentRoute.value.fullPath, title]
    this.pushService.setUserInfo({ id, avatar_url: avatar, username, display_name, current })
  }

  reset(): void {
    this.leaveRoom?.()
    this.leaveRoom = undefined
    // Emptying by way of the normal update also calls `touch`, so those who follow the service see
    // the list go.
    this.updateConnectedUsers({})
  }
}
