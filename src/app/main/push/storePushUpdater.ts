import { services } from '@/app/registry'
import type { TarselPushRoom } from '@/services/push/room'
import { cardEvents } from './cardEvents'
import { groupEvents } from './groupEvents'
import { projectEvents } from './projectEvents'
import { Refreshes, type PushScreen } from './refreshes'

declare module '@/app/registry' {
  interface Services {
    storePushUpdater: StorePushUpdater
  }
}

/** Keeps the stores in step with what other people do in an open workspace. */
export class StorePushUpdater {
  private lastWrite = 0

  constructor() {
    services.cardStore.on('unlocked', () => (this.lastWrite = Date.now()))
  }

  /** Until the room is left. */
  listen(room: Pick<TarselPushRoom, 'on'>, screen: PushScreen): void {
    const refreshes = new Refreshes(screen.project, (time) => this.lastWrite >= time)
    const handlers = {
      ...cardEvents(refreshes),
      ...groupEvents(refreshes, screen.project),
      ...projectEvents(refreshes, screen),
    }
    for (const [event, handle] of Object.entries(handlers)) room.on(event, handle)
  }
}
