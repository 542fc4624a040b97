import { shallowReactive, watch } from 'vue'
import { services } from '@/app/registry'
import type { SaveState } from './useDelayedChoice'

export interface Saving {
  state: SaveState
  /** A save runs, or there is no connection for one. */
  readonly isBlocked: boolean
  /** The write reports a refusal itself; the form can be sent again then. */
  run<Result>(write: () => Promise<Result>, done?: (result: Result) => void): void
}

/**
 * How far the sending of a form has come, for its button and its `SaveMark`. The form's reactive values no longer
 * count as saved once they change.
 */
export function useSaving(values?: object): Saving {
  const saving: Saving = shallowReactive({
    state: 'init',
    get isBlocked() {
      return saving.state === 'updating' || services.connectivity.offline
    },
    run(write, done) {
      if (saving.state === 'updating') return
      saving.state = 'updating'
      write().then(
        (result) => {
          saving.state = 'saved'
          done?.(result)
        },
        () => (saving.state = 'init'),
      )
    },
  })
  if (values) watch(values, () => saving.state === 'saved' && (saving.state = 'init'))
  return saving
}
