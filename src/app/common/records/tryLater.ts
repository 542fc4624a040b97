import { services } from '@/app/registry'
import { isPassing, session, type LoadFailure, type Off } from '@/store'
import { appEvents } from '../appEvents'

const pause = 10_000

/**
 * Runs `step` once, when it may get what a request could not: after a while, or as soon as the connection is back. What
 * was refused is so until something changes: there, it waits for the connection alone.
 */
export function tryLater(step: () => void, isRefused = false): Off {
  const next = session.guard(step)
  const run = () => {
    if (services.connectivity.offline) return
    off()
    next()
  }
  const timer = isRefused ? undefined : setTimeout(run, pause)
  const stopListening = appEvents.on('connectivityChanged', run)
  const off = () => {
    clearTimeout(timer)
    stopListening()
  }
  return off
}

/** For what screens find in the stores. Settles after the first try; what that has missed comes later. */
export const keepTrying = (load: () => Promise<unknown>): Promise<void> =>
  load().then(
    () => {},
    (failure: LoadFailure) => {
      // A mistake of the application's own has no status.
      if ('status' in failure && isPassing(failure)) tryLater(() => void keepTrying(load))
    },
  )
