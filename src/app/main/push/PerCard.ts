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
    waiting.timer = setTimeout(
      session.guard(() => this.start(card, waiting)),
      QUIET,
    )
  }

  isDue({ id }: Card): boolean {
    return this.waiting.has(id)
  }

  /** Calls that come while the work is under way wait for the next one: this one knows nothing of them. */
  private start(card: Card, waiting: Waiting): void {
    const served = new Set(waiting.callbacks)
    waiting.timer = undefined
    this.work(card, (done) => {
      const due = waiting.callbacks.filter((callback) => served.has(callback))
      waiting.callbacks = waiting.callbacks.filter((callback) => !served.has(callback))
      if (!waiting.timer && !waiting.callbacks.length) this.waiting.delete(card.id)
      for (const callback of due) callback(done)
    })
  }
}
