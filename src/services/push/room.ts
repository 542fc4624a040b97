import type { Off } from '@/store/emitter'
import type { PushUserInfo, TarselPushConnection } from './connection'
import { TarselPushEventTarget } from './eventTarget'

/** Everybody in a room, by the id of their connection. */
export type Members = Record<string, PushUserInfo>

interface RoomEvents {
  joined: undefined
  left: undefined
  membersUpdated: undefined
}

/** A place on the push server whose events reach all who joined it: one for each open workspace. */
export class TarselPushRoom extends TarselPushEventTarget<RoomEvents> {
  joined = false
  members: Members = {}
  subs: Off[] = []
  private gone = false
  private entering?: Promise<void>

  constructor(
    readonly conn: TarselPushConnection,
    readonly name: string,
  ) {
    super()
    this.on('joined', ({ sid, info }: { sid: string; info: PushUserInfo }) =>
      this.setMembers({ ...this.members, [sid]: info }),
    )
    this.on('left', (sid: string) => {
      const { [sid]: _, ...others } = this.members
      this.setMembers(others)
    })
  }

  /** `force` joins again, after the connection was replaced. */
  join(force = false): Promise<void> {
    if (this.joined && !force) return Promise.resolve()
    this.entering ??= this.enter().finally(() => (this.entering = undefined))
    return this.entering
  }

  on<Data = unknown>(event: string, listener: (data: Data) => void): Off {
    const off = this.conn.on(`${this.name}:${event}`, listener)
    this.subs.push(off)
    return off
  }

  removeAllListeners(): void {
    for (const off of this.subs) off()
    this.subs = []
  }

  /** Sends an event to the others in the room. */
  emit(event: string, data?: unknown): void {
    this.conn.send('broadcast', { event, data, room: this.name })
  }

  async refreshMembers(): Promise<void> {
    this.setMembers(await this.conn.ask<Members>('members', { room: this.name }))
  }

  leave(): void {
    this.gone = true
    this.joined = false
    this.conn.send('leave', { room: this.name })
    this.setMembers({})
    this.removeAllListeners()
    this.tell('left')
  }

  private async enter(): Promise<void> {
    const members = await this.conn.ask<Members | null>('join', { room: this.name })
    if (this.gone) {
      // Left while the server was letting us in.
      this.conn.send('leave', { room: this.name })
      return
    }
    this.joined = Boolean(members && Object.keys(members).length)
    if (!members || !this.joined) throw new Error(`The room ${this.name} is closed to this user`)
    this.setMembers(members)
    this.tell('joined')
  }

  private setMembers(members: Members): void {
    this.members = members
    this.tell('membersUpdated')
  }
}
