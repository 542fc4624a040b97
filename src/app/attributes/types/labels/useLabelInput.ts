/*
 * Holds the state behind a text box with suggestions. The typed text and the selected row are kept
 * apart, and `text` is worked out from both, so stepping through the list never loses what was
 * typed.
 */
import { computed, shallowRef } from 'vue'
import type { FieldProps } from '../../fieldComponents'

export type Label = [text: string, color?: string | null]

/** The text of a new label, and the labels of other cards that it matches. */
export function useLabelInput(props: FieldProps<Label[]>) {
  const typed = shallowRef('')
  const offered = shallowRef<Label[]>([])
  const isOpen = shallowRef(false)
  /** The suggestion that the arrow keys have reached; -1 is the typed text. */
  const selectedIndex = shallowRef(-1)

  const suggestions = computed(() => {
    const wanted = typed.value.trim().toLowerCase()
    const isHeld = (text: string) => props.value?.some(([held]) => held === text)
    return isOpen.value
      ? offered.value.filter(([text]) => !isHeld(text) && text.toLowerCase().includes(wanted))
      : []
  })

  // At -1 no suggestion is found and the typed text shows. Writing goes back to -1, or the
  // selected suggestion would hide the new text.
  const text = computed({
    get: () => suggestions.value[selectedIndex.value]?.[0] ?? typed.value,
    set(text) {
      typed.value = text
      selectedIndex.value = -1
    },
  })

  // Asks for the choices once per opening, so `step` may call it on every key.
  function open(): void {
    if (isOpen.value) return
    isOpen.value = true
    props.attributeGroup.getAttributeChoices(
      props.obj,
      props.attribute,
      (all) => (offered.value = all as Label[]),
    )
  }

  function close(): void {
    isOpen.value = false
    selectedIndex.value = -1
  }

  // Stays between -1 and the last suggestion: with three of them, a step down from 2 stays at 2.
  function step(by: 1 | -1): void {
    open()
    selectedIndex.value = Math.max(-1, Math.min(suggestions.value.length - 1, selectedIndex.value + by))
  }

  return { text, suggestions, selectedIndex, open, close, step }
}
