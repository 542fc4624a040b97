import { computed, type WritableComputedRef } from 'vue'
import { unsaved } from '../text/composing/unsavedTexts'

/** What was typed in a form and not saved. Undefined while nothing is kept. */
export const keptInput = <Value>(name: string): WritableComputedRef<Value | undefined> =>
  computed({
    get: () => unsaved.get(name) as Value | undefined,
    set: (value) => (value === undefined ? unsaved.delete(name) : unsaved.set(name, value)),
  })
