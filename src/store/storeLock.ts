type Waiter = (...results: unknown[]) => void

/**
 * A record being written, which others wait for. The lock has left the store's table before those who wait run, so
 * any of them may lock the record again.
 */
export class StoreLock {
  released = false
  private waiters: Waiter[] = []
  private results?: unknown[]

  constructor(private readonly leaveTable: (lock: StoreLock) => void) {}

  /** Runs `waiter` at the release, or at once when it has been. */
  wait(waiter: Waiter): void {
    if (!this.released) this.waiters.push(waiter)
    else if (this.results) waiter(...this.results)
  }

  success(...results: unknown[]): void {
    this.release(results)
  }

  /** Nobody who waits will run. */
  error(): void {
    this.release()
  }

  /** Holds the lock while `fn` runs. A failure goes no further, and nobody who waits will run then. */
  wrap(fn: () => unknown): void {
    let result: unknown
    try {
      result = fn()
    } catch {
      return this.error()
    }
    this.success(result)
  }

  /** Two writers that share a lock both release it; only the first time counts. */
  private release(results?: unknown[]): void {
    if (this.released) return
    this.released = true
    this.results = results
    this.leaveTable(this)
    const { waiters } = this
    this.waiters = []
    if (results) for (const waiter of waiters) waiter(...results)
  }
}

/**
 * Which others shift, and by how much, when an item of an ordered list moves. `lower` and `upper` are inclusive;
 * without a current position the item enters the list, without a new one it leaves.
 */
export function computeMoveBounds(
  currentPosition: number | null | undefined,
  position: number | null | undefined,
): { shift: 1 | -1; lower: number; upper: number | null } {
  if (currentPosition == null) return { shift: 1, lower: position ?? 0, upper: null }
  if (position == null) return { shift: -1, lower: currentPosition, upper: null }
  if (position > currentPosition) return { shift: -1, lower: currentPosition + 1, upper: position }
  return { shift: 1, lower: position, upper: currentPosition - 1 }
}
