import { listenToKeys } from '../hotkeys/keyOwner'
import { focusFirst } from './focus'
import { layers, type Layer } from './stack'

export interface LayerOptions extends Pick<Layer, 'element' | 'modal'> {
  /** Unless something in the layer has a use for the key. */
  onEscape: () => void
  /** The element to return to; null when the focus stays where it is. */
  opener?: Element | null
}

/** Messages and the like, which stay within reach above a modal. */
const alwaysReachable = '[data-above-layers]'

function updateReach(): void {
  const top = layers.findLast((layer) => layer.modal)?.element
  for (const child of document.body.children) {
    if (!(child instanceof HTMLElement) || child.matches(alwaysReachable)) continue
    child.inert = Boolean(top && child.compareDocumentPosition(top) & Node.DOCUMENT_POSITION_FOLLOWING)
  }
}

/** Puts an element above everything that is open. The answer takes it away and gives the focus back. */
export function openLayer({
  opener = document.activeElement,
  onEscape,
  ...options
}: LayerOptions): () => void {
  const around = layers.find((layer) => layer.element.contains(opener))
  const openers = [...(opener instanceof HTMLElement ? [opener] : []), ...(around?.openers ?? [])]
  const layer: Layer = { ...options, openers }
  const stopListening = listenToKeys({
    host: layer.element,
    hear(event) {
      if (event.key !== 'Escape') return false
      event.preventDefault()
      onEscape()
      return true
    },
  })
  layers.push(layer)
  document.body.append(layer.element)
  updateReach()

  return () => {
    const index = layers.indexOf(layer)
    if (index < 0) return
    layers.splice(index, 1)
    stopListening()
    const { activeElement, body } = document
    const hadFocus = !activeElement || activeElement === body || layer.element.contains(activeElement)
    updateReach()
    if (hadFocus) focusFirst(...layer.openers)
  }
}

export const isTopLayer = (element?: HTMLElement | null): boolean => layers.at(-1)?.element === element

const layerOf = (node: Node) => (node instanceof Element ? node : node.parentElement)?.closest('body > *')

/** Whether the node lies in a layer, or a message, that came after the layer or page that holds the element. */
export function liesAbove(node: Node, element: Element): boolean {
  const [above, own] = [layerOf(node), layerOf(element)]
  return Boolean(above && own && own.compareDocumentPosition(above) & Node.DOCUMENT_POSITION_FOLLOWING)
}
