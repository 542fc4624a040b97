import { computed, type WritableComputedRef } from 'vue'
import { unsavedInputs } from '../text/composing/unsavedTexts'

/** What was typed in a form and not saved. Undefined while nothing is kept. */
export const keptInput = <Value>(name: string): WritableComputedRef<Value | undefined> =>
  computed({
    get: () => unsavedInputs.get(name) as Value | undefined,
    set: (value) => (value === undefined ? unsavedInputs.delete(name) : unsavedInputs.set(name, value)),
  })
