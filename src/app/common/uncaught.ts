import type { Plugin } from 'vue'

const excused = new WeakSet<object>()

function overlook(event: PromiseRejectionEvent): void {
  if (excused.has(event.reason as object)) event.preventDefault()
}

let listening: ReturnType<typeof setTimeout> | undefined

/**
 * What the user has chosen or has been told (a dismissed dialog, a refusal) is no error when nobody handles it. Heard
 * before other listeners, so that they can tell, and only now, so that tools which watch for real errors are not kept
 * from their work.
 */
export function excuse(reason: Error): void {
  excused.add(reason)
  globalThis.addEventListener?.('unhandledrejection', overlook, true)
  clearTimeout(listening)
  const stop = () => globalThis.removeEventListener?.('unhandledrejection', overlook, true)
  // A busy page may hear of the rejection late, and come to a timer that is due before it.
  listening = setTimeout(() => (listening = setTimeout(stop)), 2000)
}

/** Vue catches what handlers and drawing throw, or return as a rejected promise. Unless excused, it counts as uncaught. */
export const reportUncaught: Plugin = (app) => {
  app.config.errorHandler = (error) => {
    if (!excused.has(error as object)) reportError(error)
  }
}
