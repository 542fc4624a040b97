import { computed, shallowReactive, type WritableComputedRef } from 'vue'
import { session } from '@/store'

/** What was typed in a panel and not saved, by the name of its form. It outlives the panel and its dialog. */
const kept = shallowReactive(new Map<string, unknown>())

session.onEnd(() => kept.clear())

/** Undefined while nothing is kept. */
export const keptInput = <Value>(name: string): WritableComputedRef<Value | undefined> =>
  computed({
    get: () => kept.get(name) as Value | undefined,
    set: (value) => (value === undefined ? kept.delete(name) : kept.set(name, value)),
  })
