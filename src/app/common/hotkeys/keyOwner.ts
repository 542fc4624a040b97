import type { Off } from '@/store/emitter'
import { layers, type Layer } from '../layers/stack'

export interface KeyListener {
  /** An element of the layer that listens; none for the page. */
  host?: Element
  /** Hears also what is pressed in the layers above. */
  everywhere?: boolean
  /** Answers whether it took the key. */
  hear(event: KeyboardEvent): boolean
}

/** The newest first. */
let listeners: KeyListener[] = []

/** A drop that leaves the focus where it is, as a hover card does, lets the keys pass. */
const keepsKeys = ({ modal, element, openers }: Layer, { target }: Event): boolean =>
  modal ||
  (target === document.body ? openers.length > 0 : target instanceof Node && element.contains(target))

/** Who may hear a key, in order: layer by layer from the top, down to one that keeps the keys to itself. */
function audience(event: KeyboardEvent): KeyListener[] {
  const found: KeyListener[] = []
  for (const layer of layers.toReversed()) {
    found.push(...listeners.filter(({ host }) => host && layer.element.contains(host)))
    if (keepsKeys(layer, event)) return [...found, ...listeners.filter(({ everywhere }) => everywhere)]
  }
  return [...found, ...listeners.filter(({ host }) => !host)]
}

/** The focused element has had its turn by now, and says by `preventDefault` that it used the key. */
function dispatch(event: KeyboardEvent): void {
  // Filling in a form, browsers send key events without a key.
  if (event.defaultPrevented || event.isComposing || !event.key) return
  audience(event).some((listener) => listener.hear(event))
}

/** The one way to keys that the focused element does not use. Each key goes to one listener at most. */
export function listenToKeys(listener: KeyListener): Off {
  listeners = [listener, ...listeners]
  window.addEventListener('keydown', dispatch)
  return () => {
    listeners = listeners.filter((other) => other !== listener)
    if (!listeners.length) window.removeEventListener('keydown', dispatch)
  }
}
