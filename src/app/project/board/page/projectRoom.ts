import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { TarselPushRoom } from '@/services/push/room'
import { nextTask, offMany, outdateRequests, type Off } from '@/store'

interface Subscription {
  start: (room: TarselPushRoom) => Off | void
  off?: Off | void
}

/** The stay in the room of a workspace. It outlasts connections, and may begin without any. */
class Stay {
  visitors = 0
  private readonly subscriptions = new Set<Subscription>()
  private readonly stopFollowing: Off
  private room?: TarselPushRoom
  private hasEnded = false

  constructor(private readonly name: string) {
    this.stopFollowing = services.pushService.onConnected(() => void this.enter())
  }

  /** Settles when the room is joined, or has refused: then the board does without live updates. */
  async enter(): Promise<void> {
    const room = await services.pushService.join(this.name).catch(() => undefined)
    if (!room || room === this.room) return
    // Unless a later stay has come for the same room.
    if (this.hasEnded) return stays.has(this.name) ? undefined : room.leave()
    this.room = room
    // An answer that is on its way knows nothing of what happened since it was asked for.
    outdateRequests()
    for (const subscription of this.subscriptions) this.subscribe(subscription)
  }

  isEntered(): boolean {
    return !!this.room
  }

  whenEntered(start: Subscription['start']): Off {
    const subscription: Subscription = { start }
    this.subscriptions.add(subscription)
    this.subscribe(subscription)
    return () => {
      this.subscriptions.delete(subscription)
      subscription.off?.()
    }
  }

  end(): void {
    this.hasEnded = true
    this.stopFollowing()
    this.room?.leave()
  }

  private subscribe(subscription: Subscription): void {
    subscription.off?.()
    subscription.off = this.room && subscription.start(this.room)
  }
}

const stays = new Map<string, Stay>()

export interface ProjectRoom extends Pick<TarselPushRoom, 'on'> {
  enter(): Promise<void>
  isEntered(): boolean
  /** Runs again for each new connection; its answer ends what it has begun. */
  whenEntered(start: Subscription['start']): Off
}

/**
 * The push room of a workspace for as long as the screen is open. Boards of one workspace that follow each other quickly
 * share their stay: the end of one page must not close the door behind the next.
 */
export function roomFor(name: string, screen: Screen): ProjectRoom {
  const stay = stays.get(name) ?? new Stay(name)
  stays.set(name, stay)
  stay.visitors++
  const leave = () => {
    if (--stay.visitors) return
    stays.delete(name)
    stay.end()
  }
  // The next page comes within the same task.
  screen.whenEnded(() => void nextTask().then(leave))
  const whenEntered: ProjectRoom['whenEntered'] = (start) => {
    const off = stay.whenEntered(start)
    return offMany([off, screen.whenEnded(off)])
  }
  return {
    enter: () => stay.enter(),
    isEntered: () => stay.isEntered(),
    whenEntered,
    on: (event, listener) => whenEntered((room) => room.on(event, listener)),
  }
}
