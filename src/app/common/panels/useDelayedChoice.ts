import { promiseTimeout } from '@vueuse/core'
import { onScopeDispose, shallowRef } from 'vue'
import { session } from '@/store'
import { Deferred } from '../deferred'

export type SaveState = 'init' | 'updating' | 'saved'

const DELAY = 1000

/**
 * A setting that is written a moment after it was chosen, or when its panel goes. Every choice is written, one after
 * the other; after a refusal the stored one shows again.
 */
export function useDelayedChoice<Value>(stored: () => Value, write: (value: Value) => Promise<unknown>) {
  const chosen = shallowRef<{ value: Value }>()
  const state = shallowRef<SaveState>('init')
  const { number } = session
  const left = new Deferred()
  let last: Promise<unknown> = Promise.resolve()
  onScopeDispose(left.settle)

  async function send(choice: { value: Value }, before: Promise<unknown>): Promise<void> {
    await Promise.race([promiseTimeout(DELAY), left.promise])
    await before
    if (session.number !== number) return
    const [{ status }] = await Promise.allSettled([write(choice.value)])
    if (chosen.value !== choice) return
    chosen.value = undefined
    state.value = status === 'fulfilled' ? 'saved' : 'init'
  }

  return {
    get state() {
      return state.value
    },
    get value() {
      return chosen.value ? chosen.value.value : stored()
    },
    set value(value) {
      chosen.value = { value }
      state.value = 'updating'
      last = send(chosen.value, last)
    },
  }
}
