type Ask = (signal: AbortSignal) => Promise<Response>

/** A read that has no answer yet by then may be lost; the next try has twice the time. */
const firstWait = 10_000
/** Enough to tell that somebody leaves a page because nothing comes. */
const noticeable = 2000

/** How to send each unanswered read anew, and since when it has been on its way. */
const unanswered = new Map<() => void, number>()

/**
 * Reads until the server answers or `end` comes. What a server has lost while it hung would never be answered, and each
 * such read holds one of the few connections that a browser has.
 */
export async function readAnew(ask: Ask, end: AbortSignal, wait = firstWait): Promise<Response> {
  const attempt = new AbortController()
  const renew = () => attempt.abort()
  const stop = () => attempt.abort(end.reason)
  end.addEventListener('abort', stop)
  const timer = setTimeout(renew, wait)
  unanswered.set(renew, Date.now())
  try {
    return await ask(attempt.signal)
  } catch (reason) {
    if (end.aborted || !attempt.signal.aborted) throw reason
    return await readAnew(ask, end, 2 * wait)
  } finally {
    clearTimeout(timer)
    end.removeEventListener('abort', stop)
    unanswered.delete(renew)
  }
}

/** Sends anew what has been on its way for a while. */
export function renewReads(): void {
  for (const [renew, since] of unanswered) if (Date.now() - since > noticeable) renew()
}
