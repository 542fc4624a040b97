import { services } from '@/app/registry'
import type { Card, CardGroup, Id, Project } from '@/services/records'
import { session, silently } from '@/store'
import { PerCard } from './PerCard'
import { SecondLook } from './SecondLook'

/** The board page that shows a workspace. */
export interface PushScreen {
  readonly project: Project
  readonly isOpen: () => boolean
  nextUpdate(update: () => void): void
  whenEnded(step: () => void): void
}

const QUIET = 100

/** What many events of a room lead to, each at most once per burst. */
export class Refreshes {
  private readonly cards = new PerCard((card, done) => {
    const { cardStore } = services
    const load = async () => done(await cardStore.loader().get.load(card.id))
    cardStore.unlocked(card, () => void silently(load))
  })
  private readonly streams = new PerCard((card, done) => {
    void silently(async () => {
      await services.activityStore.loader().loadAllForCard(card)
      done(card)
    })
  })
  private readonly checks = new PerCard((card, done) => {
    services.boardContext.refreshFilterAfterCardChange(card)
    done(card)
  })
  readonly secondLook: SecondLook
  private filterTimer?: ReturnType<typeof setTimeout>

  constructor(project: Project) {
    this.secondLook = new SecondLook(project)
  }

  /** Whether others have changed something of the card that isn't here yet. */
  isDue(card: Card): boolean {
    return this.cards.isDue(card) || this.streams.isDue(card)
  }

  /** Fetches a card again, as soon as this device isn't writing it. */
  refreshCard(card: Card, callback?: (card: Card) => void): void {
    this.cards.run(card, (fresh) => {
      callback?.(fresh)
      this.checkFilter(fresh)
    })
  }

  reloadStream(card: Card): void {
    this.streams.run(card)
    this.checkFilter(card)
  }

  checkFilter(card: Card): void {
    this.checks.run(card)
  }

  refreshFilter(): void {
    clearTimeout(this.filterTimer)
    this.filterTimer = setTimeout(
      session.guard(() => services.boardContext.refreshFilter()),
      QUIET,
    )
  }

  /** Fetches a group through the card of an event. */
  loadGroup(card: Card, id: Id, callback: (group: CardGroup) => void): void {
    void silently(async () => {
      callback(await services.cardGroupStore.loader().loadByCard(card, id))
      this.refreshFilter()
    })
  }
}
