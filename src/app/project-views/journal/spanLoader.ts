import { clockError } from '@/app/common/records/listSince'
import type { Span } from '../modes/daySpan'

/** What must be fetched for the loaded span to hold `wanted` and stay unbroken. */
function missing(wanted: Span, loaded?: Span): Span | undefined {
  if (!loaded) return wanted
  const [isEarlier, isLater] = [wanted.start < loaded.start, wanted.end > loaded.end]
  if (!isEarlier && !isLater) return undefined
  return { start: isEarlier ? wanted.start : loaded.end, end: isLater ? wanted.end : loaded.start }
}

/**
 * Answers a function that fetches those parts of a span that it hasn't fetched before. Calls wait for each other: what
 * is missing is known only once the call before has succeeded or failed.
 */
export function spanLoader(fetch: (span: Span) => Promise<unknown>): (wanted: Span) => Promise<void> {
  let loaded: Span | undefined
  let queue: Promise<unknown> = Promise.resolve()

  async function load(wanted: Span): Promise<void> {
    const span = missing(wanted, loaded)
    if (!span) return
    // What happens from here on is still missing.
    const now = Date.now() / 1000 - clockError
    await fetch(span)
    const { start, end } = loaded ?? span
    loaded = { start: Math.min(start, span.start), end: Math.min(Math.max(end, span.end), now) }
  }

  return (wanted) => {
    const turn = queue.then(() => load(wanted))
    queue = turn.catch(() => {})
    return turn
  }
}
