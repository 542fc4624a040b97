import { refAutoReset } from '@vueuse/core'
import { computed, nextTick, onBeforeUnmount, reactive, ref, watch, type Ref } from 'vue'
import { useScreen } from '@/app/screen'
import { UUIDGenerator } from '../../browser/UUIDGenerator'
import { applyOptions, defaultOptions, type ComposerChanges } from './composerOptions'
import { isOnlyCopy, markRefused, returnText, unsavedTexts } from './unsavedTexts'
import { usePressOutside } from './usePressOutside'

declare module '@/app/screen' {
  interface ScreenEvents {
    'textComposer.hidden': []
    /** Sent down by a screen that is about to close. */
    saveDraft: []
    /** Sent down when all that is being written there is about to be lost. Each composer adds its text. */
    collectTexts: [texts: string[]]
    /** Sent down with the name of a composer whose draft has become useless. */
    draftDiscarded: [uuid: string]
  }
}

export interface ComposerProps {
  options?: ComposerChanges
  initValue?: string | null
  draftValue?: string | null
}

type Field = HTMLInputElement | HTMLTextAreaElement

/** The cursor in a text whose field went while somebody was writing there. The field that takes its place goes on with it. */
let left: { uuid: string; text: string; cursor: [start: number, end: number] } | undefined

/** A host may say nothing when its save fails. After this many milliseconds, the text can be saved again. */
const patience = 3000

/** The text of an inline editor, and when it is saved, given up and reset. */
export function useTextComposer(
  props: ComposerProps,
  isOpen: Ref<boolean>,
  element: Ref<HTMLElement | null>,
  field: Ref<Field | null>,
) {
  const screen = useScreen()
  const options = reactive(defaultOptions(UUIDGenerator.uuid4()))
  watch(
    () => ({ ...props.options }),
    (changes) => applyOptions(options, changes),
    { immediate: true },
  )

  const text = ref('')
  /** The text is the user's own, and no longer the initial one. */
  const isTyped = ref(false)
  /** The text of a save that has not come to its end. */
  const saving = refAutoReset<string | undefined>(undefined, patience)

  function reset(fallback?: string): void {
    const typed = unsavedTexts.get(options.uuid) || props.draftValue
    isTyped.value = Boolean(typed)
    text.value = typed || fallback || props.initValue || ''
  }

  function resetWithoutDrafts(): void {
    isTyped.value = false
    text.value = props.initValue ?? ''
  }

  function edit(value: string): void {
    isTyped.value = true
    saving.value = undefined
    text.value = value
    unsavedTexts.set(options.uuid, value)
  }

  function dropDraft(then?: () => void): void {
    unsavedTexts.delete(options.uuid)
    if (options.saveDraft) options.saveDraft(null, then)
    else then?.()
  }

  /** A text of the user's own is for going on with, any other one for replacing. */
  function focus(): void {
    field.value?.focus()
    if (left?.uuid === options.uuid && left.text === text.value)
      field.value?.setSelectionRange(...left.cursor)
    else if (options.selectOnFocus && !isTyped.value) field.value?.select()
    left = undefined
  }

  function close(): void {
    isOpen.value = false
    screen.emit('textComposer.hidden')
  }

  function save(event?: Event): void {
    const saved = text.value
    if ((!options.emptyInput && !saved.trim()) || saving.value === saved) return
    saving.value = saved
    const { uuid } = options
    let isDone = false

    const done = (mustHide?: boolean, newText?: string) => {
      isDone = true
      saving.value = undefined
      if (unsavedTexts.get(uuid) === saved) unsavedTexts.delete(uuid)
      options.saveDraft?.(null)
      const typedSince = text.value !== saved
      if (!typedSince) {
        isTyped.value = false
        text.value = newText ?? saved
      }
      if (options.hideOn.save || mustHide) close()
      else void nextTick(focus)
      if (options.resetOn.save && !typedSince) resetWithoutDrafts()
    }
    const refused = (returned = saved, letGo?: () => void) => {
      saving.value = undefined
      // Until it is done, the field still holds the text.
      if (isDone) returnText(uuid, returned, options.inputType === 'input' ? ' ' : undefined)
      markRefused(uuid, letGo)
    }
    options.saveChange(event, saved, done, refused)
  }

  function cancel(event?: Event, keep = true): void {
    options.cancelChange(event, () => {
      if (keep) options.saveDraft?.(text.value)
      if (options.hideOn.cancel) close()
      else field.value?.blur()
      if (options.resetOn.cancel && !options.saveDraft) reset()
    })
  }

  /** Gives the text up for good. */
  function discard(event: Event): void {
    cancel(event, false)
    dropDraft(resetWithoutDrafts)
  }

  /** What a key asks for. The browser must hear at once that it is handled; the rest waits for the next update. */
  function actionOf({ key, shiftKey, ctrlKey }: KeyboardEvent): ((event: Event) => void) | undefined {
    const { saveOn, cancelOn } = options
    if (key === 'Escape' && cancelOn.escape) {
      // What the server has refused is given up by the cancel button alone.
      if (options.resetOn.cancel && !isOnlyCopy(options.uuid)) unsavedTexts.delete(options.uuid)
      return cancel
    }
    if (key === 'Tab' && !ctrlKey) return cancelOn.tab ? cancel : saveOn.tab ? save : undefined
    if (key === 'Enter' && (shiftKey ? saveOn.shiftEnter : saveOn.enter)) return save
  }

  function pressKey(event: KeyboardEvent): void {
    // While a word is being composed, its keys belong to the keyboard. Safari tells by the code alone.
    const isComposing = event.isComposing || event.keyCode === 229
    const action = isComposing ? undefined : actionOf(event)
    if (action) event.preventDefault()
    const before = text.value
    screen.nextUpdate(() => (action ? action(event) : options.onEdit?.(event, before)))
  }

  usePressOutside(element, isOpen, (event) => {
    const { saveOn, cancelOn } = options
    const saves = element.value && saveOn.clickElArray?.(element.value)
    if (saves?.some((one) => event.composedPath().includes(one)) || saveOn.clickOutside) {
      screen.nextUpdate(() => save(event))
    } else if (cancelOn.clickOutside) screen.nextUpdate(() => cancel(event))
  })

  reset()
  watch(
    isOpen,
    (open) => {
      if (!open) return field.value?.blur()
      reset(text.value)
      saving.value = undefined
      void nextTick(focus)
    },
    { immediate: true },
  )
  watch(
    () => props.initValue,
    (value) => {
      if (value == null || isTyped.value || (isOpen.value && !options.watchingInitValue)) return
      reset()
      if (field.value === document.activeElement) void nextTick(focus)
    },
  )
  // Another name is another text, and one that could not be saved comes back.
  watch([() => options.uuid, () => unsavedTexts.get(options.uuid)], ([uuid, typed], [formerUuid]) => {
    if (uuid !== formerUuid || (typed && typed !== text.value)) reset()
  })

  screen.on('saveDraft', () => screen.nextUpdate(() => options.saveDraft?.(text.value)))
  screen.on('collectTexts', (texts) => {
    if (isOpen.value && isTyped.value) texts.push(text.value)
  })
  screen.on('draftDiscarded', (uuid) => {
    if (uuid === options.uuid && options.saveDraft) dropDraft(resetWithoutDrafts)
  })
  onBeforeUnmount(() => {
    if (isOpen.value) {
      const { selectionStart, selectionEnd } = field.value!
      left = { uuid: options.uuid, text: text.value, cursor: [selectionStart!, selectionEnd!] }
      options.saveDraft?.(text.value)
    }
    // Nobody else knows a name that was made up here.
    if (!props.options?.uuid) unsavedTexts.delete(options.uuid)
  })

  const isSaving = computed(() => saving.value !== undefined)
  /** In a closed field, a text that waits for the next opening would pass for the saved one. */
  const shownText = computed(() => {
    const waits = !isOpen.value && isTyped.value && options.resetOn.cancel && !options.saveDraft
    return waits ? (props.initValue ?? text.value) : text.value
  })

  return { options, text: shownText, isSaving, edit, save, discard, pressKey }
}
