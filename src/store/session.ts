import type { Off } from './emitter'

/**
 * The time between two sign-ins. What was begun in one session (requests, timers, database writes) must not
 * reach the next one, which may belong to another person on the same device.
 */
class Session {
  /** Rises with every end, so that late answers can tell that they are late. */
  number = 0
  private readonly endings: (() => void | Promise<void>)[] = []

  /** Runs `step` at every sign-out; steps run one after another, in the order of their registration. */
  onEnd(step: () => void | Promise<void>): Off {
    this.endings.push(step)
    return () => {
      const index = this.endings.indexOf(step)
      if (index >= 0) this.endings.splice(index, 1)
    }
  }

  /** `fn`, doing nothing once the session in which it was guarded has ended. */
  guard<Args extends unknown[]>(fn: (...args: Args) => void): (...args: Args) => void {
    const { number } = this
    return (...args) => {
      if (number === this.number) fn(...args)
    }
  }

  /** `promise`, which never settles once the session in which this was asked has ended. */
  during<T>(promise: Promise<T>): Promise<T> {
    return new Promise((resolve, reject) => void promise.then(this.guard(resolve), this.guard(reject)))
  }

  async end(): Promise<void> {
    this.number++
    for (const step of [...this.endings]) {
      try {
        await step()
      } catch (error) {
        // One failing step must not keep the next person from a clean start.
        console.error(error)
      }
    }
  }
}

export const session = new Session()
