import { session } from '@/store/session'

/**
 * Sends requests one after the other, so that none overtakes the one before.
 *
 *     const inTurn = makeTurns()
 *     inTurn(() => save(changes)).then(close)
 */
export function makeTurns() {
  let last: Promise<unknown> = Promise.resolve()
  let { number } = session
  return <Answer>(send: () => Promise<Answer>): Promise<Answer> => {
    // A request of an ended session is never answered: those behind it go with it, and the next session begins anew.
    if (number !== session.number) last = Promise.resolve()
    number = session.number
    const sent = last.then(send)
    last = sent.catch(() => {})
    return sent
  }
}
