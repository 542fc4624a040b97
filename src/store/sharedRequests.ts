let news = 0

/** Something has changed on the server: whoever asks from now on needs a later answer than those on their way. */
export function outdateRequests(): void {
  news++
}

/** Rises with all that outdates requests. */
export const countNews = (): number => news

interface Request<Answer> {
  answer: Promise<Answer>
  /** How much news there had been when it was sent; missing while it waits for its turn. */
  news?: number
}

/**
 * Requests that all who ask the same share. One that is outdated is followed by a single new one, so that the last
 * answer to arrive is the newest.
 */
export class SharedRequests<Answer> {
  private readonly requests = new Map<string, Request<Answer>>()

  ask(signature: string, send: () => Promise<Answer>): Promise<Answer> {
    const last = this.requests.get(signature)
    if (last && (last.news ?? news) === news) return last.answer
    const request: Partial<Request<Answer>> = {}
    const start = () => {
      request.news = news
      return send()
    }
    const answer = (last ? last.answer.then(start, start) : start()).finally(() => {
      if (this.requests.get(signature) === request) this.requests.delete(signature)
    })
    this.requests.set(signature, Object.assign(request, { answer }))
    return answer
  }

  /** The answers that are still to come. */
  pending(): Promise<Answer>[] {
    return Array.from(this.requests.values(), ({ answer }) => answer)
  }
}
