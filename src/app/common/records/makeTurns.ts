import { session } from '@/store/session'

/**
 * Sends requests one after the other, so that none overtakes the one before.
 *
 *     const inTurn = makeTurns()
 *     inTurn(() => save(changes)).then(close)
 */
export function makeTurns() {
  let last: Promise<unknown> = Promise.resolve()
  return <Answer>(send: () => Promise<Answer>): Promise<Answer> => {
    const { number } = session
    const sent = last.then(() => {
      if (session.number !== number) throw new Error('The session has ended')
      return send()
    })
    last = sent.catch(() => {})
    return sent
  }
}
