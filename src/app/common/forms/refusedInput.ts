import { keptInput } from '../panels/keptInput'
import type { Input } from '../text/composing/unsavedTexts'

/** For a field that is gone before the server has answered: it begins with what was refused when it comes again. */
export function refusedInput<Value>(name: string) {
  const refused = keptInput<Input & { sent: Value }>(`refused:${name}`)
  return {
    get value() {
      return refused.value?.sent
    },
    discard: () => void (refused.value = undefined),
    /** A promise that is rejected or answers false tells of a refusal. */
    keepUnlessTaken(sent: Value, result: unknown): void {
      const keep = () => (refused.value = { sent, isTyped: true })
      refused.value = undefined
      if (result instanceof Promise) result.then((outcome) => outcome === false && keep(), keep)
    },
  }
}
