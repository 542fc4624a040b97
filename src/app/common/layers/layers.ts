import { listenToKeys } from '../hotkeys/keyOwner'
import { addClosable, type Closable } from './closing'
import { focusFirst, isGone } from './focus'
import { layers, type Layer } from './stack'

export interface LayerOptions extends Pick<Layer, 'element' | 'modal'>, Closable {
  /** The element to return to; null when the focus stays where it is. */
  opener?: Element | null
}

/** Messages and notices, which stay within reach above a modal. */
const alwaysReachable = '[data-above-layers]'

function updateReach(): void {
  const top = layers.findLast((layer) => layer.modal)?.element
  // The notices share the application's element with the page.
  for (const part of document.querySelectorAll<HTMLElement>('body > :not(#app), #app > *')) {
    if (part.matches(alwaysReachable)) continue
    part.inert = Boolean(top && part.compareDocumentPosition(top) & Node.DOCUMENT_POSITION_FOLLOWING)
  }
}

/** Puts an element above everything that is open. The answer takes it away and gives the focus back. */
export function openLayer({
  opener = document.activeElement,
  element,
  modal,
  ...closable
}: LayerOptions): () => void {
  const around = layers.find((layer) => layer.element.contains(opener))
  const openers = [...(opener instanceof HTMLElement ? [opener] : []), ...(around?.openers ?? [])]
  const layer: Layer = { element, modal, openers }
  const stopListening = listenToKeys({
    host: element,
    hear(event) {
      if (event.key !== 'Escape') return false
      event.preventDefault()
      closable.close('escape key press')
      return true
    },
  })
  layers.push(layer)
  document.body.append(element)
  updateReach()
  const forget = addClosable(closable)

  return () => {
    const index = layers.indexOf(layer)
    if (index < 0) return
    layers.splice(index, 1)
    forget()
    stopListening()
    const { activeElement, body } = document
    const hadFocus = !activeElement || activeElement === body || element.contains(activeElement)
    updateReach()
    if (hadFocus) focusFirst(...layer.openers)
  }
}

/** For an element that could not hold the focus: gets it back, if need be when the message above it has closed. */
export function returnFocus(element: HTMLElement): void {
  const isLost = (focused?: Element | null) => focused === document.body || (!!focused && isGone(focused))
  if (isLost(document.activeElement)) return focusFirst(element)
  const above = layers.find((layer) => liesAbove(layer.element, element))
  if (isLost(above?.openers[0])) above!.openers.unshift(element)
}

export const isTopLayer = (element?: HTMLElement | null): boolean => layers.at(-1)?.element === element

const layerOf = (node: Node) => (node instanceof Element ? node : node.parentElement)?.closest('body > *')

/** Whether the node lies in a layer, or a message, that came after the layer or page that holds the element. */
export function liesAbove(node: Node, element: Element): boolean {
  const [above, own] = [layerOf(node), layerOf(element)]
  return Boolean(above && own && own.compareDocumentPosition(above) & Node.DOCUMENT_POSITION_FOLLOWING)
}
