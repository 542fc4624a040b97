/** A failed request leaves things as they are until the next event or reload; other faults are ours. */
export function attempt(loading: Promise<unknown>): void {
  loading.catch((failure: object) => {
    if (!('status' in failure)) throw failure
  })
}
