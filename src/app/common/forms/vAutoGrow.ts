import type { ObjectDirective } from 'vue'

interface AutoGrowOptions {
  minWidth?: number
  maxWidth?: number
  /** Room behind the text. */
  comfortZone?: number
}

const measured = new WeakMap<HTMLInputElement, { text: string; minWidth: number }>()

function textWidth(input: HTMLInputElement): number {
  const { fontSize, fontFamily, fontWeight, letterSpacing } = getComputedStyle(input)
  const probe = document.createElement('span')
  Object.assign(probe.style, { fontSize, fontFamily, fontWeight, letterSpacing })
  Object.assign(probe.style, { position: 'absolute', visibility: 'hidden', whiteSpace: 'pre' })
  probe.textContent = input.value.replace(/\s/g, '\u00a0')
  input.after(probe)
  const width = probe.getBoundingClientRect().width
  probe.remove()
  return width
}

/** A text input as wide as its text: `<input v-auto-grow="{ minWidth: 150 }" v-model="title">`. */
export const vAutoGrow: ObjectDirective<HTMLInputElement, AutoGrowOptions | undefined> = {
  mounted(input, binding) {
    measured.set(input, { text: '', minWidth: binding.value?.minWidth ?? input.offsetWidth })
    grow(input, binding.value)
  },
  updated: (input, { value }) => grow(input, value),
}

function grow(input: HTMLInputElement, { maxWidth = 1000, comfortZone = 20 }: AutoGrowOptions = {}): void {
  const last = measured.get(input)!
  if (last.text === input.value) return
  last.text = input.value
  const width = Math.max(last.minWidth, textWidth(input) + comfortZone)
  input.style.width = `${Math.min(width, maxWidth)}px`
}
