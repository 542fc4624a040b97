export interface Latest {
  /** Settles as the request does, unless a newer one was made meanwhile: then it never does. */
  <T>(request: PromiseLike<T>): Promise<T>
  /** No request made so far may answer. */
  cancel(): void
}

/**
 * Lets only the newest of several overlapping requests answer.
 *
 *     const newest = latest()
 *     results.value = await newest(search(text))
 */
export function latest(): Latest {
  let count = 0
  const guard = <T>(request: PromiseLike<T>) => {
    const number = ++count
    return new Promise<T>((resolve) => {
      const answer = () => number === count && resolve(request)
      request.then(answer, answer)
    })
  }
  return Object.assign(guard, { cancel: () => void count++ })
}
