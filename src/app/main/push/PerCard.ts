import type { Card, Id } from '@/services/records'
import { session } from '@/store/session'

const QUIET = 100

interface Waiting {
  timer?: ReturnType<typeof setTimeout>
  callbacks: ((card: Card) => void)[]
}

/**
 * Does the same work for many cards, once per burst of calls for a card. The callbacks of all these calls run when it
 * is done; if it fails, they wait for the next burst.
 */
export class PerCard {
  private readonly waiting = new Map<Id, Waiting>()

  constructor(private readonly work: (card: Card, done: (card: Card) => void) => void) {}

  run(card: Card, callback?: (card: Card) => void): void {
    const waiting = this.waiting.get(card.id) ?? { callbacks: [] }
    this.waiting.set(card.id, waiting)
    if (callback) waiting.callbacks.push(callback)
    clearTimeout(waiting.timer)
    const work = session.guard(() => this.work(card, (done) => this.finish(card.id, done)))
    waiting.timer = setTimeout(work, QUIET)
  }

  private finish(id: Id, card: Card): void {
    const waiting = this.waiting.get(id)
    this.waiting.delete(id)
    for (const callback of waiting?.callbacks ?? []) callback(card)
  }
}
