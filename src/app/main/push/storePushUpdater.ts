import { Injectable } from '@/app/registry'
import type { TarselPushRoom } from '@/services/push/room'
import type { Card } from '@/services/records'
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
export class StorePushUpdater extends Injectable('boardContext', 'pushService') {
  private refreshes?: Refreshes

  /** An open board keeps its own cards up to date, as long as it hears of them. */
  follows({ project_id }: Card): boolean {
    const { boardContext } = this
    return (
      boardContext.isActiveProject(project_id) && boardContext.top().complete && !this.pushService.isBroken
    )
  }

  /** Whether the store has the card as the server has it, so that nobody need ask before replacing something of it. */
  isUpToDate(card: Card): boolean {
    // What a link shows may come from elsewhere.
    return !card.is_link && this.follows(card) && !this.refreshes?.isDue(card)
  }

  /** Until the room is left. */
  listen(room: Pick<TarselPushRoom, 'on'>, screen: PushScreen): void {
    const refreshes = (this.refreshes = new Refreshes(screen.project))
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
