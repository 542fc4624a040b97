import { markRaw, onScopeDispose, reactive } from 'vue'
import type { Input } from '../text/composing/unsavedTexts'
import { keptInput } from './keptInput'

interface Edit<Copy> extends Input {
  copy: Copy
  /** The copy as it began. */
  original: string
  /** The copies whose save has failed. They may have arrived all the same. */
  tried: Copy[]
  isSaving: boolean
}

export type SaveCopy<Copy> = (copy: Copy, original: Copy, tried: readonly Copy[]) => Promise<unknown>

export interface EditedCopy<Copy> {
  /** None while the list shows. */
  readonly copy: Copy | undefined
  readonly isSaving: boolean
  /** The copy was left here on an earlier visit: tell so with `KeptNotice`. */
  readonly isKept: boolean
  edit(record: Copy): void
  cancel(): void
  /** Ends the editing once the server has agreed. The write reports a refusal itself; the copy stays then. */
  save(write: SaveCopy<Copy>): void
}

/**
 * The record that a panel's form works on, as a deep copy. One that was changed and neither saved nor given up is
 * there again when a form of that name next shows.
 */
export function useEditedCopy<Copy extends object>(name: string): EditedCopy<Copy> {
  const current = keptInput<Edit<Copy>>(name)
  const kept = current.value

  onScopeDispose(() => {
    if (!current.value?.isTyped) current.value = undefined
  })

  return {
    get copy() {
      return current.value?.copy
    },
    get isSaving() {
      return !!current.value?.isSaving
    },
    get isKept() {
      return !!kept && current.value === kept
    },
    edit(record) {
      const original = JSON.stringify(record)
      current.value = reactive({
        copy: JSON.parse(original) as Copy,
        original,
        tried: markRaw([]),
        isSaving: false,
        get isTyped() {
          return JSON.stringify(this.copy) !== original
        },
      }) as Edit<Copy>
    },
    cancel() {
      current.value = undefined
    },
    save(write) {
      const edit = current.value
      if (!edit || edit.isSaving) return
      edit.isSaving = true
      // Stores may take over what a write is given, and must get nothing reactive.
      const copy = JSON.parse(JSON.stringify(edit.copy)) as Copy
      write(copy, JSON.parse(edit.original) as Copy, edit.tried).then(
        () => {
          if (current.value === edit) current.value = undefined
        },
        () => {
          edit.isSaving = false
          edit.tried.push(copy)
        },
      )
    },
  }
}
