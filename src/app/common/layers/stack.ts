export interface Layer {
  element: HTMLElement
  /** Keeps everything below from pointer, keyboard and screen readers. */
  modal: boolean
  /** What gets the focus when the layer closes. Later ones serve when earlier ones have gone meanwhile. */
  openers: HTMLElement[]
}

/**
 * What lies above the page, modals and drops alike, in the order of opening. Each layer is a child of the
 * body, so the one that opened last is also the last in the document and lies on top.
 */
export const layers: Layer[] = []

/** Whether the topmost layer was opened from within an element. Escape closes that one first. */
export const hasOpened = (element: Element): boolean =>
  !!layers.at(-1)?.openers.some((opener) => element.contains(opener))
