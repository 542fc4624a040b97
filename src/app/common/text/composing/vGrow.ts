import type { ObjectDirective } from 'vue'

type Field = HTMLInputElement | HTMLTextAreaElement

const observers = new WeakMap<Field, ResizeObserver>()

function fit(field: Field): void {
  // At its greatest height and still too small. Measuring would lay all of a long text out again.
  if (field.scrollHeight > field.clientHeight && parseFloat(field.style.height) > field.offsetHeight + 1)
    return
  const around = field.parentElement
  // Else the page would shrink with the field for a moment, and scroll.
  if (around) around.style.minHeight = `${around.offsetHeight}px`
  field.style.height = 'auto'
  field.style.height = `${field.scrollHeight + field.offsetHeight - field.clientHeight}px`
  if (around) around.style.minHeight = ''
}

function start(field: Field): void {
  if (observers.has(field)) return
  fit(field)
  let width = field.clientWidth
  // Lines break elsewhere when the field becomes visible and when the window changes.
  const observer = new ResizeObserver(() => {
    if (width !== field.clientWidth) requestAnimationFrame(() => observers.has(field) && fit(field))
    width = field.clientWidth
  })
  observer.observe(field)
  observers.set(field, observer)
}

function stop(field: Field): void {
  if (!observers.has(field)) return
  observers.get(field)?.disconnect()
  observers.delete(field)
  field.style.height = ''
}

/** A text area as high as its text, never lower than its rows: `<textarea v-grow>`, or `v-grow="isOpen"`. */
export const vGrow: ObjectDirective<Field, boolean | undefined> = {
  mounted(field, { value = true }) {
    if (value) start(field)
  },
  updated(field, { value = true }) {
    if (!value) return stop(field)
    start(field)
    fit(field)
  },
  unmounted: stop,
}
