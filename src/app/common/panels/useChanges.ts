import { computed, shallowRef } from 'vue'
import { live } from '@/app/live'
import { makeTurns } from '../records/makeTurns'

/**
 * Settings of a record that show as soon as they are chosen, and go back when the server refuses them. They are sent
 * one after the other, so that none overtakes the one before.
 */
export function useChanges<R extends object>(
  record: () => R,
  send: (changes: Partial<R>) => Promise<unknown>,
) {
  const pending = shallowRef<Partial<R>[]>([])
  const inTurn = makeTurns()
  const shown = computed(() => Object.assign({}, live(record()), ...pending.value) as R)

  function write(changes: Partial<R>, done?: () => void): void {
    pending.value = [...pending.value, changes]
    const settle = () => (pending.value = pending.value.filter((other) => other !== changes))
    inTurn(() => send(changes)).then(() => {
      settle()
      done?.()
    }, settle)
  }
  return { shown, write }
}
