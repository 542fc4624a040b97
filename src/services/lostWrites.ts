/** When the first question goes after a write. */
const firstWait = 1000

/** A small request to the server. Any answer will do, also a refusal. */
class Question {
  readonly since = Date.now()
  answeredAt?: number
  isSilent = true
  private readonly attempt = new AbortController()

  constructor(url: string) {
    const { signal } = this.attempt
    fetch(url, { method: 'HEAD', mode: 'no-cors', credentials: 'omit', cache: 'no-store', signal })
      .then(() => (this.answeredAt = Date.now()))
      .catch(() => {})
      .finally(() => (this.isSilent = false))
  }

  drop(): void {
    this.attempt.abort()
  }
}

/** Writes that have no answer yet, and since when each has been on its way. */
const unanswered = new Map<AbortController, number>()
let latest: Question | undefined
/**
 * The first one without an answer when the next was sent. A browser has few connections: those after it may not even
 * have left, and are dropped.
 */
let overdue: Question | undefined
/** When the last one without an answer was sent. */
let downAt = 0
/** Since when each question has been answered in time. */
let backAt: number | undefined
let timer: ReturnType<typeof setTimeout> | undefined

/** Writes once. Fails when `end` comes, or when the network has swallowed the write. */
export async function writeOnce<Answer>(
  send: (signal: AbortSignal) => Promise<Answer>,
  url: string,
  end: AbortSignal,
): Promise<Answer> {
  const attempt = new AbortController()
  const stop = () => attempt.abort(end.reason)
  end.addEventListener('abort', stop)
  unanswered.set(attempt, Date.now())
  // Nothing has this address, so the answer costs the server no work.
  timer ??= setTimeout(look, firstWait, url.replace(/\/api\/.*/, '/api/'))
  try {
    return await send(attempt.signal)
  } finally {
    end.removeEventListener('abort', stop)
    unanswered.delete(attempt)
    if (!unanswered.size) rest()
  }
}

/**
 * Network back after an outage, then it delivers late what it has held up, or has swallowed it for good. It has when a
 * question stays silent though later ones are answered: a slow server answers all. Even then a write from the outage
 * may wait twice as long again: one given up while it is only held up still arrives, and would be made twice.
 */
function look(url: string): void {
  const now = Date.now()
  if (latest?.answeredAt) backAt ??= latest.answeredAt
  else if (latest) {
    downAt = latest.since
    backAt = undefined
    if (overdue?.isSilent) latest.drop()
    else overdue = latest
  }
  latest = new Question(url)
  if (overdue?.isSilent && backAt) {
    for (const [attempt, since] of unanswered)
      if (since < downAt && now - backAt >= 2 * (backAt - since)) attempt.abort()
  }
  // The longer nothing new has been written, the rarer.
  const pause = (now - Math.max(...unanswered.values())) / 4
  timer = setTimeout(look, Math.max(firstWait, pause), url)
}

function rest(): void {
  clearTimeout(timer)
  latest?.drop()
  overdue?.drop()
  timer = latest = overdue = backAt = undefined
}
