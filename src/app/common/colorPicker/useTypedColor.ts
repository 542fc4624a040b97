import { ref, watch, type Ref } from 'vue'
import { hexColor, sameColor } from './colors'
import type { ColorPickerProps } from './pickerProps'

/** The text of a field in which a colour can be typed. It counts at once; what is none gives way on leaving the field. */
export function useTypedColor(
  current: () => string | null | undefined,
  choose: (color: string | null) => void,
  options: () => Pick<ColorPickerProps, 'allowEmpty' | 'showAlpha'>,
): { text: Ref<string>; type: (event: Event) => void; finish: () => void } {
  const text = ref('')
  const read = () => hexColor(text.value.trim(), options().showAlpha)
  const showCurrent = () => void (text.value = current() ?? '')
  // "#123" stays as it is: more may follow.
  watch(current, (color) => sameColor(read(), color) || showCurrent(), { immediate: true })

  return {
    text,
    type({ target }) {
      text.value = (target as HTMLInputElement).value
      const color = read()
      if (color && !sameColor(color, current())) choose(color)
    },
    finish() {
      if (!text.value.trim() && options().allowEmpty && current()) choose(null)
      else showCurrent()
    },
  }
}
