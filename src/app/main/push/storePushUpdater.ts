import type { TarselPushRoom } from '@/services/push/room'
import { outdateRequests } from '@/store'
import { cardEvents } from './cardEvents'
import { firstId } from './eventData'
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
  /** Until the room is left. */
  listen(room: Pick<TarselPushRoom, 'on'>, screen: PushScreen): void {
    const refreshes = new Refreshes(screen.project)
    const { secondLook } = refreshes
    screen.whenEnded(() => secondLook.end())
    const ofCards = cardEvents(refreshes)
    const handlers = {
      ...ofCards,
      ...groupEvents(refreshes, screen.project),
      ...projectEvents(refreshes, screen),
    }
    for (const [event, handle] of Object.entries(handlers)) {
      room.on(event, (data) => {
        outdateRequests()
        secondLook.hearNews()
        const cardId = event in ofCards ? firstId(data) : undefined
        if (cardId !== undefined) secondLook.note([cardId])
        handle(data)
      })
    }
  }
}
