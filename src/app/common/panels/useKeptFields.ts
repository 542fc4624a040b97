import { computed, reactive, type WritableComputedRef } from 'vue'
import { isEqual } from '@/store'
import type { Input } from '../text/composing/unsavedTexts'
import { changesToSave } from './changesToSave'
import { keptInput } from './keptInput'
import type { Edits } from './mergeEdits'

/**
 * Texts of a record that are typed in and then saved. What was not saved is there again when a form of that name next
 * shows: tell so with `KeptNotice`. A field in which nothing was typed follows the record, which `load` brings up to
 * date before a save.
 */
export function useKeptFields<Values extends Record<string, string>>(
  name: string,
  stored: () => Values,
  load: () => Promise<unknown>,
) {
  type Name = keyof Values & string
  type Kept = Edits<Values> & Input
  const kept = keptInput<Kept>(name)
  const isTyped = (field: Name) => !!kept.value && kept.value.edited[field] !== kept.value.original[field]

  return {
    field: <Field extends Name>(field: Field): WritableComputedRef<string> =>
      computed({
        get: () => (kept.value && isTyped(field) ? kept.value.edited : stored())[field],
        set(text) {
          const now = stored()
          kept.value ??= reactive({
            original: { ...now },
            edited: { ...now },
            get isTyped() {
              return !isEqual(this.edited, this.original)
            },
          }) as Kept
          const { original, edited } = kept.value
          if (!isTyped(field)) original[field] = now[field]
          edited[field] = text as Values[Field]
        },
      }),
    get isTyped() {
      return !!kept.value?.isTyped
    },
    discard: () => void (kept.value = undefined),
    /** What is typed while the server is asked stays for the next time. */
    async save(send: (changes: Partial<Values>) => Promise<unknown>): Promise<void> {
      if (!kept.value) return
      const { original, edited } = kept.value
      const [pressed, sent] = [{ ...edited }, { ...edited }]
      const names = Object.keys(edited) as Name[]
      const read = () => load().then(stored)
      const changes = await changesToSave({ original, edited: sent, read }, names)
      // Somebody else's text may have been chosen.
      for (const name of names) if (edited[name] === pressed[name]) edited[name] = sent[name]
      if (Object.keys(changes).length) await send(changes)
      Object.assign(original, changes)
    },
  }
}
