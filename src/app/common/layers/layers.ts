import { focusFirst } from './focus'

/**
 * What lies above the page, modals and drops alike, in the order of opening. Each layer is a child of the
 * body, so the one that opened last is also the last in the document and lies on top.
 */
interface Layer {
  element: HTMLElement
  /** Keeps everything below from pointer, keyboard and screen readers. */
  modal: boolean
  onEscape: () => void
  /** What gets the focus when the layer closes. Later ones serve when earlier ones have gone meanwhile. */
  openers: HTMLElement[]
}

export interface LayerOptions extends Pick<Layer, 'element' | 'modal' | 'onEscape'> {
  /** The element to return to; null when the focus stays where it is. */
  opener?: Element | null
}

const layers: Layer[] = []

/** Messages and the like, which stay within reach above a modal. */
const alwaysReachable = '[data-above-layers]'

function updateReach(): void {
  const top = layers.findLast((layer) => layer.modal)?.element
  for (const child of document.body.children) {
    if (!(child instanceof HTMLElement) || child.matches(alwaysReachable)) continue
    child.inert = Boolean(top && child.compareDocumentPosition(top) & Node.DOCUMENT_POSITION_FOLLOWING)
  }
}

function closeTopOnEscape(event: KeyboardEvent): void {
  if (event.key !== 'Escape' || event.defaultPrevented || event.isComposing) return
  event.preventDefault()
  layers.at(-1)?.onEscape()
}

/** Puts an element above everything that is open. The answer takes it away and gives the focus back. */
export function openLayer({ opener = document.activeElement, ...options }: LayerOptions): () => void {
  const around = layers.find((layer) => layer.element.contains(opener))
  const openers = [...(opener instanceof HTMLElement ? [opener] : []), ...(around?.openers ?? [])]
  const layer: Layer = { ...options, openers }
  if (!layers.length) document.addEventListener('keydown', closeTopOnEscape)
  layers.push(layer)
  document.body.append(layer.element)
  updateReach()

  return () => {
    const index = layers.indexOf(layer)
    if (index < 0) return
    layers.splice(index, 1)
    if (!layers.length) document.removeEventListener('keydown', closeTopOnEscape)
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
