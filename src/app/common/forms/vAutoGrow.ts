/*
 * Fits a text input to its text by measuring that in a hidden span with the same font, then
 * setting an inline width. `mounted` has to come first: it stores the smallest width and the last
 * text, which `grow` reads at each update. New text is measured only when the component around the
 * input renders again.
 */
import type { ObjectDirective } from 'vue'

interface AutoGrowOptions {
  minWidth?: number
  maxWidth?: number
  /** Room behind the text. */
  comfortZone?: number
}

const measured = new WeakMap<HTMLInputElement, { text: string; minWidth: number }>()

/** The width at which the text just fits into the field. */
function fittingWidth(input: HTMLInputElement): number {
  const style = getComputedStyle(input)
  const probe = document.createElement('span')
  for (const name of ['fontSize', 'fontFamily', 'fontWeight', 'letterSpacing'] as const) {
    probe.style[name] = style[name]
  }
  // Without `pre`, blanks would collapse and the text could wrap, and it would measure too narrow.
  Object.assign(probe.style, { position: 'absolute', visibility: 'hidden', whiteSpace: 'pre' })
  probe.textContent = input.value
  input.after(probe)
  const { width } = probe.getBoundingClientRect()
  probe.remove()
  const padding = parseFloat(style.paddingLeft) + parseFloat(style.paddingRight)
  // Offset width less client width adds the borders, so the sum suits `border-box`.
  return width + padding + input.offsetWidth - input.clientWidth
}

/** A text input as wide as its text: `<input v-auto-grow="{ minWidth: 150 }" v-model="title">`. */
export const vAutoGrow: ObjectDirective<HTMLInputElement, AutoGrowOptions | undefined> = {
  mounted(input, { value }) {
    measured.set(input, { text: '', minWidth: value?.minWidth ?? input.offsetWidth })
    grow(input, value)
  },
  updated: (input, { value }) => grow(input, value),
}

function grow(input: HTMLInputElement, { maxWidth = 1000, comfortZone = 20 }: AutoGrowOptions = {}): void {
  const last = measured.get(input)!
  if (last.text === input.value) return
  last.text = input.value
  const width = Math.max(last.minWidth, fittingWidth(input) + comfortZone)
  // The maximum is applied last, so it wins over a larger minimum.
  input.style.width = `${Math.min(width, maxWidth)}px`
}
